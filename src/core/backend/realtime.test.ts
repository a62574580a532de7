/*
 * Checks that bursts of calls are joined and that a closed listener stays silent, on fake timers.
 * The live client is replaced by a channel that hands its callback to `live.hear`, through which
 * the test sends row changes.
 */
import { expect, test, vi } from 'vitest';
import { joinBursts, listenToChanges, type RowChange } from './realtime';

/**
 * Mock factories are moved above ordinary constants, so what they share has to be hoisted too.
 */
const live = vi.hoisted(() => ({ hear: (_: object) => {} }));
vi.mock('./client', () => ({ supabase: {} }));
vi.mock('./liveClient', () => {
  const channel = {
    on: (_event: string, _filter: object, hear: typeof live.hear) => Object.assign(live, { hear }),
    subscribe: () => channel,
  };
  return { live: { setAuth: async () => {}, channel: () => channel, removeChannel: () => {} } };
});

test('a burst is answered once, and a stream that never rests is answered while it runs', () => {
  vi.useFakeTimers();
  const run = vi.fn();
  const changed = joinBursts(run, 800);
  // The call at 0 runs at 800, the call at 800 runs at 1600, and so on until 4000: five runs, with
  // none left waiting.
  for (let at = 0; at < 4000; at += 100) {
    changed();
    vi.advanceTimersByTime(100);
  }
  expect(run).toHaveBeenCalledTimes(5);
  vi.advanceTimersByTime(5000);
  expect(run).toHaveBeenCalledTimes(5);
  vi.useRealTimers();
});

test('screens hear of a thousand deleted rows once, and of none after they closed', async () => {
  const heard = vi.fn<(changes: readonly RowChange[]) => void>();
  const stop = listenToChanges('izin_', 'A', [{ table: 'izin_siswa' }], heard);
  // Until the client is imported and the channel joined, `live.hear` is still the empty function.
  await vi.dynamicImportSettled();
  vi.useFakeTimers();
  for (let n = 0; n < 1000; n++) live.hear({ eventType: 'DELETE', old: { id: n } });
  vi.advanceTimersByTime(5000);
  expect(heard.mock.calls.map(([changes]) => changes.length)).toEqual([1000]);
  live.hear({ eventType: 'DELETE', old: { id: 1000 } });
  stop();
  vi.advanceTimersByTime(5000);
  expect(heard).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});
