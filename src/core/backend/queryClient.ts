import { createAsyncStoragePersister } from '@tanstack/query-async-storage-persister';
import { onlineManager, type Query, QueryClient, QueryObserver } from '@tanstack/react-query';
import { del, get, set } from 'idb-keyval';
import { isNetworkError } from './filters';
import { hasTimedOut } from './inTime';

const MINUTE = 60_000;

/** How long the device keeps answers. Over a long weekend or a short holiday: Monday's first lesson may have no signal. */
export const KEPT_MS = 7 * 24 * 60 * MINUTE;

/** For the options of what people need in rooms without signal: it stays as long as the device's copy. */
export const NEEDED_OFFLINE = { gcTime: KEPT_MS, meta: { isNeededOffline: true } };

// A page opened without a connection hears of no loss, and would not read again once the connection is back.
onlineManager.setOnline(globalThis.navigator?.onLine ?? true);

const LOST_LINE_MS = 20_000;

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      refetchOnWindowFocus: false,
      // On a dead line the second try would keep the screen silent for as long again, and reads within reads for four times.
      retry: (failures, error) => failures < 1 && !hasTimedOut(error),
      staleTime: 5 * MINUTE,
      gcTime: 120 * MINUTE,
      // What the line has failed is read again by itself. Not every device notices that the line is back.
      refetchOnReconnect: true,
      refetchInterval: ({ state }) => state.status === 'error' && isNetworkError(state.error) && LOST_LINE_MS,
    },
  },
});

/** For the options of whole-school lists: the device would write thousands of rows anew at every change of any answer. */
export const TOO_LARGE_TO_KEEP = { meta: { isTooLargeToKeep: true } };

/**
 * For the options of what isn't read again before something is printed or decided: counts and notices around the work, and
 * letterheads, whose logos weigh more than all the rest.
 */
export const AROUND_THE_WORK = { meta: { isAroundTheWork: true } };

/** Set while the device's copy holds answers as current that are known to be outdated. */
const UNSAVED = 'TaviNelo_cacheUnsaved';

queryClient.getQueryCache().subscribe(event => {
  if (event.type !== 'updated' || event.action.type !== 'invalidate') return;
  try {
    globalThis.localStorage?.setItem(UNSAVED, String(Date.now()));
  } catch {
    // A full store must not stop the answers from being read again.
  }
});

/**
 * Copies are saved every few seconds: whoever stores something and reloads at once would be shown the answers from
 * before, and as fresh ones. After that everything restored is read again.
 */
export function distrustOldCopies(): void {
  if (localStorage.getItem(UNSAVED)) void queryClient.invalidateQueries({ refetchType: 'none' });
}

const snapshotKey = (userId: string | null | undefined) => `query-cache-user-${userId ?? 'anonymous'}`;

/** Copies that were removed: a save that was already on its way would bring their answers back. */
const removed = new Set<string>();

/** Saves and restores one backend user's cached answers, so that a shared device never shows another's. */
export function createUserQueryPersister(userId: string | null | undefined) {
  removed.delete(snapshotKey(userId));
  return createAsyncStoragePersister({
    key: snapshotKey(userId),
    throttleTime: 5000,
    serialize: client => {
      // A later read that failed takes nothing from an answer: restored, it is one to be read again, and no failure.
      for (const { state } of client.clientState.queries)
        Object.assign(state, { status: 'success', error: null });
      return JSON.stringify(client);
    },
    storage: {
      getItem: async key => (await get<string>(key)) ?? null,
      setItem: async (key, value) => {
        if (removed.has(key)) return;
        const change = localStorage.getItem(UNSAVED);
        await set(key, value);
        if (localStorage.getItem(UNSAVED) === change) localStorage.removeItem(UNSAVED);
      },
      removeItem: key => del(key),
    },
  });
}

export function removeUserQueryCache(userId: string | null | undefined): Promise<void> {
  removed.add(snapshotKey(userId));
  return del(snapshotKey(userId));
}

/** Earlier versions kept one snapshot for all users of a device together. */
export function removeLegacyQueryCache(): Promise<void> {
  return del('REACT_QUERY_OFFLINE_CACHE');
}

/**
 * Salaries (`penggajian`) and counselling are nobody's to find on a device; a school's whole ranking (`snbp`) or its
 * weak marks (`radar`) are too large to store.
 */
const NEVER_PERSISTED = /export|audit|preview|penggajian|bk_kasus|bk_sesi|snbp|radar/;

export function isPersistedQuery({ queryKey, state, meta, gcTime }: Query): boolean {
  // What is forgotten with its screen fills a form: begun from an older copy, it would take back what others have saved.
  if (meta?.isTooLargeToKeep || gcTime === 0) return false;
  const name = String(queryKey[0]);
  const isRecent = state.dataUpdatedAt > Date.now() - KEPT_MS;
  return state.data !== undefined && isRecent && !NEVER_PERSISTED.test(name) && name !== 'nelo-scoped-data';
}

/** A restored answer has lost its options, and would go two hours later: one look at it with them gives them back. */
export function keepWhatIsNeededOffline(): void {
  for (const { queryKey } of queryClient.getQueryCache().findAll({
    predicate: ({ meta }) => meta?.isNeededOffline === true,
  })) {
    const look = new QueryObserver(queryClient, { ...NEEDED_OFFLINE, queryKey, enabled: false });
    look.subscribe(() => undefined)();
  }
}
