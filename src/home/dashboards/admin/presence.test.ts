/*
 * Checks the sentence of missingClasses for no class, every class, exactly three and more than
 * three missing, and for a school without classes, which counts as none missing.
 */
import { expect, test } from 'vitest';
import { missingClasses } from './presence';

test.each([
  [['X-1', 'X-2'], ['X-1', 'X-2'], null],
  [['X-1', 'X-2'], [], 'Belum ada satupun kelas yang mengisi presensi hari ini.'],
  [['A', 'B', 'C', 'D'], ['D'], 'Terdapat 3 kelas yang belum mengisi presensi hari ini (A, B, C).'],
  [
    ['A', 'B', 'C', 'D', 'E', 'F'],
    ['B'],
    'Terdapat 5 kelas yang belum mengisi presensi hari ini (A, C, D, dll).',
  ],
  [[], [], null],
])('of %j with attendance in %j: %s', (classes, done, sentence) => {
  expect(missingClasses(classes, done)).toBe(sentence);
});
