import { IsRestoringProvider, QueryClientProvider } from '@tanstack/react-query';
import { persistQueryClientRestore, persistQueryClientSubscribe } from '@tanstack/react-query-persist-client';
import { type ReactNode, useEffect, useState } from 'react';
import {
  createUserQueryPersister,
  distrustOldCopies,
  isPersistedQuery,
  KEPT_MS,
  keepWhatIsNeededOffline,
  queryClient,
} from '../backend/queryClient';
import { look, readAnew } from '../backend/readAnew';
import { school } from './dialogStore';

Object.assign(school, { look, readAnew });

/**
 * The query cache for all screens, saved and restored for one backend user at a time. The library's own provider
 * stays with the user it began with: what somebody reads after signing in would be kept as nobody's.
 */
export function UserQueryCache({ userId, children }: { userId: string | null; children: ReactNode }) {
  const [restoredFor, setRestoredFor] = useState<string | null>();
  useEffect(() => {
    let isGone = false;
    let stopSaving: (() => void) | undefined;
    const options = {
      queryClient,
      persister: createUserQueryPersister(userId),
      maxAge: KEPT_MS,
      dehydrateOptions: { shouldDehydrateQuery: isPersistedQuery },
    };
    persistQueryClientRestore(options)
      .catch(() => undefined)
      .then(() => {
        if (isGone) return;
        keepWhatIsNeededOffline();
        distrustOldCopies();
        stopSaving = persistQueryClientSubscribe(options);
        setRestoredFor(userId);
      });
    return () => {
      isGone = true;
      stopSaving?.();
    };
  }, [userId]);
  return (
    <QueryClientProvider client={queryClient}>
      <IsRestoringProvider value={restoredFor !== userId}>{children}</IsRestoringProvider>
    </QueryClientProvider>
  );
}
