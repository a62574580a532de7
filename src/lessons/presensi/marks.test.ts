/*
 * Checks the functions that derive new marks, tallies and the next student from a roll and its
 * marks. They share one roll of A, B and C, whose order decides who comes next.
 */
import { describe, expect, it } from 'vitest';
import { deckOf, type Marks, markAllPresent, nextUnmarked, tallyMarks, withNewLeaves } from './marks';

const roll = ['A', 'B', 'C'].map(nis => ({ nis, nama: `Siswa ${nis}` }));

it('counts the roll only, whatever marks of former students a draft still holds', () => {
  // Z isn't on the roll, so "Hadir" counts 1 and not 2.
  const { counts, total, filled } = tallyMarks(roll, { A: 'Hadir', B: 'Terlambat', Z: 'Hadir' });
  expect([counts.Hadir, counts.Terlambat, filled, total]).toEqual([1, 1, 2, 3]);
});

it('marks everybody present but those with a leave, who keep what was said of them', () => {
  // A has no leave, so "Alpha" is overwritten. B has no own mark and takes "Sakit" from the leave,
  // while C's own "Hadir" wins over "Izin".
  const marked = markAllPresent(roll, { A: 'Alpha', C: 'Hadir' }, { B: 'Sakit', C: 'Izin' }, []);
  expect(marked).toEqual({ A: 'Hadir', B: 'Sakit', C: 'Hadir' });
  // Nobody has answered the parents of A and B yet.
  expect(markAllPresent(roll, { A: 'Alpha' }, {}, ['A', 'B'])).toEqual({ A: 'Alpha', C: 'Hadir' });
});

it('excuses whoever was missing when the leave came, and nobody whom the teacher has seen since', () => {
  const marks: Marks = { A: 'Alpha', B: 'Hadir', C: 'Alpha' };
  const excused: Marks = { A: 'Sakit', B: 'Izin', C: 'Izin', D: 'Izin' };
  // C's leave was known before, so "Alpha" stands. D has no mark at all, which counts as missing,
  // and gets "Izin".
  expect(withNewLeaves(marks, { C: 'Izin' }, excused)).toEqual({
    A: 'Sakit',
    B: 'Hadir',
    C: 'Alpha',
    D: 'Izin',
  });
});

it.each<[string, Marks, string | undefined]>([
  ['goes on to the next one without a mark', { A: 'Hadir', B: 'Sakit' }, 'C'],
  ['returns to somebody who was passed over', { B: 'Hadir', C: 'Hadir' }, 'A'],
  ['ends when everybody has a mark', { A: 'Hadir', B: 'Hadir', C: 'Hadir' }, undefined],
])('%s', (_, marks, next) => {
  // Letter keys keep the order in which they were written, so the last one stands for the student
  // just marked. Keys that look like whole numbers would be sorted instead.
  const last = Object.keys(marks).at(-1)!;
  expect(nextUnmarked(roll, marks, last)?.nis).toBe(next);
});

describe('the pile of cards', () => {
  it.each<[string, Marks, (string | undefined)[]]>([
    ['begins with the first student and nothing to take back', {}, ['A', 'B', undefined]],
    ['passes over whoever is excused', { A: 'Hadir', B: 'Sakit' }, ['C', undefined, 'B']],
    [
      'is through when everybody has a mark',
      { A: 'Hadir', B: 'Sakit', C: 'Izin' },
      [undefined, undefined, 'C'],
    ],
  ])('%s', (_, marks, expected) => {
    // When all are marked there is no top card, and the step back falls to the last of the roll,
    // C.
    const { current, next, previous } = deckOf(roll, marks);
    expect([current?.nis, next?.nis, previous?.nis]).toEqual(expected);
  });
});
