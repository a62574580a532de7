/*
 * Checks the cooldown against a clock set by hand, so that its limits are met to the millisecond.
 */
import { expect, it } from 'vitest';
import { createCooldown } from './cooldown';

it('reports a held code once per cooldown, and different codes at once', () => {
  let now = 0;
  const cooldown = createCooldown(() => now);
  expect(cooldown.admits(' A1 ', 2500)).toBe(true);
  expect(cooldown.admits('B2', 2500)).toBe(true);
  now = 2499;
  expect(cooldown.admits('A1', 2500)).toBe(false);
  now = 2500;
  expect(cooldown.admits('A1', 2500)).toBe(true);
  cooldown.reset('A1 ');
  expect(cooldown.admits('A1', 2500)).toBe(true);
});

it('with renewal reports a code again only after it was taken away', () => {
  let now = 0;
  const cooldown = createCooldown(() => now);
  // Refused sightings renew it, too: 6999 is 2999 ms after 4000 and is dropped, 9999 is 3000 ms
  // after 6999 and counts.
  const heard = [0, 2000, 4000, 6999, 9999].filter(time => {
    now = time;
    return cooldown.admits('A1', 3000, true);
  });
  expect(heard).toEqual([0, 9999]);
});
