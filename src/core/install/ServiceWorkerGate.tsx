import { registerSW } from 'virtual:pwa-register';
import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/ui/Button';
import { openNewestVersion } from '../app/chunkRecovery';
import type { SessionUser } from '../session/sessionRecord';
import { useSession } from '../session/useSession';
import { isNative } from '../shell/nativeShell';
import { OfflineModules } from './OfflineModules';
import { PromptCard } from './PromptCard';

const CHECK_EVERY_MS = 300_000;
const CHECK_PAUSE_MS = 30_000;

/** Looks for a new version now and then, whenever the user comes back, and at once when the connection does. */
function watchForUpdates(registration: ServiceWorkerRegistration): () => void {
  let lastCheck = 0;
  const check = (isForced: boolean) => {
    if (!navigator.onLine || (!isForced && Date.now() - lastCheck < CHECK_PAUSE_MS)) return;
    lastCheck = Date.now();
    registration.update().catch(() => undefined);
  };
  const soon = () => document.visibilityState === 'visible' && check(false);
  const now = () => check(true);
  now();
  const timer = setInterval(() => check(false), CHECK_EVERY_MS);
  document.addEventListener('visibilitychange', soon);
  window.addEventListener('focus', soon);
  window.addEventListener('online', now);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', soon);
    window.removeEventListener('focus', soon);
    window.removeEventListener('online', now);
  };
}

function ServiceWorkerUpdatePrompt() {
  const [isWaiting, setWaiting] = useState(false);

  useEffect(() => {
    let stopWatching: (() => void) | undefined;
    registerSW({
      immediate: true,
      onNeedRefresh: () => setWaiting(true),
      // The new version serves all tabs as soon as one asks for it. In the others somebody may be typing.
      onNeedReload: () => undefined,
      onRegisteredSW: (_, registration) => {
        if (registration) stopWatching = watchForUpdates(registration);
      },
      onRegisterError: error => console.error('SW registration error', error),
    });
    return () => stopWatching?.();
  }, []);

  if (!isWaiting) return null;
  const close = () => setWaiting(false);
  return (
    <PromptCard
      icon={RefreshCw}
      title="Versi Baru Tersedia"
      onClose={close}
      actions={
        <>
          <Button size="sm" variant="primary" onClick={() => void openNewestVersion()}>
            Muat Ulang Sekarang
          </Button>
          <Button size="sm" onClick={close}>
            Tutup
          </Button>
        </>
      }
    >
      Terdapat pembaruan sistem TaviNelo. Muat ulang sekarang untuk memakai versi terbaru.
    </PromptCard>
  );
}

/** Browsers keep the application for offline use; the phone shell brings its own copy and its own updates. */
export function ServiceWorkerGate({ screensOf }: { screensOf: (user: SessionUser | null) => string[] }) {
  const user = useSession();
  useEffect(() => {
    if (!isNative()) return;
    navigator.serviceWorker
      ?.getRegistrations()
      .then(registrations => Promise.all(registrations.map(registration => registration.unregister())))
      .catch(() => undefined);
  }, []);
  if (isNative()) return null;
  return (
    <>
      <ServiceWorkerUpdatePrompt />
      <OfflineModules screens={screensOf(user)} isSignedIn={user !== null} />
    </>
  );
}
