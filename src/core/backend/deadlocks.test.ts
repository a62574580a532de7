/*
 * Queues refusals behind a stubbed global fetch and checks which status fetchPastDeadlocks hands
 * back and after how many requests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchPastDeadlocks } from './deadlocks';

afterEach(() => vi.unstubAllGlobals());

const refusal = (code: string) => Response.json({ code }, { status: 500 });

test.each([
  ['a deadlock is sent again', ['40P01', '40P01'], 200, 3],
  ['one that never resolves is answered in the end', ['40P01', '40P01', '40P01', '40P01'], 500, 4],
  ['another failure may have stored something', ['XX000'], 500, 1],
])('%s', async (_name, codes, status, sent) => {
  const replies = codes.map(refusal);
  // Once the refusals run out, an empty list answers with 200: two deadlocks therefore make three
  // requests.
  const send = vi.fn(async () => replies.shift() ?? new Response('[]'));
  vi.stubGlobal('fetch', send);
  expect((await fetchPastDeadlocks('/rest/v1/nilai', { method: 'POST', body: '{}' })).status).toBe(status);
  expect(send).toHaveBeenCalledTimes(sent);
});
