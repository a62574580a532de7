/*
 * Checks the text helpers for class keys, dates, weekdays and names, including input that must
 * come back empty or unchanged.
 */
import { expect, test } from 'vitest';
import { formatTanggalPanjang, normalizeKelasName, sortNamaHari, toTitleCase } from './neloText';

// "XIPA" splits as X and IPA, since XI would leave "PA", which is no known part. "XI IPA 1" is
// refused because "ipa" counts as a subject, while "mipa" doesn't.
test.each([
  ['Kelas X-1', 'X.1'],
  ['kelas sepuluh satu', 'X.1'],
  ['10-2', 'X.2'],
  ['7A', 'VII.A'],
  ['Kls 9 C', 'IX.C'],
  ['XII MIPA 3', 'XII.MIPA.3'],
  ['X TKJ 1', 'X.TKJ.1'],
  ['XIPA', 'X.IPA'],
  ['101', 'X.1'],
  ['VIA', 'VI.A'],
  ['4-A', '4.A'],
  ['sebelas dua', 'XI.2'],
  ['XI IPA 1', ''],
  ['XI-IPA-1', ''],
  ['12 IPS', ''],
  ['4A', ''],
  ['IV-A', ''],
  ['IX', ''],
  ['11', ''],
  ['Kelas 10', ''],
  ['dua belas', ''],
  ['binaan saya', ''],
  ['satu', ''],
  [null, ''],
])('the class "%s" has the key "%s"', (text, key) => {
  expect(normalizeKelasName(text)).toBe(key);
});

// Month 0 is refused before parsing; 31 February fails because the parsed date falls in another
// month.
test.each([
  ['2024-07-05', {}, '5 Juli 2024'],
  ['2024-07-05', { withDay: true }, 'Jumat, 5 Juli 2024'],
  ['2024-08-05', { withDay: true, shortMonth: true }, 'Senin, 5 Ags 2024'],
  ['2024-00-10', {}, '2024-00-10'],
  ['2024-02-31', {}, '2024-02-31'],
  ['besok', {}, 'besok'],
])('%s is written with %o as "%s"', (day, options, text) => {
  expect(formatTanggalPanjang(day, options)).toBe(text);
});

test('days come in the order of the school week, each once', () => {
  // "Senin" and "senin" share one lower-cased key, and the blank entry is dropped.
  expect(sortNamaHari(['rabu', 'Senin', ' Minggu ', 'senin', '', 'Ekstra'])).toEqual([
    'Senin',
    'Rabu',
    'Minggu',
    'Ekstra',
  ]);
  expect(sortNamaHari(null)).toEqual([]);
});

test('names in capitals become readable', () => {
  expect(toTitleCase("NUR'AINI  SALSABILA")).toBe("Nur'aini Salsabila");
  expect(toTitleCase(null)).toBe('');
});
