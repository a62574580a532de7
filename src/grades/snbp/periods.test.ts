/*
 * Checks how class names, school years, semesters and period keys in varied spellings are brought
 * to one form, and that what can't be read yields null or a fallback instead of an error.
 */
import { expect, test } from 'vitest';
import { levelOfClass, majorOfClass, snbpKelasKey } from './classNames';
import {
  comparePeriodKeys,
  normalizeSemester,
  normalizeTahunAjaran,
  parsePeriodKey,
  round2,
  shortSemesterLabel,
} from './periods';

// A major must stand apart from its number, so "XI IPA1" falls to Umum, while a level is found
// even with a letter right behind it, as in "10A".
test.each([
  ['Kelas X-IPA-1', 'X', 'IPA'],
  ['XII MIPA 2', 'XII', 'IPA'],
  ['11 IPS 3', 'XI', 'IPS'],
  ['XII-A', 'XII', 'Umum'],
  ['XI IPA1', 'XI', 'Umum'],
  ['10A', 'X', 'Umum'],
  ['VIII IPA', 'Lainnya', 'IPA'],
  ['XII Keagamaan', 'XII', 'AGAMA'],
  [null, 'Lainnya', 'Umum'],
])('class %j is of level %s, major %s', (kelas, level, major) => {
  expect([levelOfClass(kelas), majorOfClass(kelas)]).toEqual([level, major]);
});

test('one class under several names', () => {
  expect(['Kelas XII IPA 1', ' kls xii ipa 1', 'XII IPA 1'].map(snbpKelasKey)).toEqual(
    Array(3).fill('xii ipa 1'),
  );
});

test.each([
  ['2024 - 2025', '2024/2025'],
  ['2024/2024', '2024/2024'],
  ['2025/2024', null],
  ['2024/25', null],
  [null, null],
])('the school year %j reads %j', (stored, year) => {
  expect(normalizeTahunAjaran(stored)).toBe(year);
});

test.each([
  [' Gasal', 'Ganjil'],
  ['smt 1', 'Ganjil'],
  [2, 'Genap'],
  ['III', null],
  ['', null],
])('the semester %j reads %j', (stored, semester) => {
  expect(normalizeSemester(stored)).toBe(semester);
});

// Separators and spelling play no part: gasal has order 1 and Genap order 2 within 2024, and
// "lama" gets year 0.
test('periods by time, unreadable ones first', () => {
  const keys = ['2025-2026_Ganjil', '2024/2025 Genap', '2024-2025_gasal', 'lama'];
  expect(keys.sort(comparePeriodKeys)).toEqual([
    'lama',
    '2024-2025_gasal',
    '2024/2025 Genap',
    '2025-2026_Ganjil',
  ]);
  expect(parsePeriodKey('2024/2025 Gasal')).toEqual({
    year: 2024,
    order: 1,
    tahunAjaran: '2024/2025',
    semester: 'Ganjil',
  });
});

test('figures and labels', () => {
  // 1.005 * 100 is 100.49999999999999 in floating point; the 1e-6 that round2 adds lifts it over
  // the half.
  expect([1.005, 81.335, 84.125].map(round2)).toEqual([1.01, 81.34, 84.13]);
  expect(['2024/2025 Gasal', '2024-2025 Genap', 'lama'].map(shortSemesterLabel)).toEqual([
    '24/25 Gjl',
    '24/25 Gnp',
    'lama',
  ]);
});
