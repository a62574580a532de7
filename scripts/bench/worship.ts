/** A prayer in a school of 1,500 students, on an old phone at the door of the prayer hall. */
import buildApp from '../../tests/buildApp.ts';
import { print, timed } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    await withPhone(backend.url, 'guru', async ({ page, quietAfter }) => {
      const { seconds, requests } = await quietAfter('/ibadah');
      print('the book on an old phone, quiet', [seconds, 's'], [requests, 'requests']);

      // The clock runs inside the page, so the way between this script and the browser isn't
      // counted.
      const tap = await page.getByRole('button', { name: 'Scan' }).evaluate(async button => {
        const start = performance.now();
        (button as HTMLButtonElement).click();
        // A frame callback runs before its frame is painted; the timeout queued from it lets the
        // browser draw before the clock is read.
        await new Promise(requestAnimationFrame);
        await new Promise(resolve => setTimeout(resolve));
        return performance.now() - start;
      });
      print('a tap on "Scan" shows', [tap, 'ms']);
      await page.getByRole('button', { name: 'Selesai' }).click();

      // Looks only inside `.frame-bar`, so a button of the same name elsewhere on the page doesn't
      // make the click ambiguous.
      const open = (place: string) => page.locator('.frame-bar').getByRole('button', { name: place }).click();
      await timed('who is missing, class by class', async () => {
        await open('Statistik');
        await page.getByText('Paling Rajin').first().waitFor();
      });
      // Ends when the line that counts the first 20 rows appears, not when all students are drawn.
      await timed('the recap of all students', async () => {
        await open('Laporan');
        await page.getByText('Menampilkan 20 dari').waitFor();
      });
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
