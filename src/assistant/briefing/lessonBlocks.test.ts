/*
 * Pins down when timetable slots merge into one lesson block and when they stay apart. Each table
 * row gives slots and the blocks expected from them, written as short text with label, subject,
 * class and number of periods.
 */
import { expect, test } from 'vitest';
import { mergeConsecutiveJadwal } from './lessonBlocks';

type Row = [period: number, subject: string, kelas: string, from?: string, until?: string];

/**
 * Times left out become empty strings, which never count as touching, so such rows can merge by
 * period number only.
 */
const slot = ([jam_ke, mapel, kelas, jam_mulai = '', jam_selesai = '']: Row) => ({
  jam_ke,
  mapel,
  kelas,
  jam_mulai,
  jam_selesai,
});

// The first case is unsorted on purpose of the check: period 1 sorts to the front, so its
// lower-case "fisika" names the block.
test.each<[string, Row[], string[]]>([
  [
    'periods in a row',
    [
      [2, 'Fisika', 'X-1'],
      [1, 'fisika', 'X-1'],
      [3, 'Fisika', 'X-1'],
    ],
    ['Jam 1 - 3 fisika X-1 3 JP'],
  ],
  [
    'a gap',
    [
      [1, 'Fisika', 'X-1'],
      [3, 'Fisika', 'X-1'],
    ],
    ['Jam 1 Fisika X-1 1 JP', 'Jam 3 Fisika X-1 1 JP'],
  ],
  [
    'another class',
    [
      [1, 'Fisika', 'X-1'],
      [2, 'Fisika', 'X-2'],
    ],
    ['Jam 1 Fisika X-1 1 JP', 'Jam 2 Fisika X-2 1 JP'],
  ],
  [
    'times that touch',
    [
      [3, 'Fisika', 'X-1', '08:45', '09:30'],
      [5, 'Fisika', 'X-1', '09:30', '10:15'],
    ],
    ['Jam 3 - 5 Fisika X-1 2 JP'],
  ],
  [
    'no periods',
    [
      [0, 'Fisika', 'X-1', '07:00', '08:00'],
      [0, 'Fisika', 'X-1', '08:00', '09:00'],
    ],
    ['Jam 1 Fisika X-1 2 JP'],
  ],
  [
    'neither periods nor times',
    [
      [0, 'Fisika', 'X-1'],
      [0, 'Fisika', 'X-1'],
    ],
    ['Jam 1 Fisika X-1 1 JP', 'Jam 2 Fisika X-1 1 JP'],
  ],
  [
    'no subject',
    [
      [1, '', 'X-1'],
      [2, '', 'X-1'],
    ],
    ['Jam 1 Mata Pelajaran X-1 1 JP', 'Jam 2 Mata Pelajaran X-1 1 JP'],
  ],
])('lessons with %s', (_what, rows, blocks) => {
  const merged = mergeConsecutiveJadwal(rows.map(slot));
  expect(
    merged.map(({ jam_label, mapel, kelas, total_jp }) => `${jam_label} ${mapel} ${kelas} ${total_jp} JP`),
  ).toEqual(blocks);
});

// Checks that a merged block takes its start from the first slot and its end from the last, and
// that null gives an empty list.
test('a block ends with its last lesson', () => {
  const [block] = mergeConsecutiveJadwal([
    slot([1, 'Fisika', 'X-1', '07:00', '07:45']),
    slot([2, 'Fisika', 'X-1', '07:45', '08:30']),
  ]);
  expect(block).toMatchObject({ jam_mulai: '07:00', jam_selesai: '08:30' });
  expect(mergeConsecutiveJadwal(null)).toEqual([]);
});
