import { registerSW } from 'virtual:pwa-register';
import { CloudCheck, RefreshCw } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '@/ui/Button';
import { isNative } from '../shell/nativeShell';
import { PromptCard } from './PromptCard';

const CHECK_EVERY_MS = 300_000;
const CHECK_PAUSE_MS = 30_000;
const GOOD_NEWS_MS = 8000;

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
  const [state, setState] = useState<'quiet' | 'offline-ready' | 'update-waiting'>('quiet');
  const takeOver = useRef<() => Promise<void>>(async () => undefined);

  useEffect(() => {
    let stopWatching: (() => void) | undefined;
    takeOver.current = registerSW({
      immediate: true,
      onNeedRefresh: () => setState('update-waiting'),
      // The new version serves all tabs as soon as one asks for it. In the others somebody may be typing.
      onNeedReload: () => undefined,
      onOfflineReady: () => setState(current => (current === 'quiet' ? 'offline-ready' : current)),
      onRegisteredSW: (_, registration) => {
        if (registration) stopWatching = watchForUpdates(registration);
      },
      onRegisterError: error => console.error('SW registration error', error),
    });
    return () => stopWatching?.();
  }, []);

  useEffect(() => {
    if (state !== 'offline-ready') return;
    // Good news that asks for nothing goes by itself.
    const timer = setTimeout(() => setState('quiet'), GOOD_NEWS_MS);
    return () => clearTimeout(timer);
  }, [state]);

  const close = () => setState('quiet');
  async function reload() {
    const registration = await navigator.serviceWorker.getRegistration();
    // Another tab has asked for it already.
    if (!registration?.waiting) return location.reload();
    navigator.serviceWorker.addEventListener('controllerchange', () => location.reload(), { once: true });
    await takeOver.current();
  }
  if (state === 'quiet') return null;
  if (state === 'offline-ready') {
    return (
      <PromptCard
        icon={CloudCheck}
        title="Aplikasi Siap Offline"
        onClose={close}
        actions={
          <Button size="sm" onClick={close}>
            Tutup
          </Button>
        }
      >
        Seluruh modul telah tersimpan di perangkat untuk akses offline. Data mengikuti sinkronisasi terakhir.
      </PromptCard>
    );
  }
  return (
    <PromptCard
      icon={RefreshCw}
      title="Versi Baru Tersedia"
      onClose={close}
      actions={
        <>
          <Button size="sm" variant="primary" onClick={() => void reload()}>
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
export function ServiceWorkerGate() {
  useEffect(() => {
    if (!isNative()) return;
    navigator.serviceWorker
      ?.getRegistrations()
      .then(registrations => Promise.all(registrations.map(registration => registration.unregister())))
      .catch(() => undefined);
  }, []);
  return isNative() ? null : <ServiceWorkerUpdatePrompt />;
}
