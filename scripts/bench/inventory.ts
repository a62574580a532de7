/** A keeper in a storeroom looks for one of 5,000 assets on an old phone. */
import buildApp from '../../tests/buildApp.ts';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { withSchool } from './tools/school.ts';

// Times one visit to the inventory: first until the full count is shown, then until the page is
// quiet, then from filling in a code to a single hit.
await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    await withPhone(backend.url, 'sarpras', async ({ page, quietAfter }) => {
      const start = Date.now();
      // Begun before the page is opened and awaited only afterwards, so that the moment of listing
      // is noted when it comes, not once everything is quiet.
      const listed = page.getByText('5000 tampil').waitFor({ timeout: 120_000 });
      const answered = listed.then(() => (Date.now() - start) / 1000);
      const { seconds, requests } = await quietAfter('/inventaris');
      print('catalogue of 5,000 assets listed', [await answered, 's']);
      print('catalogue quiet', [seconds, 's'], [requests, 'requests']);
      const typed = Date.now();
      await page.getByPlaceholder('Cari nama, kode, lokasi...').fill('elk-2023-1001');
      // The unfiltered count ends in 0, so this text cannot match it.
      await page.getByText('1 tampil').waitFor();
      print('find one by its code', [Date.now() - typed, 'ms']);
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
