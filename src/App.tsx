import { PersistQueryClientProvider } from '@tanstack/react-query-persist-client';
import { useEffect, useMemo, useState } from 'react';
import { BrowserRouter } from 'react-router';
import { ModuleLoader } from './core/app/ModuleLoader';
import { ScrollToTop } from './core/app/ScrollToTop';
import { createUserQueryPersister, isPersistedQuery, queryClient } from './core/backend/queryClient';
import { BrandingProvider } from './core/branding/BrandingProvider';
import { startSessionUpkeep } from './core/session/upkeep';
import { ReleaseNotesOpener } from './home/changelog/ReleaseNotesOpener';
import { AppRoutes } from './routes';

export function App() {
  const [isReady, setReady] = useState(false);
  const [authUserId, setAuthUserId] = useState<string | null>(null);

  useEffect(
    () =>
      startSessionUpkeep(userId => {
        setAuthUserId(userId);
        setReady(true);
      }),
    [],
  );

  const persistOptions = useMemo(
    () => ({
      persister: createUserQueryPersister(authUserId),
      dehydrateOptions: { shouldDehydrateQuery: isPersistedQuery },
    }),
    [authUserId],
  );

  if (!isReady) return <ModuleLoader />;
  return (
    <PersistQueryClientProvider client={queryClient} persistOptions={persistOptions}>
      <BrandingProvider>
        <BrowserRouter>
          <ScrollToTop />
          <AppRoutes />
          <ReleaseNotesOpener />
        </BrowserRouter>
      </BrandingProvider>
    </PersistQueryClientProvider>
  );
}
