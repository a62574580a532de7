/*
 * Pins down how an answer key is read from the question bank, from pasted text and from stored
 * data. Each reader is told how many questions and options there are and drops what lies beyond;
 * with four options, E is the first letter to go.
 */
import { expect, test } from 'vitest';
import { buildKunciFromBankSoal, readPastedKey, usableKey } from './answerKey';

// Numbers count from zero: index 2 is C and digit 3 is D, while 4 is already beyond four options.
test.each([
  ['an index', { correctIndex: 2 }, 'C'],
  ['a letter', { jawaban: ' b ' }, 'B'],
  ['a digit', { answer: 3 }, 'D'],
  ['a digit beyond the options', { answer: '4' }, undefined],
  ['a letter beyond the options', { kunci: 'E' }, undefined],
  ['an index beyond the options, and a text', { correctIndex: 4, jawaban: 'A' }, 'A'],
  ['nothing', {}, undefined],
  ['null', null, undefined],
])('a question with %s', (_, item, letter) => {
  expect(buildKunciFromBankSoal([item, { jawaban: 'A' }], 1, 4)[1]).toBe(letter);
  expect(buildKunciFromBankSoal({ questions: [item] }, 5, 4)[1]).toBe(letter);
});

test('a pasted row of letters keeps only options, and only as many as there are questions', () => {
  expect(readPastedKey('1. a  2. B X c', 20, 4)).toEqual({ 1: 'A', 2: 'B', 3: 'C' });
  // E is skipped without leaving a gap, so C becomes the answer to question 3.
  expect(readPastedKey('ABEC', 20, 4)).toEqual({ 1: 'A', 2: 'B', 3: 'C' });
  expect(readPastedKey('ABCDABCD', 5, 4)).toEqual({ 1: 'A', 2: 'B', 3: 'C', 4: 'D', 5: 'A' });
});

test('keys beyond the questions or the options neither count nor are saved', () => {
  expect(usableKey({ 1: 'A', 2: 'E', 21: 'B' }, 20, 4)).toEqual({ 1: 'A' });
});
