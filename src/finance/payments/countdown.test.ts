/*
 * Checks that countdown drops fractions, pads to two digits, stops at zero for past moments and
 * lets hours exceed 24.
 */
import { expect, test } from 'vitest';
import { countdown } from './countdown';

test.each([
  [0, '00:00:00'],
  [-5, '00:00:00'],
  [59.9, '00:00:59'],
  [3 * 3600 + 62, '03:01:02'],
  [5 * 24 * 3600, '120:00:00'],
])('%s seconds ahead reads %s', (seconds, expected) => {
  const now = Date.parse('2027-01-04T07:00:00+07:00');
  expect(countdown(new Date(now + seconds * 1000).toISOString(), now)).toBe(expected);
});
