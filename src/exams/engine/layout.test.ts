/*
 * Pins the bubble positions computed by the layout builders to fixed numbers, so a changed
 * constant or formula that moves a checked bubble fails here.
 */
import { expect, it } from 'vitest';
import {
  buildExternalGridLayout,
  buildGridLayout,
  buildNisBubbleLayout,
  buildQrSheetLayout,
  NIS_BLOCK_LAYOUT,
} from './layout';

it.each([
  // questions, options, question 1: A, last option, v; last question: A, last option, v
  [10, 4, [0.3944, 0.692, 0.265], [0.3944, 0.692, 0.925]],
  [20, 4, [0.1738, 0.459, 0.265], [0.6338, 0.919, 0.925]],
  [25, 5, [0.1738, 0.459, 0.265], [0.6338, 0.919, 0.87]],
  [40, 5, [0.1094, 0.252, 0.265], [0.7994, 0.942, 0.925]],
  [100, 4, [0.1094, 0.252, 0.265], [0.7994, 0.942, 0.925]],
  [1, 4, [0.3944, 0.692, 0.595], [0.3944, 0.692, 0.595]],
])(
  'prints %i questions with %i options where papers already in use have them',
  (count, options, first, last) => {
    const bubbles = buildQrSheetLayout(count, options);
    const ends = (number: number) => {
      const question = bubbles.filter(({ questionNumber }) => questionNumber === number);
      return [question[0]!.u, question.at(-1)!.u, question[0]!.v].map(value => Number(value.toFixed(4)));
    };
    expect(bubbles).toHaveLength(count * options);
    expect([ends(1), ends(count)]).toEqual([first, last]);
  },
);

it('places grids and number blocks as stored configurations expect', () => {
  // Two columns of ten hold 20 of the 30 questions; the rest get no bubbles.
  expect(buildGridLayout(30, 2, 10, 4).at(-1)).toMatchObject({ questionNumber: 20, option: 'D', v: 1 });
  const expected = buildExternalGridLayout(20, {});
  // 0.05 + 0.0225 inset + 0.125 * 0.855 = 0.179375.
  expect(expected[0]!.u).toBeCloseTo(0.179375);
  expect(expected[0]!.v).toBeCloseTo(0.1262);
  expect(buildExternalGridLayout(4, { columns: 4, rowsPerCol: 1 })[0]!.v).toBeCloseTo(0.5);
  expect(buildNisBubbleLayout(NIS_BLOCK_LAYOUT).at(-1)).toMatchObject({
    digitIndex: 3,
    digitValue: 9,
    radiusU: 0.0085,
  });
});
