/** The office's heaviest hours: a hundred new colleagues from a spreadsheet, and a copy of the whole school. */
import { chromium } from '@playwright/test';
import { buildWorkbook } from '../../src/core/spreadsheet/buildWorkbook.ts';
import { XLSX_TYPE } from '../../src/core/spreadsheet/excelWorker.ts';
import buildApp from '../../tests/buildApp.ts';
import { DESKTOP, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { timed } from './tools/lines.ts';
import { withSchool } from './tools/school.ts';

/**
 * The number is used three times: for the rows of the sheet, in the printed name and in the
 * success message awaited below.
 */
const COUNT = 100;
/**
 * NIPs run from 900000 to 900099. The padding keeps them all six digits long, and no two rows
 * share one.
 */
const staff = await buildWorkbook({
  sheetName: 'Pegawai',
  headerRows: [{ values: [] }, { values: [] }],
  columns: ['NIP', 'Nama', 'Jabatan'].map(header => ({ header, key: header })),
  rows: Array.from({ length: COUNT }, (_, index) => ({
    NIP: `90${String(index).padStart(4, '0')}`,
    Nama: `Pegawai Baru ${index + 1}`,
    Jabatan: 'Guru Mata Pelajaran',
  })),
});

await buildApp();
await withSchool(
  'large',
  async ({ backend }) => {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    const page = await browser.newPage({ baseURL: backend.url, viewport: DESKTOP, serviceWorkers: 'block' });
    await signInOn(page, 'kepsek');
    await page.goto('/pegawai');
    // The clock stops at the message that names all 100. An import that reports another number
    // never matches, so the wait runs out and the run fails.
    await timed(`import ${COUNT} members of staff`, async () => {
      const file = { name: 'pegawai.xlsx', mimeType: XLSX_TYPE, buffer: Buffer.from(staff) };
      await page.getByLabel('File data pegawai').setInputFiles(file);
      await page.getByText(`Berhasil mengimpor ${COUNT} data pegawai!`).waitFor();
    });
    await page.goto('/pengaturan');
    await timed('copy 1,500 students and all staff', async () => {
      // Listening starts before the click, since an event that comes earlier would be missed. The
      // path is given out only once the download has finished, so the time covers the whole file.
      const download = page.waitForEvent('download', { timeout: 300_000 });
      await page.getByRole('button', { name: 'Unduh' }).click();
      await (await download).path();
    });
    await browser.close();
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
