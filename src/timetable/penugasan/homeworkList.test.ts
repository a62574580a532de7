/*
 * Pins the limits of the deadline badge against a fixed clock, and the rounding of percentages.
 */
import { expect, test } from 'vitest';
import { deadlineBadge, percentOf } from './homeworkList';

const NOW = new Date('2025-01-15T08:00:00Z');
const inHours = (hours: number) => new Date(NOW.getTime() + hours * 3_600_000).toISOString();

// Exactly 24 hours still counts as urgent; beyond that, days round up: 49 / 24 is 2.04, so 3.
test.each([
  [-0.02, 'Selesai / Lewat'],
  [0, '⚡ Besok / Hari Ini'],
  [24, '⚡ Besok / Hari Ini'],
  [24.5, '⏳ 2 hari lagi'],
  [48, '⏳ 2 hari lagi'],
  [49, '⏳ 3 hari lagi'],
])('with %f hours left the badge reads %s', (hours, text) => {
  expect(deadlineBadge(inHours(hours), NOW).text).toBe(text);
});

test('percentages are whole, halves up, and nothing of nothing is 0', () => {
  expect([percentOf(2, 3), percentOf(1, 8), percentOf(0, 0)]).toEqual([67, 13, 0]);
});
