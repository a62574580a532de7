// @vitest-environment happy-dom
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { storedSession, supabase } from './client';
import { isNetworkError } from './filters';
import { callFunction } from './functions';
import { bucketOf } from './storage';

// The library for it comes behind the first page.
beforeAll(() => supabase.auth.getSession());
// Storage isn't cleared here: a session left by one test is still there in the next. Tests that
// need a certain one write it first.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const token = {
  access_token: 'a.b.c',
  refresh_token: 'r',
  expires_in: 1,
  expires_at: 1,
  token_type: 'bearer',
};

/**
 * A line that never answers: it settles only when the request's signal aborts. Without a signal it
 * would hang for good, so a test that ends proves that a time limit was set.
 */
const dead = (_: unknown, init?: RequestInit) =>
  new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal!.reason)));

/**
 * `expires_at` is in seconds, so 1 has long passed and forces a renewal. The key must match the
 * one the client derives from the host `localhost`.
 */
const store = (access_token: string, expires_at: number) =>
  localStorage.setItem(
    'sb-localhost-auth-token',
    JSON.stringify({ ...token, access_token, refresh_token: access_token, expires_at, user: { id: 'u' } }),
  );

test('a request that is given five seconds ends after them, also where its token has to be renewed first', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers();
  store('slow', 1);
  vi.stubGlobal('fetch', dead);
  // Fake timers don't drive `AbortSignal.timeout`, so a controller on a faked `setTimeout` gives
  // the same error.
  const patience = new AbortController();
  setTimeout(() => patience.abort(new DOMException('signal timed out', 'TimeoutError')), 5000);
  const answered = vi.fn();
  void supabase.from('siswa').select().abortSignal(patience.signal).then(answered);
  await vi.advanceTimersByTimeAsync(5100);
  // Read before the clock moves on: an answer that took longer than 5.1 seconds would be missing
  // here.
  const [reply] = answered.mock.calls[0] ?? [];
  // The renewal itself comes to its end.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(isNetworkError(reply?.error)).toBe(true);
});

// For the function, a status of 0 becomes "network", while a real status would be passed on as the
// error and fail the check.
test.each([
  ['a save', () => supabase.from('nilai').insert({ id_sekolah: 'A', skor: 70 })],
  ['a procedure', () => supabase.rpc('simpan_pengaturan', { p_id_sekolah: 'A', p_kolom: '', p_ubah: {} })],
  ['a photo', () => bucketOf('foto').upload('a.jpg', new Blob(['x'.repeat(100_000)]))],
  ['a sign-in', () => supabase.auth.signInWithPassword({ email: 'a@b.id', password: 'x' })],
  [
    'a function',
    () =>
      callFunction('notify-ortu', {}, { anonymous: true }).then(({ status }) => ({
        error: status || 'network',
      })),
  ],
])('%s on a line that answers nothing ends as one without a connection', async (_, request) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('fetch', dead);
  // A query is sent only when its `then` is called, which `Promise.resolve` does. Awaiting it here
  // instead would hang, as the faked clock stands still until the next line.
  const reply = Promise.resolve<{ error: unknown }>(request());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(isNetworkError((await reply).error)).toBe(true);
});

test('a server that has too much to do ends no session', async () => {
  localStorage.setItem('sb-localhost-auth-token', JSON.stringify({ ...token, user: { id: 'u' } }));
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('fetch', async () => Response.json({ message: 'Too many requests' }, { status: 429 }));
  vi.useFakeTimers();
  const renewal = supabase.auth.refreshSession();
  await vi.advanceTimersByTimeAsync(60_000);
  expect((await renewal).error).toBeTruthy();
  // The renewal failed, yet the stored session must remain, or a busy server would sign its users
  // out.
  expect(storedSession()?.user.id).toBe('u');
});

/** Answers to renewals, and to questions with a token; whoever asks without one is noted as a visitor. */
function serve(renewal: () => Response, taken: string) {
  // Holds the bearer of each request that isn't for sign-in, in order. A visitor's would be the
  // publishable key.
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    if (String(address).includes('/auth/')) return renewal();
    const bearer = new Headers(init.headers).get('authorization')!.slice('Bearer '.length);
    asked.push(bearer);
    return Response.json([], { status: bearer === taken ? 200 : 401 });
  });
  return asked;
}

test('a user whose token cannot be renewed has no line, and never asks as a visitor', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers();
  store('ended', 1);
  const asked = serve(() => Response.json({}, { status: 429 }), 'new');
  const reply = Promise.resolve(supabase.from('siswa').select());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(isNetworkError((await reply).error)).toBe(true);
  // Empty means that nothing was sent at all, neither with the ended token nor with the
  // publishable key.
  expect(asked).toEqual([]);
});

test('the server says when a token has ended, the device how long the next one lasts', async () => {
  // By this device's clock the old token holds for another hour; only the server's 401 shows that
  // it has ended.
  store('old', Date.now() / 1000 + 3600);
  // Taken literally, the new token would end the moment it came. Its `expires_in` of 3600 seconds
  // has to count instead.
  const hourBehind = Math.floor(Date.now() / 1000);
  const next = {
    ...token,
    access_token: 'new',
    refresh_token: 's',
    expires_in: 3600,
    expires_at: hourBehind,
  };
  const asked = serve(() => Response.json({ ...next, user: { id: 'u' } }), 'new');
  for (const _ of [1, 2]) expect((await supabase.from('siswa').select()).error).toBeNull();
  // The first query is refused with "old" and repeated with "new"; the second goes out with "new"
  // at once, without another renewal.
  expect(asked).toEqual(['old', 'new', 'new']);
});
