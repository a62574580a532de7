/*
 * Runs `mergeContent` on an earlier, a local and a remote version, and compares both the joined
 * value and the dispute flag. Single letters stand for whole questions in most rows; the last rows
 * nest lists inside records.
 */
import { expect, test } from 'vitest';
import { mergeContent } from './merge';

const clue = (question: string) => ({ value: 100, question, answer: '' });
const board = (...questions: string[]) => [
  { category: 'Sains', questions: questions.map(clue) },
  { category: 'Seni', questions: [] },
];

// What it was, what stands here, what the other device has saved; the joined questions, and whether somebody must choose.
test.each<[string, unknown, unknown, unknown, unknown, boolean]>([
  ['two questions', ['a', 'b', 'c'], ['A', 'b', 'c'], ['a', 'b', 'C'], ['A', 'b', 'C'], false],
  ['neighbours', ['a', 'b'], ['A', 'b'], ['a', 'B'], ['A', 'B'], false],
  ['the same in the same way', ['a', 'b'], ['A', 'b'], ['A', 'b'], ['A', 'b'], false],
  ['one question', ['a', 'b', 'c'], ['A', 'b', 'c'], ['Ä', 'b', 'C'], ['A', 'b', 'C'], true],
  ['one here, one new there', ['a', 'b'], ['A', 'b'], ['a', 'b', 'c'], ['A', 'b', 'c'], false],
  ['the last here, one new there', ['a', 'b'], ['a', 'B'], ['a', 'b', 'c'], ['a', 'B', 'c'], false],
  ['a new one on both', ['a'], ['a', 'b'], ['a', 'c'], ['a', 'c', 'b'], false],
  [
    'a new one here before one changed there',
    ['a', 'b'],
    ['a', 'x', 'b'],
    ['a', 'B'],
    ['a', 'x', 'B'],
    false,
  ],
  ['the same new one on both', ['a'], ['a', 'b'], ['a', 'b'], ['a', 'b'], false],
  ['one gone here, another changed there', ['a', 'b', 'c'], ['b', 'c'], ['a', 'b', 'C'], ['b', 'C'], false],
  ['one gone here, changed there', ['a', 'b', 'c'], ['a', 'c'], ['a', 'B', 'c'], ['a', 'c'], true],
  ['two clues of a category', board('a', 'b'), board('A', 'b'), board('a', 'B'), board('A', 'B'), false],
  [
    'the question and an answer of a survey',
    { question: 'a', answers: [1, 2] },
    { question: 'A', answers: [1, 2] },
    { question: 'a', answers: [1, 3] },
    { question: 'A', answers: [1, 3] },
    false,
  ],
])('joins what two devices have changed: %s', (_, before, mine, theirs, value, isDisputed) => {
  // In 'one question', both sides change the first place: the local 'A' stays and the flag is set,
  // yet 'C' from the other device still comes in. In 'a new one on both', the two insertions at
  // place 1 do not overlap. The local 'b' goes in first and the remote 'c' is then put before it,
  // which gives a, c, b.
  expect(mergeContent(before, mine, theirs)).toEqual({ value, isDisputed });
});
