/*
 * Covers the way of an import from the filled template to the stored rows: records found under
 * their heads, days and telephone numbers read from cells, and rows written in batches.
 */
import { expect, test } from 'vitest';
import { buildWorkbook } from './buildWorkbook';
import { cellDay, cellPhone, importTemplate, recordsBelow, writeInBatches } from './importSheet';
import { readSheet } from './readSheet';

test('a template that comes back filled gives its records under their heads', async () => {
  const template = importTemplate({
    sheetName: 'Template',
    title: 'TEMPLATE',
    warning: 'Jangan ubah baris ke-3',
    columns: [
      { header: 'NIS', width: 10, example: '00123' },
      { header: 'Nama', width: 30, example: 'Siti' },
    ],
  });
  // The heads stand in row 3 and the example in row 4. The empty record takes row 5, so Budi must
  // come back as row 6, not 5.
  const file = await buildWorkbook({ ...template, rows: [...template.rows, {}, { Nama: 'Budi' }] });
  expect(recordsBelow(readSheet(file, 0).rows)).toEqual([
    { row: 4, cells: { NIS: '00123', Nama: 'Siti' } },
    { row: 6, cells: { Nama: 'Budi' } },
  ]);
});

// 29221 less 25569 is 3652 days after 1 January 1970, which is 1 January 1980; the half day in
// "29221.5" is rounded off. A bare "1980" is too small for a serial and has no month, so it gives
// null.
test.each([
  [29221, '1980-01-01'],
  ['29221.5', '1980-01-01'],
  ['1980-01-31', '1980-01-31'],
  ['31/1/1980', '1980-01-31'],
  ['2011/03/09', '2011-03-09'],
  ['9/3/20111', null],
  ['05-01-27', '2027-01-05'],
  ['5.1.80', '1980-01-05'],
  ['31 Agustus 1980', '1980-08-31'],
  ['1 des 1980', '1980-12-01'],
  ['17-Agt-10', '2010-08-17'],
  ['17 Nopember 1980', '1980-11-17'],
  ['1980', null],
  ['lupa', null],
  [undefined, null],
])('the day in a cell "%s" is %s', (value, day) => {
  expect(cellDay(value)).toBe(day);
});

test.each([
  [81234567890, '081234567890'],
  [' 0812 3456 ', '0812 3456'],
  [622518301234, '622518301234'],
  [undefined, ''],
])('the telephone number in a cell "%s" is "%s"', (value, phone) => {
  expect(cellPhone(value)).toBe(phone);
});

test('one bad row costs one row, and a lost connection leaves the rest to be repeated', async () => {
  const stored: number[] = [];
  const progress: number[] = [];
  let isOffline = false;
  const write = async (batch: number[]) => {
    if (isOffline) throw new TypeError('Failed to fetch');
    if (batch.includes(4)) throw new Error('Nomor sudah dipakai');
    stored.push(...batch);
    isOffline = batch.includes(6);
  };
  // Batch 1-3 passes. Batch 4-6 fails and is repeated singly, where 4 is refused but still counts
  // as done. The connection goes after 6, so 7 and 8 are reported as not tried.
  const refused = await writeInBatches([1, 2, 3, 4, 5, 6, 7, 8], write, {
    size: 3,
    onProgress: done => progress.push(done),
  });
  expect(stored).toEqual([1, 2, 3, 5, 6]);
  expect(refused.map(({ row, reason }) => `${row} ${reason.split('.')[0]}`)).toEqual([
    '4 Nomor sudah dipakai',
    '7 Koneksi terputus',
    '8 Koneksi terputus',
  ]);
  expect(progress).toEqual([3, 4, 5, 6]);
});
