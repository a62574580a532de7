// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

// Writes succeed and keep nothing, which is enough here: what counts is that the persister's
// `setItem` gets past `set` and clears its mark in localStorage.
vi.mock('idb-keyval', () => ({
  get: async () => null,
  set: async () => undefined,
  del: async () => undefined,
}));
const { fetchInTime } = await import('./inTime');
const { createUserQueryPersister, distrustOldCopies, isPersistedQuery, queryClient } = await import(
  './queryClient'
);

test('answers that were saved before a change are read again after a reload, later ones are not', async () => {
  const isOutdated = (name: string) => queryClient.getQueryState([name])?.isInvalidated;
  queryClient.setQueryData(['changed'], 1);
  // Only an invalidation sets the mark that `distrustOldCopies` looks for; `setQueryData` alone
  // leaves none.
  await queryClient.invalidateQueries({ queryKey: ['changed'] });
  // What a reload brings back from the device stands there as fresh.
  queryClient.setQueryData(['restored'], 1);
  distrustOldCopies();
  expect(isOutdated('restored')).toBe(true);

  await createUserQueryPersister('a').persistClient({
    timestamp: Date.now(),
    buster: '',
    clientState: { mutations: [], queries: [] },
  });
  // Invalidating `restored` has set the mark again. The save runs on behind the throttle, and
  // removes the mark because nothing was invalidated meanwhile.
  await vi.waitFor(() => expect(localStorage.length).toBe(0));
  queryClient.setQueryData(['saved'], 1);
  distrustOldCopies();
  expect(isOutdated('saved')).toBe(false);
});

test.each([
  ['daftar_siswa', true],
  ['penggajian', false],
  ['bk_kasus', false],
])('of the answers on a shared device %s stays: %s', (name, stays) => {
  queryClient.setQueryData([name], 1);
  expect(isPersistedQuery(queryClient.getQueryCache().find({ queryKey: [name] })!)).toBe(stays);
});

test('what fills a form is read anew at each opening', () => {
  const form = queryClient.getQueryCache().build<unknown, Error, unknown, readonly unknown[]>(queryClient, {
    queryKey: ['pengaturan-absensi'],
    gcTime: 0,
  });
  // The data is recent and the name isn't excluded, so only the `gcTime` of 0 can decide.
  form.setData(1);
  expect(isPersistedQuery(form)).toBe(false);
});

// Each end leaves no room for a second try: the caller gives up at 6000 ms, and a retry, by
// default a second later, would still be pending at 6100.
test.each([
  ['as long as anybody would', 21_000, undefined],
  ['as long as its caller would', 6100, 6000],
])(
  'a line that gives no answer is waited for once, %s, also by reads within reads',
  async (_, end, patience) => {
    vi.useFakeTimers();
    // This request settles only through its signal, with the signal's own reason as the error.
    vi.stubGlobal(
      'fetch',
      (_: string, { signal }: { signal: AbortSignal }) =>
        new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
    );
    queryClient.clear();
    const own = new AbortController();
    if (patience) setTimeout(() => own.abort(new DOMException('signal timed out', 'TimeoutError')), patience);
    const read = queryClient.fetchQuery({
      queryKey: ['outer'],
      queryFn: () =>
        queryClient.fetchQuery({
          queryKey: ['inner'],
          queryFn: () => fetchInTime('/rest/v1/siswa', { signal: own.signal }),
        }),
    });
    // The expectation is attached before the clock moves, or the rejection would come while nobody
    // handles it.
    const failure = expect(read).rejects.toThrow(patience ? 'timed out' : 'Failed to fetch');
    await vi.advanceTimersByTimeAsync(end);
    expect(queryClient.getQueryState(['outer'])?.status).toBe('error');
    await failure;
    vi.useRealTimers();
    vi.unstubAllGlobals();
  },
);
