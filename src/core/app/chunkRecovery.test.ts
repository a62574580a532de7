// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { isMissingCode, reloadForNewCode } from './chunkRecovery';

it('reloads once for missing code, and leaves a second failure soon after to the screen', () => {
  const reload = vi.fn();
  vi.useFakeTimers({ now: Date.parse('2027-01-13T07:00:00Z') });
  expect(reloadForNewCode(reload)).toBe(true);
  vi.advanceTimersByTime(10_000);
  expect(reloadForNewCode(reload)).toBe(false);
  vi.advanceTimersByTime(6_000);
  expect(reloadForNewCode(reload)).toBe(true);
  expect(reload).toHaveBeenCalledTimes(2);
});

it.each([
  ['Failed to fetch dynamically imported module: http://x/assets/Presensi-1.js', true],
  ['Unable to preload CSS for /assets/Login-1.css', true],
  ['Failed to fetch', false],
])('tells missing code from other failures: %s', (message, isMissing) => {
  expect(isMissingCode(new TypeError(message))).toBe(isMissing);
});
