/*
 * Checks the list helpers behind the finance settings with tables of small cases: the offered
 * levels, the tap on a level, the bills that ask nobody, and the names typed between commas. The
 * helpers take plain values, so nothing has to be set up or stubbed.
 */
import { expect, test } from 'vitest';
import { idleBills, levelChoices, splitNames, toggleLevel } from './levels';

// The first row has classes, which win over the name "SMA". The rows with an empty list fall back
// to the name, and the empty name to X, XI, XII.
test.each([
  [['XII IPA 1', 'X-2', 'XI.3', 'TK B', '7A'], 'SMA', 'TK B 7 X XI XII'],
  [[], 'MTs Al-Hidayah', 'VII VIII IX'],
  [[], 'SMPN 3 Bogor', 'VII VIII IX'],
  [[], 'SDIT Cendekia', '1 2 3 4 5 6'],
  [[], 'MIN 2 Jakarta', '1 2 3 4 5 6'],
  [[], 'PAUD Melati', 'TK A TK B'],
  [[], 'RA Al-Ikhlas', 'TK A TK B'],
  // Letters inside a word name no kind of school.
  [[], 'SMA Negeri 1 Surabaya', 'X XI XII'],
  [[], 'SMK Miftahul Ulum', 'X XI XII'],
  [[], "SMA Isra Mi'raj", 'X XI XII'],
  [[], '', 'X XI XII'],
])('classes %j of "%s" give %s', (classes, name, expected) => {
  expect(levelChoices(classes, name).join(' ')).toBe(expected);
});

// A tap while SEMUA is chosen starts from an empty choice. Completing the three levels or taking
// out the last one folds back to SEMUA.
test.each([
  [['SEMUA'], 'XI', ['XI']],
  [['X', 'XI'], 'XII', ['SEMUA']],
  [['X'], 'X', ['SEMUA']],
  [['X', 'XI'], 'X', ['XI']],
])('%j with a tap on %s is %j', (chosen, level, expected) => {
  expect(toggleLevel(chosen, level, ['X', 'XI', 'XII'])).toEqual(expected);
});

// In the second row VII and VIII are covered by two older bills together. The split at ": " leaves
// "buku " with its blank, so that is the name expected.
test.each([
  ['SPP: SEMUA, Seragam: SEMUA', ''],
  ['Buku: VII, Buku: VIII, buku : VII VIII', 'buku '],
  ['SPP: SEMUA, Syahriyah Pondok: VII', 'Syahriyah Pondok'],
  ['SPP: VII, SPP Kelas Akhir: IX', ''],
  ['SPP: VII, Syahriyah: VII VIII', ''],
  ['SPP: VII VIII, SPP Kelas Akhir: IX, Tunggakan SPP: SEMUA', 'Tunggakan SPP'],
])('of %s nobody is asked for "%s"', (bills, idle) => {
  const categories = bills.split(', ').map(bill => {
    const [nama_tagihan = '', levels = ''] = bill.split(': ');
    return { nama_tagihan, sifat: 'Wajib', target_kelas: levels.split(' ') };
  });
  expect(idleBills(categories, ['VII', 'VIII', 'IX']).map(({ nama_tagihan }) => nama_tagihan)).toEqual(
    idle ? [idle] : [],
  );
});

test('names between commas, without the gaps', () => {
  expect(splitNames(' Umum, ,Dana BOS ,')).toEqual(['Umum', 'Dana BOS']);
});
