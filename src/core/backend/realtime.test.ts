import { expect, test, vi } from 'vitest';
import { joinBursts } from './realtime';

vi.mock('./client', () => ({ supabase: {} }));

test('a burst is answered once, and a stream that never rests is answered while it runs', () => {
  vi.useFakeTimers();
  const run = vi.fn();
  const changed = joinBursts(run, 800);
  for (let at = 0; at < 4000; at += 100) {
    changed();
    vi.advanceTimersByTime(100);
  }
  expect(run).toHaveBeenCalledTimes(5);
  vi.advanceTimersByTime(5000);
  expect(run).toHaveBeenCalledTimes(5);
  vi.useRealTimers();
});
