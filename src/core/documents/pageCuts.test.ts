/*
 * Checks where pageParts ends pages of 100 and then 80 units, and that each page begins where the
 * last ended.
 */
import { expect, test } from 'vitest';
import { pageParts } from './pageCuts';

const room = { first: 100, next: 80 };
const rows = (count: number, height: number) =>
  Array.from({ length: count }, (_, index) => ({ top: index * height, bottom: (index + 1) * height }));

// Height 101 stays within the tolerance of 2; the row from 97.5 to 130 would cross 100, so the cut
// moves up to 97.5.
test.each([
  ['one page, to the last millimetre', 101, [], []],
  ['rows stay whole', 260, rows(8, 32.5), [97.5, 162.5, 227.5]],
  ['a block takes its rows along', 150, [{ top: 70, bottom: 140 }, ...rows(15, 10)], [70]],
  ['what is longer than a page is cut', 250, [{ top: 50, bottom: 250 }], [50, 130, 210]],
])('%s', (_, height, blocks, cuts) => {
  const pages = pageParts(height, room, blocks);
  expect(pages.slice(1).map(({ top }) => top)).toEqual(cuts);
  expect(pages.map(({ bottom }) => bottom)).toEqual([...cuts, height]);
});

test('a table repeats its head on each of its pages, and the text after it has none', () => {
  const head = { top: 0, bottom: 20 };
  // The repeated head takes 20 of the 80, leaving 60; the table ends at 200, before the cut at
  // 220.
  expect(pageParts(300, room, rows(20, 10), [{ head, bottom: 200 }])).toEqual([
    { top: 0, bottom: 100 },
    { top: 100, bottom: 160, head },
    { top: 160, bottom: 220, head },
    { top: 220, bottom: 300 },
  ]);
});
