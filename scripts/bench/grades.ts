/** The admission ranking of a large school on an old phone: how soon it stands, and how long a tap waits meanwhile. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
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

await buildApp();
await withSchool(
  'large',
  ({ backend }) =>
    withPhone(backend.url, 'kepsek', async ({ page, quietAfter }) => {
      await page.addInitScript(watchLongest);
      // What the application itself takes to start is measured elsewhere.
      await quietAfter('/kalender');
      await page.evaluate(takeLongest);
      const start = performance.now();
      const took = (name: string, longest: number) =>
        print(name, [(performance.now() - start) / 1000, 's'], [longest, 'ms at a stretch']);
      await page.evaluate(() => {
        history.pushState(null, '', '/snbp');
        dispatchEvent(new PopStateEvent('popstate'));
      });
      await page.getByRole('tab', { name: 'Ranking' }).click({ timeout: 120_000 });
      await page.getByText('Menampilkan').waitFor({ timeout: 120_000 });
      took('admission ranking, 500 students a year', await page.evaluate(takeLongest));
      await page.getByText(/^Live: [1-9]/).waitFor({ timeout: 120_000 });
      took('with the marks of the present semester', await page.evaluate(takeLongest));
      await page.getByText('Aturan:').click();
      await page.waitForTimeout(1000);
      await page.evaluate(takeLongest);
      await page.getByText('+5% Bonus').click();
      await page.waitForTimeout(2000);
      print('under another rule', [await page.evaluate(takeLongest), 'ms at a stretch']);
    }),
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
