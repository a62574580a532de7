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

/** Tells of each version that waits for the user, also of one that was found before this page began to listen. */
function watchForVersions(registration: ServiceWorkerRegistration, tell: () => void) {
  const follow = (worker: ServiceWorker | null) => {
    // The very first version has none before it, and waits for nobody.
    if (!worker || !registration.active) return;
    const look = () => worker.state === 'installed' && tell();
    worker.addEventListener('statechange', look);
    look();
  };
  follow(registration.waiting);
  follow(registration.installing);
  registration.addEventListener('updatefound', () => follow(registration.installing));
}

function ServiceWorkerUpdatePrompt() {
  const [isWaiting, setWaiting] = useState(false);
  const [isOpening, setOpening] = useState(false);

  useEffect(() => {
    // While the application is being worked on there is no worker.
    if (!import.meta.env.PROD || !navigator.serviceWorker) return;
    let isGone = false;
    let stopWatching: (() => void) | undefined;
    navigator.serviceWorker.register('/sw.js').then(
      registration => {
        if (isGone) return;
        watchForVersions(registration, () => setWaiting(true));
        stopWatching = watchForUpdates(registration);
      },
      error => console.error('SW registration error', error),
    );
    return () => {
      isGone = true;
      stopWatching?.();
    };
  }, []);

  if (!isWaiting) return null;
  const close = () => setWaiting(false);
  // It may take minutes on a bad line. Whoever has opened a module meanwhile may be writing there.
  const isWanted = () => location.pathname === '/';
  const open = async () => {
    setOpening(true);
    await openNewestVersion({ isWanted });
    if (!isWanted()) setOpening(false);
  };
  return (
    <PromptCard
      icon={RefreshCw}
      title="Versi Baru Tersedia"
      onClose={close}
      actions={
        <>
          <Button size="sm" variant="primary" busy={isOpening} onClick={open}>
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
