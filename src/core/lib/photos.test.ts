/*
 * Checks that the tighter bound sets the scale and that nothing is enlarged: 4000 × 3000 within
 * 1200 × 1200 is scaled by 0.3 to 1200 × 900.
 */
import { expect, test } from 'vitest';
import { sizeWithin } from './photos';

test.each([
  ['a wide photo', [4000, 3000], { width: 1200, height: 1200 }, [1200, 900]],
  ['a tall photo', [3000, 4000], { width: 1200, height: 1200 }, [900, 1200]],
  ['a tall photo bounded in width', [3000, 4000], { width: 1200 }, [1200, 1600]],
  ['a small photo', [800, 600], { width: 1200 }, [800, 600]],
])('%s', (_, [width, height], bounds, expected) => {
  expect(Object.values(sizeWithin({ width: width!, height: height! }, bounds))).toEqual(expected);
});
