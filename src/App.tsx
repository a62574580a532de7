import { PersistQueryClientProvider } from '@tanstack/react-query-persist-client';
import { useEffect, useMemo, useState } from 'react';
import { BrowserRouter } from 'react-router';
import { ModuleLoader } from './core/app/ModuleLoader';
import { ScrollToTop } from './core/app/ScrollToTop';
import { createUserQueryPersister, isPersistedQuery, queryClient } from './core/backend/queryClient';
import { BrandingProvider } from './core/branding/BrandingProvider';
import { InstallPrompt } from './core/install/InstallPrompt';
import { IosInstallHint } from './core/install/IosInstallHint';
import { ServiceWorkerGate } from './core/install/ServiceWorkerGate';
import { IosNotifPrompt } from './core/notifications/IosNotifPrompt';
import { usePushNotifications } from './core/notifications/usePushNotifications';
import { OfflineStatusBanner } from './core/offline/OfflineStatusBanner';
import { startOfflineSync } from './core/offline/queue';
import { startSessionUpkeep } from './core/session/upkeep';
import { NativeBridge } from './core/shell/NativeBridge';
import { hideSplash, isNative } from './core/shell/nativeShell';
import { useNativeUpdateCheck } from './core/shell/nativeUpdate';
import { ReleaseNotesOpener } from './home/changelog/ReleaseNotesOpener';
import { AppRoutes } from './routes';

export function App() {
  const [isReady, setReady] = useState(false);
  const [authUserId, setAuthUserId] = useState<string | null>(null);

  useNativeUpdateCheck();
  usePushNotifications();
  useEffect(startOfflineSync, []);
  useEffect(
    () =>
      startSessionUpkeep(userId => {
        setAuthUserId(userId);
        setReady(true);
      }),
    [],
  );

  useEffect(() => {
    if (!isReady || !isNative()) return;
    const timer = setTimeout(
      () => hideSplash().catch(error => console.error('Splash hide error:', error)),
      150,
    );
    return () => clearTimeout(timer);
  }, [isReady]);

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
          <NativeBridge />
          <AppRoutes />
          <ReleaseNotesOpener />
          <OfflineStatusBanner />
          <ServiceWorkerGate />
          <IosInstallHint />
          <IosNotifPrompt />
          <InstallPrompt />
        </BrowserRouter>
      </BrandingProvider>
    </PersistQueryClientProvider>
  );
}
