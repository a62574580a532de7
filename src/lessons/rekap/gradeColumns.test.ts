/*
 * Checks the grade matrix on four grades of two students: how columns are formed, how edits are
 * sorted into removals, changes and additions, and how a line's mean follows. The rows and columns
 * are built once and shared by both tests, so neither may alter them.
 */
import { expect, it } from 'vitest';
import { emptyKey } from '../pendingEdits';
import type { ScoreEdit } from '../scoreEdits';
import { gradeBook, gradeChanges, gradeColumns, gradeRowAverage } from './gradeColumns';
import { type GradeRow, recapRows } from './recapRows';

const grade = (id: string, nis: string, mapel: string | null, jenis: string, skor: number): GradeRow => ({
  id,
  nis,
  mapel,
  jenis,
  skor,
  tanggal: '2025-03-05',
  created_at: '2025-03-05T00:00:00+00:00',
});
const rows = recapRows({
  students: ['1', '2'].map(nis => ({ nis, nama: `Siswa | ${nis}`, kelas: 'X-1' })),
  attendance: new Map(),
  grades: [
    grade('a', '1', 'Seni - Musik', 'PTS - 1', 0),
    grade('b', '1', 'Matematika', '', 80),
    grade('c', '2', null, 'Proyek', 90),
    grade('d', '2', 'Matematika', '', 70),
  ],
});
const columns = gradeColumns(rows);

it('names each evaluation once, and keeps its subject and its own name apart', () => {
  // The ids show which grades fell together: b and d have no jenis, so both land under the default
  // Ujian.
  const named = columns.map(({ grades, ...column }) => ({ ...column, ids: grades.map(({ id }) => id) }));
  expect(named).toEqual([
    { label: 'Matematika - Ujian', mapel: 'Matematika', jenis: 'Ujian', ids: ['b', 'd'] },
    { label: 'Proyek', mapel: null, jenis: 'Proyek', ids: ['c'] },
    { label: 'Seni - Musik - PTS - 1', mapel: 'Seni - Musik', jenis: 'PTS - 1', ids: ['a'] },
  ]);
});

it('tells emptied, corrected and new scores apart, and the mean of a line follows them', () => {
  const edits = new Map<string, ScoreEdit>([
    ['a', ''],
    ['d', 150],
    [emptyKey('2', 'Seni - Musik - PTS - 1'), -5],
    [emptyKey('1', 'Proyek'), ''],
    // A colleague has filled the cell since: what was typed holds, and doesn't replace his mark unseen.
    [emptyKey('1', 'Matematika - Ujian'), 60],
    ['gone', 60],
  ]);
  // The edit under gone matches no cell, and the emptied Proyek has no stored score, so neither
  // turns up.
  expect(gradeChanges(rows, columns, edits)).toEqual({
    removed: [expect.objectContaining({ id: 'a' })],
    changed: [{ id: 'd', skor: 150, before: 70 }],
    added: [
      { nis: '1', nama: 'Siswa | 1', column: columns[0], skor: 60 },
      { nis: '2', nama: 'Siswa | 2', column: columns[2], skor: -5 },
    ],
  });
  const book = gradeBook(rows);
  // Stored are 0 and 80, so the mean is 40. With the edits the 0 is emptied and 60 shows in place
  // of 80, which leaves one score and a mean of 60.
  expect(gradeRowAverage('1', columns, book, new Map())).toBe(40);
  expect(gradeRowAverage('1', columns, book, edits)).toBe(60);
});
