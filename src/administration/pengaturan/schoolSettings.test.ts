import { expect, test } from 'vitest';
import { readEvaluations, schoolYears } from './schoolSettings';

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
