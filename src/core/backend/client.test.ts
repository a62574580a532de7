// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { supabase } from './client';
import { isNetworkError } from './filters';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a save on a line that answers nothing ends as one without a connection', async () => {
  vi.useFakeTimers();
  const dead = (_: unknown, init?: RequestInit) =>
    new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal!.reason)));
  vi.stubGlobal('fetch', dead);
  const save = Promise.resolve(supabase.from('nilai').insert({ id_sekolah: 'A', skor: 70 }));
  await vi.advanceTimersByTimeAsync(20_000);
  expect(isNetworkError((await save).error)).toBe(true);
});
