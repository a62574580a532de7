/*
 * Checks building and reading of spreadsheets against each other. Most tests make a file in
 * memory, either with `buildWorkbook` or with the xlsx library where a special layout is needed,
 * and look at what `readSheet` returns. The last two load the built file with the excelts library
 * instead, because page setup, widths and heights don't show in the rows that are read.
 */
import { Workbook } from '@cj-tech-master/excelts';
import { utils, write } from '@e965/xlsx';
import { expect, test } from 'vitest';
import { buildWorkbook } from './buildWorkbook';
import { readSheet } from './readSheet';
import type { SheetTask } from './workbookTask';

const staff: SheetTask = {
  sheetName: 'Data Pegawai',
  headerRows: [{ values: ['DATA PEGAWAI'], style: { font: { bold: true } } }, { values: [] }],
  columns: [
    { header: 'NIP', key: 'nip', width: 20 },
    { header: 'Nama', key: 'nama' },
    { header: 'Jam', key: 'jam' },
  ],
  rows: [{ nip: '0012', nama: 'Siti', jam: 24 }, {}, { nama: 'Budi' }],
  merges: [{ startRow: 1, startCol: 1, endRow: 1, endCol: 3 }],
  freezeRow: 3,
};

test('a workbook reads back row by row: headers below the header rows, blank rows kept, types kept', async () => {
  const notes = { ...staff, sheetName: 'Data Pegawai', headerRows: [], rows: [], merges: [] };
  // The second sheet repeats the first one's name and must get a number, since names in a workbook
  // are unique. The third has characters that sheet names can't hold, and without columns or rows
  // it must read back as empty.
  const file = await buildWorkbook([staff, notes, { ...notes, sheetName: 'Kelas X/1: [inti]', columns: [] }]);

  const first = readSheet(file, 0);
  expect(first.sheetNames).toEqual(['Data Pegawai', 'Data Pegawai (2)', 'Kelas X 1 inti']);
  expect(first.rows).toEqual([
    ['DATA PEGAWAI', '', ''],
    ['', '', ''],
    ['NIP', 'Nama', 'Jam'],
    ['0012', 'Siti', 24],
    ['', '', ''],
    ['', 'Budi', ''],
  ]);
  expect(readSheet(file, 1).rows).toEqual([['NIP', 'Nama', 'Jam']]);
  expect(readSheet(file, 2).rows).toEqual([]);
  // The index counts from 0 but the message from 1, so index 3 is reported as sheet 4.
  expect(() => readSheet(file, 3)).toThrow('Lembar ke-4 tidak ada');
});

test('text files keep names as they are and the zeros of student numbers, with the separators of Indonesian spreadsheets', () => {
  const text = 'NIS;Nama;Nilai\n00123;Nur’aini;87,5\n';
  // In windows-1252 the curly apostrophe is the single byte 0x92. Its character code 0x2019 would
  // not fit in a byte and would be cut to 0x19. A lone 0x92 isn't valid UTF-8, which is what makes
  // the reader turn to the other encoding.
  const fromWindows = Uint8Array.from(text, letter => (letter === '’' ? 0x92 : letter.charCodeAt(0)));
  for (const file of [new TextEncoder().encode(text), fromWindows]) {
    expect(readSheet(file, 0).rows).toEqual([
      ['NIS', 'Nama', 'Nilai'],
      ['00123', 'Nur’aini', '87,5'],
    ]);
  }
});

test.each([' ', ''])(
  'a sheet ends with its last filled cell, whatever stray blank "%s" lies further out',
  blank => {
    const rows = [
      ['NIS', 'Nama'],
      ['00123', 'Siti'],
    ];
    const sheet = utils.aoa_to_sheet(rows);
    // The blank stretches the sheet's own range to 99 rows and 52 columns, though only two of each
    // are filled.
    utils.sheet_add_aoa(sheet, [[blank]], { origin: 'AZ99' });
    const book = utils.book_new();
    utils.book_append_sheet(book, sheet);
    expect(readSheet(write(book, { type: 'array' }), 0).rows).toEqual(rows);
  },
);

