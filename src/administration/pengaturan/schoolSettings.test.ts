import { expect, test } from 'vitest';
import { getKkmLevelKey, levelsOf, readEvaluations, schoolYears } from './schoolSettings';

test.each([
  ['XII IPA 1', 'XII'],
  ['vii-b', 'VII'],
  ['10 TKJ 2', '10'],
  ['TK A', 'TK A'],
  ['Kelompok b', 'KELOMPOK B'],
  ['IPA 2', 'I'],
  ['Kelas 7A', 'KELAS'],
  ['  ', 'Lainnya'],
  [null, null],
])('the class "%s" is of the level %s', (kelas, level) => {
  expect(getKkmLevelKey(kelas)).toBe(level);
});

test('levels stand once, as plain text', () => {
  expect(levelsOf(['7A', '8A', '10-1', '10-2'])).toEqual(['10', '7', '8']);
  expect(levelsOf(['VII-1', 'IX-1', 'VIII-2'])).toEqual(['IX', 'VII', 'VIII']);
});

test.each([
  ['["UH 1","PTS"]', ['UH 1', 'PTS']],
  ['UH 1, PTS', ['UH 1', 'PTS']],
  ['[]', []],
  ['{}', ['Formatif', 'Sumatif', 'PTS', 'PAS']],
  [null, ['Formatif', 'Sumatif', 'PTS', 'PAS']],
])('the evaluations stored as %s are read', (stored, names) => {
  expect(readEvaluations(stored)).toEqual(names);
});

test('a school that stayed in an old year finds it among the choices', () => {
  expect(schoolYears(2026, '2026/2027')).toEqual([
    ...['2024/2025', '2025/2026', '2026/2027', '2027/2028', '2028/2029', '2029/2030'],
  ]);
  expect(schoolYears(2026, '2020/2021')[0]).toBe('2020/2021');
});
