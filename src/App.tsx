import { useEffect, useState } from 'react';
import { BrowserRouter } from 'react-router';
import { ModuleLoader } from './core/app/ModuleLoader';
import { ScrollToTop } from './core/app/ScrollToTop';
import { UserQueryCache } from './core/app/UserQueryCache';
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
import { ReleaseNotesOpener } from './home/changelog/ReleaseNotesOpener';
import { AppRoutes, screensOf } from './routes';

/** `firstScreen` settles when the first page's code has arrived, so that one loader is enough. */
export function App({ firstScreen }: { firstScreen: Promise<unknown> }) {
  const [isReady, setReady] = useState(false);
  const [authUserId, setAuthUserId] = useState<string | null>(null);

  usePushNotifications();
  useEffect(startOfflineSync, []);
  useEffect(
    () =>
      startSessionUpkeep(userId => {
        setAuthUserId(userId);
        void firstScreen.then(() => setReady(true));
      }),
    [firstScreen],
  );

  useEffect(() => {
    if (!isReady || !isNative()) return;
    const timer = setTimeout(
      () => hideSplash().catch(error => console.error('Splash hide error:', error)),
      150,
    );
    return () => clearTimeout(timer);
  }, [isReady]);

  if (!isReady) return <ModuleLoader />;
  return (
    <UserQueryCache userId={authUserId}>
      <BrandingProvider>
        <BrowserRouter>
          <ScrollToTop />
          <NativeBridge />
          <AppRoutes />
          <ReleaseNotesOpener />
          <OfflineStatusBanner />
          <ServiceWorkerGate screensOf={screensOf} />
          <IosInstallHint />
          <IosNotifPrompt />
          <InstallPrompt />
        </BrowserRouter>
      </BrandingProvider>
    </UserQueryCache>
  );
}
