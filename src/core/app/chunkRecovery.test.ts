// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { armChunkRecovery } from './chunkRecovery';

it('reloads once for missing code, and leaves a second failure soon after to the screen', () => {
  const reload = vi.fn();
  armChunkRecovery(reload);
  vi.useFakeTimers({ now: Date.parse('2027-01-13T07:00:00Z') });
  const isHandled = () => !window.dispatchEvent(new Event('vite:preloadError', { cancelable: true }));
  expect(isHandled()).toBe(true);
  vi.advanceTimersByTime(10_000);
  expect(isHandled()).toBe(false);
  vi.advanceTimersByTime(6_000);
  expect(isHandled()).toBe(true);
  expect(reload).toHaveBeenCalledTimes(2);
});
