/** How long the report cards of a full class take: read, put together and drawn, at a desk and on an old phone. */
import { chromium } from '@playwright/test';
import buildApp from '../../tests/buildApp.ts';
import { DESKTOP, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { print } from './tools/lines.ts';
import { withPhone } from './tools/phone.ts';
import { SCHOOL, withSchool } from './tools/school.ts';

// Built before the school opens, so no figure below includes the build.
await buildApp();
await withSchool(
  'large',
  async ({ backend, db }) => {
    // Picks the class with the most students that `layanan.terdaftar` accepts; on a tie the first
    // name wins, so the same data gives the same class.
    const { rows } = await db.pg.query<{ kelas: string; siswa: number }>(
      `select kelas, count(*)::int as siswa from siswa where id_sekolah = $1 and layanan.terdaftar(status)
       group by kelas order by 2 desc, 1 limit 1`,
      [SCHOOL],
    );
    // `siswa` tells how many cards to wait for below. With no such student there is no row, and
    // this line throws.
    const { kelas, siswa } = rows[0]!;
    const path = `/tests/pages/rapor.html?kelas=${kelas}`;

    const browser = await chromium.launch({ executablePath: findBrowser() });
    const page = await browser.newPage({ baseURL: backend.url, viewport: DESKTOP });
    await signInOn(page, 'kepsek');
    // What the system takes without any cards.
    await page.goto(`${path}&siswa=1`);
    await page.locator('[data-sheet]').waitFor();

    let bytes = 0;
    page.on('response', async response => {
      if (response.url().includes('/rest/')) bytes += (await response.body().catch(() => '')).length;
    });
    const start = performance.now();
    await page.goto(path);
    // `nth` counts from 0: with 36 students it waits for index 35, the last card. Fewer cards than
    // students end in a timeout.
    await page
      .locator('[data-sheet]')
      .nth(siswa - 1)
      .waitFor();
    print(`${siswa} cards of ${kelas}`, [performance.now() - start, 'ms'], [bytes / 1000, 'KB']);

    const change = performance.now();
    // The change counts as done when the last card has the new heading, not when the first one
    // has.
    await page.getByText('Rapor Akhir', { exact: true }).click();
    await page
      .getByRole('heading', { name: 'Laporan Hasil Belajar (Rapor Akhir)' })
      .nth(siswa - 1)
      .waitFor();
    print('from mid-semester to final reports', [performance.now() - change, 'ms']);

    // The heaviest read of all: the marks of every student, for the three figures of the overview.
    const overview = performance.now();
    bytes = 0;
    // The pattern wants a digit after the words, so a button drawn before its figure has come
    // doesn't end the wait.
    await page.goto('/eraport');
    await page.getByRole('button', { name: /Atensi Khusus\D*\d/ }).waitFor();
    print('figures of the whole school', [performance.now() - overview, 'ms'], [bytes / 1000, 'KB']);
    await browser.close();

    // `withPhone` launches its own browser and signs in again, so nothing that the desktop browser
    // kept helps here.
    await withPhone(backend.url, 'kepsek', async ({ quietAfter }) => {
      const { seconds, requests } = await quietAfter(path);
      print('the same cards on an old phone, quiet', [seconds, 's'], [requests, 'requests']);
    });
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
