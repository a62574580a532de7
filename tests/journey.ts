import { test as base, expect, type Locator, type Page } from '@playwright/test';
import { todayWib } from '../src/core/lib/dates.ts';
import { seedSampleSchools } from '../supabase/seed/sampleSchools.ts';
import { startTestBackend, type TestBackend } from './harness.ts';

export { expect };

export const PHONE = { width: 390, height: 844 };
export const DESKTOP = { width: 1280, height: 800 };

interface Journey {
  /** The sample schools, on a backend of this test's own that also serves the application. */
  school: TestBackend;
  /** Signs in with one of the accounts in `supabase/seed/schools.ts` and waits for the launcher. */
  signIn: (username: string, page?: Page) => Promise<void>;
}

export async function signInOn(page: Page, username: string, password = 'belajar123'): Promise<void> {
  await page.addInitScript(() => localStorage.setItem('tavinelo-lite-mode', 'true'));
  await page.goto('/login');
  await page.getByPlaceholder('Nama Pengguna').fill(username);
  await page.getByPlaceholder('Kata Sandi').fill(password);
  await page.getByRole('button', { name: 'Masuk ke Portal' }).click();
  await page.waitForURL(url => url.pathname === '/');
}

/** The sample schools behind the application in a folder. */
export function startSampleSchools(staticDir: string): Promise<TestBackend> {
  const today = todayWib();
  return startTestBackend({
    port: 0,
    staticDir,
    prepare: { key: `small-${today}`, run: pg => seedSampleSchools(pg, { today, size: 'small' }) },
  });
}

export const test = base.extend<Journey>({
  // biome-ignore lint/correctness/noEmptyPattern: the runner reads the fixture's needs from this pattern
  school: async ({}, use) => {
    const school = await startSampleSchools('.cache/app');
    await use(school);
    await school.close();
  },
  baseURL: async ({ school }, use) => use(school.backend.url),
  signIn: async ({ page }, use) => use((username, on = page) => signInOn(on, username)),
});

/** Lets a page work off what has arrived, and draw it: what isn't there by then, doesn't come. */
export const hasDrawn = (page: Page) =>
  page.evaluate(() => new Promise<void>(done => requestAnimationFrame(() => setTimeout(done))));

/**
 * As long as anybody takes to see what has opened or closed: a press with the same key or at the same place as the last
 * one is taken for the second of a double one until then.
 */
export const hasLooked = (page: Page) => page.waitForTimeout(600);

/** All that lies in the application's database on the device, as one text. */
export const keptOnDevice = (page: Page) =>
  page.evaluate(async () => {
    const open = indexedDB.open('keyval-store');
    await new Promise(resolve => open.addEventListener('success', resolve));
    const all = open.result.transaction('keyval').objectStore('keyval').getAll();
    await new Promise(resolve => all.addEventListener('success', resolve));
    open.result.close();
    return JSON.stringify(all.result);
  });

/** Cuts the connection once the application lies on the device, as it does after a moment of use. */
export async function goOffline(page: Page) {
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.context().setOffline(true);
}

/** Chooses a month such as `2026-11` in a month field. */
export async function chooseMonth(place: Page | Locator, label: string, month: string) {
  const field = place.getByRole('button', { name: new RegExp(`^${label}: `) });
  await field.click();
  const page = 'page' in place ? place.page() : place;
  const popup = page.getByRole('dialog', { name: label, exact: true });
  const [year, number] = month.split('-').map(Number);
  const shown = Number(await popup.getByText(/^\d{4}$/).textContent());
  const step = popup.getByRole('button', { name: year! < shown ? 'Tahun sebelumnya' : 'Tahun berikutnya' });
  for (let left = Math.abs(year! - shown); left > 0; left--) await step.click();
  await popup
    .locator('[aria-pressed]')
    .nth(number! - 1)
    .click();
}

/** Takes the pointer off the menu at the side, which lies over the page until it has closed. */
export async function leaveMenu(page: Page) {
  const menu = page.locator('aside', { has: page.getByTitle('Toggle Menu') });
  await page.mouse.move(900, 40);
  await expect.poll(async () => (await menu.boundingBox())?.width ?? 0).toBeLessThan(100);
}
