import { appendFileSync, cpSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, signInOn, startSampleSchools, test } from './journey.ts';

test('each tab takes a new version when its own user says so', async ({ browser }, info) => {
  test.slow();
  const staticDir = info.outputPath('app');
  cpSync('.cache/app', staticDir, { recursive: true });
  const school = await startSampleSchools(staticDir);
  const context = await browser.newContext({ baseURL: school.backend.url });
  const [launcher, journal] = [await context.newPage(), await context.newPage()];
  const reload = (page: Page) => page.getByRole('button', { name: 'Muat Ulang Sekarang' });
  const isAsBefore = (page: Page) => page.evaluate(() => 'isAsBefore' in window).catch(() => true);
  await signInOn(launcher, 'guru');
  await journal.goto('/jurnal');
  const typed = journal.getByRole('searchbox').first();
  await typed.fill('setengah');
  for (const page of [launcher, journal]) {
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await page.evaluate(() => Object.assign(window, { isAsBefore: true }));
  }

  appendFileSync(`${staticDir}/sw.js`, '\n// The next version.');
  await launcher.evaluate(async () => void (await navigator.serviceWorker.ready).update());
  await reload(launcher).click();
  await expect.poll(() => isAsBefore(launcher)).toBe(false);
  await journal.waitForTimeout(1000);
  expect(await isAsBefore(journal)).toBe(true);
  await expect(typed).toHaveValue('setengah');

  await journal.evaluate(() => {
    history.pushState(null, '', '/');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await reload(journal).click();
  await expect.poll(() => isAsBefore(journal)).toBe(false);
  await context.close();
  await school.close();
});
