/*
 * Checks how a stored school list is read into names, how those are merged with the teacher's own,
 * and when a new name is refused.
 */
import { expect, test } from 'vitest';
import { readSchoolNames } from '../shared/schoolEvaluations';
import { DEFAULT_EVALUASI_OPTS, evaluationChoices, withName } from './evaluationNames';

test.each([
  ['["Formatif"," Sumatif ",""]', ['Formatif', 'Sumatif']],
  [['PTS'], ['PTS']],
  ['Formatif, Sumatif,', ['Formatif', 'Sumatif']],
  ['[]', []],
  [null, []],
])('the school list %j names %j', (stored, names) => {
  expect(readSchoolNames(stored)).toEqual(names);
});

test('which names are offered, and in which order', () => {
  expect(evaluationChoices(['B', 'A'], ['A', 'C', 'D'], ['D'])).toEqual(['B', 'A', 'C']);
  expect(evaluationChoices([], ['UH 1', 'Proyek'], ['Kuis / Latihan'])).toEqual([
    'UH 1',
    'Proyek',
    ...DEFAULT_EVALUASI_OPTS.filter(name => !['Proyek', 'Kuis / Latihan'].includes(name)),
  ]);
});

test('a name is kept once, and none of the usual ones', () => {
  // 'uh 1' differs only in case, 'Proyek' is a default and '' is no name, so withName hands back
  // the same list each time.
  expect(['UH 1', 'uh 1', 'UH 1', 'Proyek', ''].reduce(withName, [] as readonly string[])).toEqual(['UH 1']);
});
