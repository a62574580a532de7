import { createAsyncStoragePersister } from '@tanstack/query-async-storage-persister';
import { onlineManager, type Query, QueryClient } from '@tanstack/react-query';
import { del, get, set } from 'idb-keyval';

const MINUTE = 60_000;

// A page opened without a connection hears of no loss, and would not read again once the connection is back.
onlineManager.setOnline(globalThis.navigator?.onLine ?? true);

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: { refetchOnWindowFocus: false, retry: 1, staleTime: 5 * MINUTE, gcTime: 120 * MINUTE },
  },
});

const snapshotKey = (userId: string | null | undefined) => `query-cache-user-${userId ?? 'anonymous'}`;

/** Saves and restores one backend user's cached answers, so that a shared device never shows another's. */
export function createUserQueryPersister(userId: string | null | undefined) {
  return createAsyncStoragePersister({
    key: snapshotKey(userId),
    throttleTime: 5000,
    storage: {
      getItem: async key => (await get<string>(key)) ?? null,
      setItem: (key, value) => set(key, value),
      removeItem: key => del(key),
    },
  });
}

export function removeUserQueryCache(userId: string | null | undefined): Promise<void> {
  return del(snapshotKey(userId));
}

/** Earlier versions kept one snapshot for all users of a device together. */
export function removeLegacyQueryCache(): Promise<void> {
  return del('REACT_QUERY_OFFLINE_CACHE');
}

const NEVER_PERSISTED = /export|audit|preview/;

export function isPersistedQuery(query: Query): boolean {
  const name = String(query.queryKey[0]);
  return query.state.status === 'success' && !NEVER_PERSISTED.test(name) && name !== 'nelo-scoped-data';
}
