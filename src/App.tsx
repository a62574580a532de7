/*
 * Assembles the page for whoever is signed in: the query cache outermost, then the branding, then
 * the router with the routes and the parts that go along with them. `Companions` is imported
 * separately and drawn only when `usePopupPart` allows it. In the native shell, the splash screen
 * is hidden shortly after the first mount.
 */
import { useEffect } from 'react';
import { BrowserRouter } from 'react-router';
import { ScrollToTop } from './core/app/ScrollToTop';
import { UserQueryCache } from './core/app/UserQueryCache';
import { BrandingProvider } from './core/branding/BrandingProvider';
import { InstallPrompt } from './core/install/InstallPrompt';
import { ServiceWorkerGate } from './core/install/ServiceWorkerGate';
import { OfflineStatusBanner } from './core/offline/OfflineStatusBanner';
import { NativeBridge } from './core/shell/NativeBridge';
import { hideSplash, isNative } from './core/shell/nativeShell';
import { AppRoutes, screensOf } from './routes';
import { latePart, usePopupPart } from './ui/latePart';

const Companions = latePart(() => import('./Companions'), 'Companions');
const LateCompanions = () => usePopupPart(Companions, false) && <Companions />;

/** `userId` is the backend's name for whoever is signed in. */
export function App({ userId }: { userId: string | null }) {
  // Runs once per mount and does nothing in a browser. The cleanup cancels the timer if the app
  // unmounts within 150 ms.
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
          <OfflineStatusBanner />
          <ServiceWorkerGate screensOf={screensOf} />
          <LateCompanions />
          <InstallPrompt />
        </BrowserRouter>
      </BrandingProvider>
    </UserQueryCache>
  );
}
