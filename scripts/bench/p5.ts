/** The marks and the report sheets of a full class, on an old phone and at a slow desk. */
import buildApp from '../../tests/buildApp.ts';
import { DESKTOP } from '../../tests/journey.ts';
import { print, timed } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

// Opens the module as a phone, times a class's marks and a single tap, then widens the same page
// to desk size for the grid and the printed sheets. The page is never reloaded in between, so
// marks set by the first tap are still there for the second.
await buildApp();
await withSchool(
  'full',
  async ({ backend }) => {
    await withPhone(backend.url, 'akademik', async ({ page, quietAfter }) => {
      // Printing is replaced by an empty function before the page's scripts run, so no print
      // dialog can hold up the last step.
      await page.addInitScript(() => Object.assign(window, { print: () => undefined }));
      const { seconds, requests } = await quietAfter('/p5');
      print('the module on an old phone, quiet', [seconds, 's'], [requests, 'requests']);

      const marks = page.getByRole('button', { name: 'SB, Sangat Berkembang' });
      const open = () => page.getByRole('button', { name: 'Input Capaian Nilai' }).click();
      await timed('one dimension of a class', async () => {
        await open();
        await marks.first().waitFor();
      });
      const tap = () =>
        marks.evaluateAll(async buttons => {
          // Takes a mark not yet pressed, so that the click has something to change on both calls.
          const button = buttons.find(({ ariaPressed }) => ariaPressed !== 'true') as HTMLButtonElement;
          const start = performance.now();
          button.click();
          // A frame callback runs before the picture is drawn. The timeout after it lets that
          // drawing finish, so the figure includes it.
          await new Promise(requestAnimationFrame);
          await new Promise(resolve => setTimeout(resolve));
          return performance.now() - start;
        });
      print('a mark shows', [await tap(), 'ms']);

      await page.setViewportSize(DESKTOP);
      await page.getByRole('columnheader', { name: 'Kreatif' }).waitFor();
      await page.waitForTimeout(1000);
      print('the same in the grid of six', [await tap(), 'ms']);

      await page.getByTitle('Cetak Raport P5').click();
      await page.getByRole('combobox', { name: 'Peserta Didik' }).fill('seluruh');
      await page.getByRole('option').first().click();
      await timed('the sheets of a class', async () => {
        await page.getByRole('button', { name: 'Cetak Raport Sekarang' }).click();
        // Being in the document is enough, as sheets meant for paper need not be visible. Index 20
        // asks for at least 21 of them.
        await page.locator('[data-sheet]').nth(20).waitFor({ state: 'attached' });
      });
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
