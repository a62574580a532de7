/*
 * Checks the rules for lessons that collide, for moves and swaps between cells, and for lessons
 * the grid has no place for. The cases share one small week of four lessons and compare whole
 * messages or resulting places.
 */
import { expect, test } from 'vitest';
import { DEFAULT_JADWAL_SETTINGS } from '../shared/periods';
import type { TimetableSlot } from '../slots';
import { findSlotClashes, judgeMove, withMoves } from './clashes';
import { hiddenPlaces } from './gridPlan';

const slot = (id: number, hari: string, jam_ke: number, kelas: string, guru: string): TimetableSlot => ({
  id,
  hari,
  jam_ke,
  kelas,
  mapel: 'Fisika',
  ruang: 'Lab',
  username_guru: guru,
  nama_guru: `Pak ${guru}`,
  jam_mulai: null,
  jam_selesai: null,
});

/**
 * Ids run from 1 in list order, since placeOf finds a lesson at index id - 1.
 */
const week = [
  slot(1, 'Senin', 4, 'X-2', 'ani'),
  slot(2, 'Senin', 5, 'X-1', 'budi'),
  slot(3, 'Selasa', 5, 'X-1', 'ani'),
  slot(4, 'Selasa', 5, 'X-2', 'budi'),
];

test('lessons on free days and after the last period are named', () => {
  const more = [
    slot(5, 'Sabtu', 1, 'X-1', 'ani'),
    slot(6, 'Sabtu', 2, 'X-1', 'ani'),
    slot(7, 'Jumat', 6, 'X-1', 'ani'),
    slot(8, 'Jumat', 7, 'X-1', 'ani'),
  ];
  // Both Saturday lessons merge into one name for the day, while on Friday period 6 still fits and
  // only 7 is named.
  expect(hiddenPlaces([...week, ...more], DEFAULT_JADWAL_SETTINGS)).toEqual(['Sabtu', 'Jumat jam ke-7']);
});

/**
 * Period 3 is free, 4 meets Ani's lesson in X-2, and 5 meets Budi's in X-1.
 */
const wanted = { hari: 'Senin', kelas: 'X-1', username_guru: 'ani', from: 3, to: 5 };

test.each([
  [
    'teacher and class, period by period',
    wanted,
    [
      '• Guru Ani sudah mengajar di kelas X-2 pada Hari Senin Jam ke-4.',
      '• Kelas X-1 sudah ada jadwal Fisika (Guru: Pak budi) pada Hari Senin Jam ke-5.',
    ],
  ],
  [
    'a lesson under the typed name alone',
    { ...wanted, kelas: 'X-3', username_guru: 'ani.s', from: 6, to: 6 },
    ['• Guru Ani sudah mengajar di kelas X-4 pada Hari Senin Jam ke-6.'],
  ],
  ['not the slot being edited', { ...wanted, id: 2, username_guru: 'budi', from: 5, to: 5 }, []],
  ['names exactly as they are written', { ...wanted, kelas: 'x-1', username_guru: 'Ani' }, []],
])('a lesson clashes with %s', (_, lesson, clashes) => {
  // The added lesson matches 'ani.s' by name only. It lies in period 6, outside the other cases.
  expect(
    findSlotClashes([...week, { ...slot(9, 'Senin', 6, 'X-4', 'Ani'), nama_guru: 'Ani' }], lesson, 'Ani'),
  ).toEqual(clashes);
});

const placeOf = (id: number, target: { hari: string; jam_ke: number; kelas: string }) => {
  const { moves, clashes } = judgeMove(week, week[id - 1]!, target);
  return {
    clashes,
    places: withMoves(week, moves).map(({ hari, jam_ke, kelas }) => `${hari} ${jam_ke} ${kelas}`),
  };
};

test('a lesson moves into an empty cell', () => {
  const { clashes, places } = placeOf(1, { hari: 'Rabu', jam_ke: 1, kelas: 'X-2' });
  expect(clashes).toEqual([]);
  expect(places).toEqual(['Rabu 1 X-2', 'Senin 5 X-1', 'Selasa 5 X-1', 'Selasa 5 X-2']);
});

test('on its own cell nothing moves', () => {
  // A slot has the fields of a place, so it can serve as its own target.
  expect(judgeMove(week, week[0]!, week[0]!).moves.size).toBe(0);
});

test('two lessons of one time swap their classes', () => {
  expect(placeOf(3, { hari: 'Selasa', jam_ke: 5, kelas: 'X-2' })).toEqual({
    clashes: [],
    places: ['Senin 4 X-2', 'Senin 5 X-1', 'Selasa 5 X-2', 'Selasa 5 X-1'],
  });
});

test('a swap is refused for whoever would stand in two classes, at either time', () => {
  // Budi would come to Tuesday, where he teaches X-2 already.
  expect(placeOf(3, { hari: 'Senin', jam_ke: 5, kelas: 'X-1' }).clashes).toEqual([
    '• Guru Pak budi bentrok mengajar di kelas X-1 dan X-2 pada Hari Selasa Jam ke-5.',
  ]);
  // The target cell is empty, so nobody swaps; the one clash is Ani's own lesson in X-1 at that
  // time.
  expect(placeOf(1, { hari: 'Selasa', jam_ke: 5, kelas: 'X-3' }).clashes).toHaveLength(1);
});
