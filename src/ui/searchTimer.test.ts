/*
 * Checks with fake timers that searchTimer waits for a pause and that only its newest search
 * reports the end of the work.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { searchTimer } from './searchTimer';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('searches once for a burst of typing, and at once when asked', () => {
  const search = vi.fn();
  const timer = searchTimer(250, search, () => {});
  timer.later('s');
  vi.advanceTimersByTime(200);
  timer.later('si');
  // The second call restarted the wait at 200 ms, so "si" is due at 450; this stops at 449.
  vi.advanceTimersByTime(249);
  expect(search).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  timer.later('sit');
  timer.now('siti');
  vi.advanceTimersByTime(1000);
  // "sit" is missing because now() cleared its timer.
  expect(search.mock.calls.map(call => call[0])).toEqual(['si', 'siti']);
});

test('a slow older answer neither counts nor ends the waiting for the newest', async () => {
  const answers = new Map<string, () => void>();
  const shown: string[] = [];
  const busy: boolean[] = [];
  const timer = searchTimer(
    0,
    async (text, signal) => {
      // Ignores the abort on purpose, so that the older answer does arrive late.
      await new Promise<void>(resolve => answers.set(text, resolve));
      if (!signal.aborted) shown.push(text);
    },
    state => busy.push(state),
  );
  timer.now('ayu');
  timer.now('budi');
  answers.get('ayu')!();
  await vi.runAllTimersAsync();
  // The aborted "ayu" run must not report false while "budi" still waits.
  expect(busy.at(-1)).toBe(true);
  answers.get('budi')!();
  await vi.runAllTimersAsync();
  expect(shown).toEqual(['budi']);
  expect(busy.at(-1)).toBe(false);
});
