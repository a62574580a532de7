/** The office's first day with a new school year: 1,500 students from a spreadsheet, and then finding one of them. */
import type { Page } from '@playwright/test';
import { chromium } from '@playwright/test';
import { buildWorkbook } from '../../src/core/spreadsheet/buildWorkbook.ts';
import { XLSX_TYPE } from '../../src/core/spreadsheet/excelWorker.ts';
import buildApp from '../../tests/buildApp.ts';
import { DESKTOP, signInOn } from '../../tests/journey.ts';
import { findBrowser } from '../prepare.mjs';
import { print, timed } from './tools/lines.ts';
import { withSchool } from './tools/school.ts';

const COUNT = 1500;

/**
 * The order matters: each student's values below are paired with these headings by position.
 */
const HEADS = [
  'NIS (Wajib)',
  'NISN',
  'Nama Lengkap (Wajib)',
  'Kelas (Wajib)',
  'Jenis Kelamin (L/P)',
  'No. HP',
  'Alamat Domisili',
  'Tempat Lahir',
  'Tanggal Lahir',
  'Nama Ayah',
  'Nama Ibu',
];

/**
 * Index 0 gives NIS 900001 in class X-1, index 40 is the next in X-1. So 1,500 students fill 40
 * classes, 38 each in X-1 to X-20 and 37 in the rest.
 */
const students = Array.from({ length: COUNT }, (_, index) => {
  const number = String(index + 1).padStart(4, '0');
  return Object.fromEntries(
    [
      `90${number}`,
      `009${number}`,
      `Siswa Baru Nomor ${number}`,
      `X-${(index % 40) + 1}`,
      index % 2 ? 'P' : 'L',
      `0812000${number}`,
      `Jl. Melati No. ${index + 1}, RT 01/RW 02, Kota Bogor`,
      'Bogor',
      '05-01-2011',
      `Ayah ${number}`,
      `Ibu ${number}`,
    ].map((value, column) => [HEADS[column], value]),
  );
});

/**
 * Made once, before any clock starts: both imports upload the same bytes, and building the
 * workbook is in neither figure.
 */
const file = {
  name: 'siswa.xlsx',
  mimeType: XLSX_TYPE,
  buffer: Buffer.from(
    await buildWorkbook({
      sheetName: 'Siswa',
      columns: HEADS.map(header => ({ header, key: header })),
      rows: students,
    }),
  ),
};

/**
 * `answer` is the text that ends the wait, for up to five minutes; any other outcome fails by
 * timeout. OK is pressed last, so that the next step finds the page without the message.
 */
async function importFile(page: Page, answer: string): Promise<void> {
  await page.getByRole('button', { name: 'Upload' }).click();
  await page.getByLabel('File', { exact: true }).setInputFiles(file);
  await page.getByText(answer).waitFor({ timeout: 300_000 });
  await page.getByRole('button', { name: 'OK' }).click();
}

/** From a keystroke to the row that it asks for. */
async function search(page: Page): Promise<void> {
  const field = page.getByPlaceholder('Cari NIS, Nama, HP...');
  // With four-digit numbers, this beginning fits ten of the imported names, 0730 to 0739.
  await field.fill('Siswa Baru Nomor 073');
  const times: number[] = [];
  // Nine rounds, for 0731 to 0739. 0730 is left out, as its row is the one awaited after each
  // Backspace.
  for (const digit of '123456789') {
    const start = performance.now();
    await field.pressSequentially(digit);
    await page.getByText(`SISWA BARU NOMOR 073${digit}`).waitFor();
    times.push(performance.now() - start);
    await field.press('Backspace');
    await page.getByText('SISWA BARU NOMOR 0730').waitFor();
  }
  // Index 4 of nine sorted times is the median, so one slow round doesn't shift the figure.
  // Without the comparator, `sort` would order the numbers as text.
  print('find one by the next letter', [times.sort((a, b) => a - b)[4]!, 'ms']);
}

await buildApp();
await withSchool(
  'full',
  async ({ backend }) => {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    const page = await browser.newPage({ baseURL: backend.url, viewport: DESKTOP, serviceWorkers: 'block' });
    await signInOn(page, 'tu');
    await page.goto('/tu');
    await timed('import 1,500 students', () => importFile(page, `${COUNT} data siswa berhasil diproses!`));
    // Has to follow the first import: the answer awaited here says that the students in the file
    // are already stored as they are.
    await timed('import the same file again', () => importFile(page, 'Seluruh data di Excel persis sama'));
    // Looks for names from the file, so it needs the import to have succeeded.
    await search(page);
    await browser.close();
  },
  { port: 0, staticDir: '.cache/app' },
);
process.exit(0);
