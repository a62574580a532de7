/*
 * Pins how a card's offset maps to a status at limit 100, where exactly 100 still gives null.
 */
import { expect, it } from 'vitest';
import { swipedStatus } from './swipe';

it.each([
  [100, 0, null],
  [101, 0, 'Hadir'],
  [-101, 0, 'Alpha'],
  [120, -150, 'Hadir'],
  [-20, -130, 'Izin'],
  [-20, 130, 'Sakit'],
  [60, 60, null],
])('a card let go at %i, %i says %s', (x, y, status) => {
  expect(swipedStatus({ x, y }, 100)).toBe(status);
});
