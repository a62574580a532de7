/*
 * Checks the percentage, the wallet filter and the rule for reasons on plain objects, without a
 * database. Each test starts from the same stored line and changes only the fields it is about.
 */
import { expect, test } from 'vitest';
import { editorLine, needsReason, newLine } from './editor';
import { type BudgetLine, filterRows, realisationRows } from './realisation';

const line = (change: Partial<BudgetLine> = {}): BudgetLine => ({
  id: '1',
  id_sekolah: 'A',
  tahun_ajaran: '2627',
  sumber_dana: 'Dana BOS',
  unit_kerja: 'Sarpras',
  kode_rekening: null,
  kategori_utama: 'Operasional',
  sub_kategori: 'ATK',
  anggaran: 200,
  ...change,
});
// Each case is ceiling, spent and percentage: 1 of 3 is 33.3 and rounds to 33, 150 of 100 may pass
// 100, and a ceiling of zero gives 100 or 0 without dividing.
test.each([
  [200, 1, 1],
  [3, 1, 33],
  [100, 150, 150],
  [0, 5, 100],
  [0, 0, 0],
])('of a ceiling of %d, %d are %d %%', (anggaran, nominal, persentase) => {
  const [row] = realisationRows([line({ anggaran })], [{ id: '1', nominal }]);
  expect(row).toMatchObject({ persentase, sisa: anggaran - nominal });
});

test('lines without a wallet stand under the usual one', () => {
  // Both lines belong to Sarpras, so asking for Umum finds nothing even in the right wallet.
  const rows = realisationRows([line({ sumber_dana: null }), line({ id: '2' })], []);
  expect(filterRows(rows, 'Yayasan', 'Semua Unit', 'Yayasan').map(({ id }) => id)).toEqual(['1']);
  expect(filterRows(rows, 'Dana BOS', 'Umum', 'Yayasan')).toEqual([]);
});

test('a changed amount needs a reason once the year has a budget', () => {
  const stored = [line()];
  // Only the category differs from what is stored; the amount is 200 in both, so no reason is
  // needed.
  const same = editorLine(line({ kategori_utama: 'Lain' }));
  expect(needsReason([same], stored)).toBe(false);
  expect(needsReason([{ ...same, anggaran: 300 }], stored)).toBe(true);
  expect(needsReason([newLine([], [])], stored)).toBe(true);
  expect(needsReason([newLine([], [])], [])).toBe(false);
  // Deleted by somebody else meanwhile: it is not stored again.
  expect(needsReason([{ ...same, id: 'gone', anggaran: 300 }], stored)).toBe(false);
});
