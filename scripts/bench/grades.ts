/**
 * The admission ranking of a large school and the grades of a class on an old phone: how soon they stand, and how long a
 * tap waits meanwhile.
 */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { type Phone, withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

/** Of the scripts that have run since the last look, the longest. */
const watchLongest = () => {
  Object.assign(window, { longest: 0 });
  new PerformanceObserver(list => {
    const { longest } = window as unknown as { longest: number };
    const took = list.getEntries().map(({ duration }) => duration);
    Object.assign(window, { longest: Math.max(longest, ...took) });
  }).observe({ type: 'longtask' });
};

const takeLongest = () => {
  const { longest } = window as unknown as { longest: number };
  Object.assign(window, { longest: 0 });
  return longest;
};

/** Opens a screen from within the application: what that takes to start is measured elsewhere. */
async function openFromWithin({ page, quietAfter }: Phone, path: string) {
  await page.addInitScript(watchLongest);
  await quietAfter('/kalender');
  await page.evaluate(takeLongest);
  const start = performance.now();
  await page.evaluate(next => {
    history.pushState(null, '', next);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
  return (name: string, longest: number) =>
    print(name, [(performance.now() - start) / 1000, 's'], [longest, 'ms at a stretch']);
}

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    await withPhone(backend.url, 'guru', async phone => {
      const { page } = phone;
      await page.addInitScript(() => localStorage.setItem('tavinelo_tour_nilai_excel_v1_guru', 'true'));
      const took = await openFromWithin(phone, '/nilai');
      await page.getByRole('tab', { name: 'Kelas' }).click({ timeout: 120_000 });
      await page
        .getByRole('textbox', { name: /Nilai Akhir/ })
        .first()
        .waitFor({ timeout: 120_000 });
      took('grades of a class, ready to be typed', await page.evaluate(takeLongest));
    });
    await withPhone(backend.url, 'kepsek', async phone => {
      const { page } = phone;
      const took = await openFromWithin(phone, '/snbp');
      await page.getByRole('tab', { name: 'Ranking' }).click({ timeout: 120_000 });
      await page.getByText(/^Live: [1-9]/).waitFor({ timeout: 120_000 });
      took('admission ranking, with the present marks', await page.evaluate(takeLongest));
      await page.getByText('Aturan:').click();
      await page.waitForTimeout(1000);
      await page.evaluate(takeLongest);
      await page.getByText('+5% Bonus').click();
      await page.waitForTimeout(2000);
      print('under another rule', [await page.evaluate(takeLongest), 'ms at a stretch']);
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
