/*
 * Checks that the month grid is made of whole weeks and that stored texts survive the way into a
 * moment and back.
 */
import { expect, it } from 'vitest';
import { monthCells, readMoment, writeMoment } from './moment';

// Months count from zero: August 2025 starts on a Friday, so 5 + 31 exceeds 35 cells and the grid
// takes 42.
it.each([
  [2025, 7, 5, 31, 6],
  [2026, 1, 0, 28, 7],
  [2026, 7, 6, 31, 5],
])('fills whole weeks around %i-%i', (year, month, before, inside, after) => {
  const cells = monthCells(year, month);
  const first = cells.findIndex(cell => cell.isInMonth);
  expect([first, cells.filter(cell => cell.isInMonth).length, cells.length - first - inside]).toEqual([
    before,
    inside,
    after,
  ]);
});

it('reads days, local moments and moments with a zone', () => {
  expect(writeMoment(readMoment('2025-03-10')!, true)).toBe('2025-03-10T07:00');
  expect(writeMoment(readMoment('2025-03-10T08:59')!, true)).toBe('2025-03-10T08:59');
  expect(readMoment('2025-03-10T00:00:00Z')!.getTime()).toBe(Date.UTC(2025, 2, 10));
  expect(readMoment('besok')).toBeNull();
});
