/*
 * Checks how typed text is held within 0 to 100, read as a whole number and compared with what is
 * stored.
 */
import { expect, test } from 'vitest';
import { changedScores, keepInRange, wholeScore } from './scores';

test.each([
  ['150', '100', 100],
  ['-5', '0', 0],
  ['85.5', '85.5', 85],
  ['85,5', '85,5', 85],
  ['100,5', '100,5', 100],
  ['0', '0', 0],
  ['', '', null],
])('%j stays as %j and is saved as %j', (typed, shown, saved) => {
  expect(keepInRange(typed)).toBe(shown);
  expect(wholeScore(shown)).toBe(saved);
});

test('only what differs from the stored scores is a change', () => {
  const stored = new Map([
    ['1', 80],
    ['2', 70],
    ['3', 0],
  ]);
  // Student 1 is unchanged, "" and "," hold no number, and the 0 of student 4 counts because
  // nothing is stored.
  const typed = { '1': '80', '2': '', '3': '5', '4': '0', '5': ',' };
  expect([...changedScores(typed, stored)]).toEqual([
    ['3', 5],
    ['4', 0],
  ]);
});
