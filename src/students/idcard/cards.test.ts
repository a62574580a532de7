/*
 * Checks the colours by class and the sheet positions of cards.ts, comparing themes by equality
 * between class names rather than by colour values.
 */
import { expect, test } from 'vitest';
import { classTheme, placeOnA4 } from './cards';

test.each([
  [null, 'X'],
  ['x ipa 1', 'X'],
  ['10 A', 'X'],
  ['XI', '11 B'],
  ['XI IPS 2', '11 B'],
  ['XII', '12 C'],
  // Without a blank behind it the level isn't told apart.
  ['X-1', 'XII-3'],
  ['10', '4A'],
])('class %s has the colour of %s', (kelas, other) => {
  expect(classTheme(kelas)).toBe(classTheme(other));
});

test('the three years differ in colour', () => {
  expect(new Set(['X', 'XI', 'XII', 'X-1'].map(classTheme)).size).toBe(4);
});

test('the tenth face begins a new sheet', () => {
  // Face 8 is column 2, row 2: 15 + 126 = 141 and 15 + 181.2 = 196.2.
  expect([0, 1, 3, 8, 9].map(placeOnA4)).toEqual([
    { x: 15, y: 15 },
    { x: 78, y: 15 },
    { x: 15, y: 105.6 },
    { x: 141, y: 196.2 },
    { x: 15, y: 15 },
  ]);
});
