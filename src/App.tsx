import { useEffect } from 'react';
import { BrowserRouter } from 'react-router';
import { ScrollToTop } from './core/app/ScrollToTop';
import { UserQueryCache } from './core/app/UserQueryCache';
import { BrandingProvider } from './core/branding/BrandingProvider';
import { InstallPrompt } from './core/install/InstallPrompt';
import { IosInstallHint } from './core/install/IosInstallHint';
import { ServiceWorkerGate } from './core/install/ServiceWorkerGate';
import { IosNotifPrompt } from './core/notifications/IosNotifPrompt';
import { usePushNotifications } from './core/notifications/usePushNotifications';
import { OfflineStatusBanner } from './core/offline/OfflineStatusBanner';
import { NativeBridge } from './core/shell/NativeBridge';
import { hideSplash, isNative } from './core/shell/nativeShell';
import { ReleaseNotesOpener } from './home/changelog/ReleaseNotesOpener';
import { AppRoutes, screensOf } from './routes';

/** `userId` is the backend's name for whoever is signed in. */
export function App({ userId }: { userId: string | null }) {
  usePushNotifications();
  useEffect(() => {
    if (!isNative()) return;
    const timer = setTimeout(
      () => hideSplash().catch(error => console.error('Splash hide error:', error)),
      150,
    );
    return () => clearTimeout(timer);
  }, []);

  return (
    <UserQueryCache userId={userId}>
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
