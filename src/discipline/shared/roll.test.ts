// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { schoolRoll, studentByCard } from './roll';

// The factory is hoisted above the imports, yet it reads line only when match runs, so each test
// can still change the answer. A null answer stands for the failed fetch.
vi.mock('@/core/backend/client', () => {
  const lost = { data: null, error: { message: 'TypeError: Failed to fetch' }, status: 0 };
  return { supabase: { from: () => ({ select: () => ({ match: async () => line.answer ?? lost }) }) } };
});
const line = vi.hoisted(() => ({ answer: null as Promise<never> | null }));

// queryClient is shared by the tests, so a roll left in it would make the last test find a
// student.
beforeEach(() => {
  queryClient.clear();
  line.answer = null;
});

test('without a connection a card is that of a student whom the device knows', async () => {
  const siti = { nis: '2627001', nama: 'Siti Nurhaliza', kelas: 'X-1' };
  queryClient.setQueryData(schoolRoll('A').queryKey, [siti]);
  expect(await studentByCard('A', '2627001 - Siti Nurhaliza (X-1)')).toEqual(siti);
  expect(await studentByCard('A', '999')).toBeNull();
  // The bars are there, and nothing answers.
  line.answer = new Promise(() => undefined);
  // The request never settles, so the timer in find wins after its 1000 ms and the roll answers.
  expect(await studentByCard('A', siti.nis)).toEqual(siti);
});

// Without a cached roll, find has nothing to fall back on and lets the error of the request
// through.
test('a device that knows nobody doesn’t say that the student is unknown', async () => {
  await expect(studentByCard('A', '2627001')).rejects.toThrow();
});
