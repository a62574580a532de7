/*
 * Feeds keys with made-up times to the burst, to check what counts as a scanned code.
 */
import { expect, test } from 'vitest';
import { createKeyBurst } from './keyBurst';

const typed = (keys: string[], gap: number, burst = createKeyBurst(), start = 0) =>
  keys.map((key, index) => burst.press(key, start + index * gap)).at(-1);

test('a hand scanner is told from a person by its speed', () => {
  const code = ['Shift', 'A', '2', '6', '2', '7', ' ', '1', 'Enter'];
  expect(typed(code, 8)).toBe('A2627 1');
  // Each gap of 120 ms exceeds 60 and empties the text, so Enter finds nothing.
  expect(typed(code, 120)).toBeNull();
  expect(typed(['1', '2', 'Enter'], 8)).toBeNull();
  const boxes = createKeyBurst();
  typed([' ', 'ArrowRight', ' '], 8, boxes);
  expect(boxes.length()).toBe(0);
});

test('keys pressed before a scan do not join its code', () => {
  const burst = createKeyBurst();
  burst.press('x', 0);
  expect(typed([...'262700', 'Enter'], 8, burst, 500)).toBe('262700');
  // Enter comes 52 ms after the last one, within the gap: only the emptying at that Enter makes
  // this null.
  expect(typed(['Enter'], 8, burst, 600)).toBeNull();
});
