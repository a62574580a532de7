/*
 * Writes a backup workbook and reads it back, to show that long, empty and nested values survive.
 */
import { expect, test } from 'vitest';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { backupSheet } from './backup';

test('a backup holds every stored value, also those longer than a cell', async () => {
  // The text has 40,005 characters, so it splits into 32,767 and 7,238, and joining both cells
  // must restore it.
  const signature = `data:${'x'.repeat(40_000)}`;
  const file = await buildWorkbook(
    backupSheet('Data', [
      { nis: '007', arsip: { '2025': [1] }, ttd: null },
      { nis: '008', arsip: null, ttd: signature, aktif: true },
    ]),
  );
  const [heads, first, second] = readSheet(file, 0).rows;
  expect(heads).toEqual(['nis', 'arsip', 'ttd', 'ttd (lanjutan 2)', 'aktif']);
  expect(first).toEqual(['007', '{"2025":[1]}', '', '', '']);
  expect(`${second![2]}${second![3]}`).toBe(signature);
  expect(second![4]).toBe(true);
});
