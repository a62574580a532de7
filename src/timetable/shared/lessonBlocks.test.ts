/*
 * Checks which periods merge into a block, and at which minutes a block starts and stops running.
 */
import { expect, test } from 'vitest';
import { isCurrentBlock, type LessonSlot, mergeTimetableBlocks } from './lessonBlocks';

const slot = (jam_ke: number, kelas = 'X-1', times: [string, string | null] | [] = []): LessonSlot => ({
  jam_ke,
  kelas,
  mapel: 'Fisika',
  ruang: null,
  jam_mulai: times[0] ?? null,
  jam_selesai: times[1] ?? null,
});

test('only periods that follow each other in one class become one lesson', () => {
  const blocks = mergeTimetableBlocks([
    slot(8),
    slot(4, 'X-1', ['09:30', null]),
    slot(3, 'X-1', ['08:45', '09:30']),
    slot(5, 'X-2'),
    slot(6),
  ]);
  // Given unsorted, 3 and 4 join. Period 5 belongs to another class, so 6 starts anew, and 8
  // stands alone because 7 is missing.
  expect(blocks.map(({ kelas, jam_ke, jam_ke_end }) => [kelas, jam_ke, jam_ke_end])).toEqual([
    ['X-1', 3, 4],
    ['X-2', 5, 5],
    ['X-1', 6, 6],
    ['X-1', 8, 8],
  ]);
  // Period 4 has no end, so the block keeps that of period 3.
  expect(blocks[0]!.jam_selesai_end).toBe('09:30');
});

test.each([
  ['its times', [slot(3, 'X-1', ['08:30', '09:10'])], ['08:29', '08:30', '09:09', '09:10']],
  ['the usual day', [slot(1), slot(2)], ['06:59', '07:00', '08:29', '08:30']],
])('a lesson runs by %s, up to the minute in which it ends', (_, slots, times) => {
  // Both cases must yield a single block, as only the first is tested.
  const [block] = mergeTimetableBlocks(slots);
  const runs = times.map(time => isCurrentBlock(block!, new Date(`2026-08-05T${time}`)));
  expect(runs).toEqual([false, true, true, false]);
});