test('rows and columns count from the corner of the sheet, not from the first filled cell', async () => {
  // Row 1 and column A stay blank on purpose. A reader that began at the first filled cell would
  // return "Nilai" as row 1, column 1, and row numbers shown to users would be off.
  const file = await buildWorkbook({
    sheetName: 'A',
    headerRows: [{ values: [] }],
    columns: [
      { header: '', key: 'kosong' },
      { header: 'Nilai', key: 'nilai' },
    ],
    rows: [{ nilai: 80 }],
  });
  expect(readSheet(file, 0).rows).toEqual([
    ['', ''],
    ['', 'Nilai'],
    ['', 80],
  ]);
});

test('a cell merged over several rows stands in each of them for who asks', () => {
  const sheet = utils.aoa_to_sheet([
    ['Senin', 1, 'IPA'],
    ['', 2],
    ['', 3, 'IPS'],
  ]);
  sheet['!merges'] = ['A1:A3', 'C1:C2'].map(utils.decode_range);
  const book = utils.book_new();
  utils.book_append_sheet(book, sheet);
  const file = write(book, { type: 'array' });
  // Unasked, the covered cell C2 stays blank. With the flag it takes "IPA" from C1, while C3 lies
  // outside that merge and keeps its own "IPS".
  expect(readSheet(file, 0).rows[1]).toEqual(['', 2, '']);
  expect(readSheet(file, 0, true).rows.slice(1)).toEqual([
    ['Senin', 2, 'IPA'],
    ['Senin', 3, 'IPS'],
  ]);
});

test('a file that is no spreadsheet is refused in words for the user', () => {
  // The first byte can't begin a UTF-8 character and there are zero bytes, so this isn't taken for
  // a text file in either encoding and reaches the workbook parser, which has to refuse it.
  const picture = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 0]);
  expect(() => readSheet(picture, 0)).toThrow('File tidak dapat dibaca');
});

test('a workbook prints across, as wide as the page, with its head on every sheet', async () => {
  const book = new Workbook();
  // Two header rows put the column heads in row 3. The repeated print rows run from there to the
  // frozen row, hence 3:3 and 3:5.
  await book.xlsx.load(await buildWorkbook([staff, { ...staff, freezeRow: 5 }]));
  const pages = book.worksheets.map(({ pageSetup }) => pageSetup);
  expect(pages).toMatchObject([
    { orientation: 'landscape', fitToPage: true, fitToWidth: 1, fitToHeight: 0, printTitlesRow: '3:3' },
    { printTitlesRow: '3:5' },
  ]);
});

test('columns are as wide as what they hold, and rows as high', async () => {
  // A name of 55 capitals needs more room than its count of letters, so the given width of 30 must
  // grow past 66.
  const nama = 'MUHAMMAD ABDURRAHMAN WAHID KUSUMAWARDHANA PUTRA PRATAMA';
  const catatan = 'Membaca dengan lancar. '.repeat(20);
  const book = new Workbook();
  await book.xlsx.load(
    await buildWorkbook({
      sheetName: 'A',
      columns: [
        { header: 'Nama', key: 'nama', width: 30, grows: true },
        { header: 'Harga', key: 'harga' },
        { header: 'Catatan', key: 'catatan' },
        { header: 'Uraian', key: 'uraian', width: 20 },
      ],
      rows: [
        { nama, harga: 186_000_000, catatan, uraian: catatan },
        { nama: 'Ani', uraian: catatan },
      ],
      styles: [{ row: 3, col: 4, alignment: { wrapText: true } }],
      heights: { 3: 26 },
    }),
  );
  const sheet = book.worksheets[0]!;
  const [names, amounts, notes, fixed] = [1, 2, 3, 4].map(column => sheet.getColumn(column).width!);
  expect(names).toBeGreaterThan(nama.length * 1.2);
  expect(amounts).toBeGreaterThan('186.000.000'.length);
  expect(notes).toBeLessThan(80);
  expect(fixed).toBe(20);
  // Heights are in points and 15 stands for one line, also where a row has no height set. The note
  // of 460 characters needs at least 23 lines at width 20, so the 26 points asked for row 3 must
  // give way.
  const lines = [1, 2, 3].map(row => (sheet.getRow(row).height ?? 15) / 15);
  expect(lines[0]).toBe(1);
  expect(lines[1]).toBeGreaterThanOrEqual(catatan.length / notes!);
  expect(lines[2]).toBeGreaterThanOrEqual(catatan.length / fixed!);
});
