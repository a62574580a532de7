/*
 * Checks how stored scores are grouped by evaluation and how names are looked up, with one set of
 * rows shared by both tests.
 */
import { expect, test } from 'vitest';
import { findSavedEvaluation, groupEvaluations, nextFreeName } from './savedEvaluations';

const score = (nama: string, jenis: string | null, skor: number | null, tanggal: string | null = null) => ({
  id: `${nama} ${jenis}`,
  nis: nama,
  nama,
  jenis,
  skor,
  tanggal,
});

/**
 * "UH 1 " is trimmed into "UH 1", a null name becomes "Ujian", and "uh 1 2" stays a group of its
 * own.
 */
const saved = groupEvaluations([
  score('Citra', 'UH 1 ', 81),
  score('Budi', null, 50),
  score('Adi', 'UH 1', null),
  score('Budi', 'UH 1', 70, '5/3/2026'),
  score('Dewi', 'UH 1', 75, '6/3/2026'),
  score('Dewi', 'uh 1 2', 75),
]);

// Adi counts among the 4 rows but not in the mean: (81 + 70 + 75) / 3 = 75.33, so 75.3.
test('scores by evaluation; who has not sat the test lowers no mean', () => {
  expect(
    saved.map(({ rows, ...evaluation }) => ({ ...evaluation, names: rows.map(row => row.nama) })),
  ).toEqual([
    { jenis: 'UH 1', count: 4, avg: 75.3, lastDate: '5/3/2026', names: ['Adi', 'Budi', 'Citra', 'Dewi'] },
    { jenis: 'Ujian', count: 1, avg: 50, lastDate: '', names: ['Budi'] },
    { jenis: 'uh 1 2', count: 1, avg: 75, lastDate: '', names: ['Dewi'] },
  ]);
});

// "UH 1 2" is taken by "uh 1 2", so the count goes on to 3.
test('a typed name finds its evaluation in any case, and the next free one counts on', () => {
  expect(findSavedEvaluation(saved, ' uH 1')?.jenis).toBe('UH 1');
  expect(findSavedEvaluation(saved, '')).toBeUndefined();
  expect(nextFreeName(saved, 'UH 1')).toBe('UH 1 3');
});
