/*
 * Checks two sets of rules for report cards: how a stored format is turned into a full
 * configuration, and where subjects stand, how they sort and which count as chosen by students.
 * The tables call the functions directly with plain values, so the cases share no state and can
 * run in any order.
 */
import { expect, test } from 'vitest';
import { getMapelOrder, isMapelPilihan, sortMapelRapor } from '../shared/mapelRapor';
import { DEFAULT_PTS_CONFIG, normalizePtsConfig } from './ptsConfig';

// Each row lists just the fields that differ from the defaults. In the third row null, the min
// "abc" and the blank label are dropped, while an empty min counts as 0 and labels are trimmed.
// When no level is left, as in the last row, the default levels stay.
test.each([
  ['nothing', null, {}],
  ['a value in another case', { format: 'Ringkas', sumberNilai: 'rata_rata' }, { sumberNilai: 'rata_rata' }],
  [
    'levels in disorder',
    {
      urutanMapel: 'alfabetis',
      predikat: [
        null,
        { min: '75', label: ' P ' },
        { min: 0, label: 'Q' },
        { min: '', label: 'R' },
        { min: 'abc', label: 'S' },
        { min: 80, label: ' ' },
      ],
    },
    {
      urutanMapel: 'alfabetis',
      predikat: [
        { min: 75, label: 'P' },
        { min: 0, label: 'Q' },
        { min: 0, label: 'R' },
      ],
    },
  ],
  ['levels without a name', { predikat: [{ min: 1, label: ' ' }] }, {}],
])('report format from %s', (_, stored, differs) => {
  expect(normalizePtsConfig(stored)).toEqual({ ...DEFAULT_PTS_CONFIG, ...differs });
});

// The plain "MTK" gets 40, but "Tingkat Lanjut" is shut out of that rule and falls to 41. Null
// fits no rule and gets 60.
test.each([
  ['Pendidikan Agama Islam dan Budi Pekerti', 10],
  ["Al-Qur'an Hadis", 11],
  ['Baca Tulis Quran', 11],
  ['Sejarah Kebudayaan Islam', 14],
  ['Ke-NU-an', 15],
  ['PPKn', 20],
  ['Seni Budaya', 22],
  ['BK', 24],
  ['Bimbingan dan Konseling', 60],
  ['Bhs. Indonesia', 30],
  ['Bahasa dan Sastra Inggris', 34],
  ['MTK', 40],
  ['Matematika Tingkat Lanjut', 41],
  ['Informatika', 42],
  ['IPAS', 50],
  ['Fisika', 52],
  ['Sejarah Indonesia', 56],
  [null, 60],
])('%j stands at %i', (mapel, order) => {
  expect(getMapelOrder(mapel).order).toBe(order);
});

test('subjects by family, or by name', () => {
  const given = ['Fisika', 'Bahasa Sunda', 'Bahasa Jawa', 'PAI'].map(mapel => ({ mapel }));
  const names = (rows: typeof given) => rows.map(({ mapel }) => mapel);
  // Both regional languages have order 33, so the name decides between them.
  expect(names(sortMapelRapor(given))).toEqual(['PAI', 'Bahasa Jawa', 'Bahasa Sunda', 'Fisika']);
  expect(names(sortMapelRapor(given, 'alfabetis'))).toEqual(['Bahasa Jawa', 'Bahasa Sunda', 'Fisika', 'PAI']);
  // Sorting must leave the caller's array alone: after two sorts "Fisika" is still first.
  expect(names(given)[0]).toBe('Fisika');
});

// The pattern may match anywhere in the name, so "Fisika Lanjutan" counts. Mathematics counts only
// with "tingkat lanjut" behind it, so "Peminatan" gives false.
test.each([
  ['Biologi', true],
  ['Fisika Lanjutan', true],
  ['Bahasa Arab', true],
  ['Matematika Peminatan', false],
])('%s is chosen by students: %s', (mapel, chosen) => {
  expect(isMapelPilihan(mapel)).toBe(chosen);
});
