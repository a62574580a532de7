/*
 * Checks the pure helpers for settings: reading stored evaluation names, offering school years and
 * completing pass marks before a save.
 */
import { expect, test } from 'vitest';
import { confirmedKkm, readEvaluations, schoolYears } from './schoolSettings';

// "{}" is valid JSON but no list, so it gives the defaults, while "[]" stays empty.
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
  // Six years start at 2026 - 2, so the last is 2029/2030.
  expect(schoolYears(2026, '2026/2027')).toEqual([
    ...['2024/2025', '2025/2026', '2026/2027', '2027/2028', '2028/2029', '2029/2030'],
  ]);
  expect(schoolYears(2026, '2020/2021')[0]).toBe('2020/2021');
});

// In the last case two marks are already stored, so the draft goes through alone.
test.each([
  ['a new school’s as it was shown', { default: 75 }, {}, { default: 75, VII: 75, VIII: 75 }],
  ['one level’s with the others', { VII: 70 }, { VIII: 80 }, { default: 75, VII: 70, VIII: 80 }],
  ['another mark for all', { default: 75 }, { default: 78 }, { default: 78, VII: 78, VIII: 78 }],
  ['later only what was changed', { default: 75, VII: 70 }, { VIII: 80 }, { VIII: 80 }],
])('a save of the pass marks confirms %s', (_, stored, draft, confirmed) => {
  expect(confirmedKkm(stored, ['VII', 'VIII'], draft)).toEqual(confirmed);
});
