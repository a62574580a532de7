/*
 * Pins down the pure functions behind the cash book: taking descriptions and category names apart,
 * balances, amounts in words and the merging of categories. The cases call them directly with
 * small literals, so no database or screen is involved.
 */
import { expect, test } from 'vitest';
import { categoryList } from './categories';
import { parseUraianBku, splitCategory, withBalance } from './ledger';
import { terbilang } from './terbilang';

// The name is cut off only when the text begins with the line's own party, so brackets within a
// name survive and "Laptop (3 unit)" stays whole. A party of "-" counts as none.
test.each([
  ['', null, ['-', '-', '-']],
  ['', 'Budi', ['Budi', '-', '-']],
  ['Budi (X-1) - Bulan: Juli - Agustus', 'Budi', ['Budi', 'X-1', 'Bulan: Juli - Agustus']],
  ['Budi (Adi) S. (X-1) - LKS', 'Budi (Adi) S.', ['Budi (Adi) S.', 'X-1', 'LKS']],
  ['Budi Santoso (X-1) - LKS', '-', ['-', '-', 'Budi Santoso (X-1) - LKS']],
  ['Laptop (3 unit) - Lab Komputer', 'Sarpras', ['Sarpras', '-', 'Laptop (3 unit) - Lab Komputer']],
  ['Kertas (A4) tebal - 5 rim', 'Toko', ['Toko', '-', 'Kertas (A4) tebal - 5 rim']],
  ['Budi (X-1)', '-', ['-', '-', 'Budi (X-1)']],
])('"%s" of %s is taken apart', (keterangan, nama_pihak, parts) => {
  // Compares by position, so it also fixes the order of the returned fields: name, class,
  // description.
  expect(Object.values(parseUraianBku({ keterangan, nama_pihak }))).toEqual(parts);
});

test('a category is split at its first dash between blanks', () => {
  expect(splitCategory('Belanja ATK - Kertas - A4')).toEqual(['Belanja ATK', 'Kertas - A4']);
  expect(splitCategory('ATK-Kertas')).toEqual(['ATK-Kertas', '-']);
});

test('each line of a page shows the balance right after it', () => {
  const lines = [
    { masuk: 0, keluar: 30 },
    { masuk: 100, keluar: 0 },
  ];
  // 170 is the balance after the newest line. Undoing its 30 out gives 200, the balance after the
  // older line.
  expect(withBalance(lines, 170).map(({ saldo }) => saldo)).toEqual([170, 200]);
});

// Both ends are covered: 0 and 1e12 give an empty text, while a thousand million still has words.
test.each([
  [0, ''],
  [12, 'Dua Belas'],
  [2011, 'Dua Ribu Sebelas'],
  [11_500, 'Sebelas Ribu Lima Ratus'],
  [150_000, 'Seratus Lima Puluh Ribu'],
  [1_001_000, 'Satu Juta Seribu'],
  [1_000_000_000, 'Satu Miliar'],
  [1e12, ''],
])('%d in words', (amount, words) => {
  expect(terbilang(amount)).toBe(words);
});

test('a budget name stands once for each unit among the categories', () => {
  // Without a unit this line falls under 'Umum' and merges with the second, keeping id 1. The
  // third has "-" as its part, so its name is the bare "Operasional".
  const line = { id: '1', kategori_utama: 'Operasional', sub_kategori: 'ATK', unit_kerja: null };
  const names = categoryList(
    'A',
    [{ id: 'b', nama_tagihan: 'Hibah' }],
    [
      line,
      { ...line, id: '2', unit_kerja: 'Umum' },
      { ...line, id: '3', unit_kerja: 'Sarpras', sub_kategori: '-' },
    ],
  );
  expect(
    names.filter(({ tipe }) => tipe === 'Pengeluaran').map(({ id, nama_kategori }) => [id, nama_kategori]),
  ).toEqual([
    ['3', 'Operasional'],
    ['1', 'Operasional - ATK'],
  ]);
  // One is built in and one comes from the bill: categoryList merges repeats within the budget,
  // not across sources.
  expect(names.filter(({ nama_kategori }) => nama_kategori === 'Hibah')).toHaveLength(2);
});
