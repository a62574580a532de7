import { expect, test } from 'vitest';
import { pageCuts } from './pageCuts';

const room = { first: 100, next: 80 };
const rows = (count: number, height: number) =>
  Array.from({ length: count }, (_, index) => ({ top: index * height, bottom: (index + 1) * height }));

test.each([
  ['one page, to the last millimetre', 101, [], []],
  ['rows stay whole', 260, rows(8, 32.5), [97.5, 162.5, 227.5]],
  ['a block takes its rows along', 150, [{ top: 70, bottom: 140 }, ...rows(15, 10)], [70]],
  ['what is longer than a page is cut', 250, [{ top: 50, bottom: 250 }], [50, 130, 210]],
])('%s', (_, height, blocks, cuts) => {
  expect(pageCuts(height, room, blocks)).toEqual(cuts);
});
