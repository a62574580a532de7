/*
 * Checks that slices cover a picture exactly, and their number at the limits.
 */
import { expect, test } from 'vitest';
import { pageSlices } from './pageSlices';

const A4 = { width: 210, height: 297 };

test('a picture of two and a half pages fills three, without a gap or an overlap', () => {
  const slices = pageSlices({ width: 1588, height: 5612 }, A4);
  expect(slices).toEqual([
    { top: 0, height: 2245 },
    { top: 2245, height: 2245 },
    { top: 4490, height: 1122 },
  ]);
});

// A page holds floor(297 * 1588 / 210) = 2245 rows, so row 2246 needs another.
test.each([
  [2245, 1],
  [2246, 2],
  [0, 1],
])('a picture %i pixels high takes %i page(s)', (height, pages) => {
  expect(pageSlices({ width: 1588, height }, A4)).toHaveLength(pages);
});
