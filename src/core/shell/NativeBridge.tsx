/*
 * Connects the phone shell to the page's router without drawing anything. A hardware back press
 * first goes to an open layer or dialog; only then does `backStep` choose between moving in
 * history, replacing the path, or asking before leaving. Paths from outside arrive in two ways, as
 * a stored route read on mount and as a window event, and both end in `open`. On native platforms
 * a second effect also keeps the insets current and starts the update watch, and its cleanup
 * undoes the listeners.
 */
import { LayoutGrid } from 'lucide-react';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useNavigate } from 'react-router';
import { closeTopLayer } from '@/ui/layers';
import { dialogService } from '../app/dialogService';
import { toInternalPath } from '../lib/html';
import { APP_NAVIGATE, takePendingRoute } from '../notifications/pushRoute';
import { backStep } from './backRules';
import { applySafeInsets } from './insets';
import { clearAppShortcuts, exitApp, isNative, onBackButton, platform } from './nativeShell';

function askExit() {
  return dialogService.fire({
    icon: 'question',
    title: 'Tutup Aplikasi?',
    text: 'Sesi Anda tetap aktif.\nBuka kembali kapan saja.',
    confirmButtonText: 'Ya, Tutup',
    danger: true,
    restsOn: [],
    showCancelButton: true,
    cancelButtonText: 'Kembali',
    allowOutsideClick: false,
  });
}

function askLeave(name: string) {
  return dialogService.fire({
    title: 'Menu Utama?',
    html: (
      <>
        <LayoutGrid className="mx-auto mb-3 size-6 text-accent" aria-hidden />
        Anda akan meninggalkan <strong>{name}</strong> dan kembali ke Launcher.
      </>
    ),
    confirmButtonText: 'Kembali ke Launcher',
    showCancelButton: true,
    cancelButtonText: 'Batal',
    allowOutsideClick: false,
  });
}

/** Lets the application behave like a phone's own: back button, system bars, and paths that come from outside. */
export function NativeBridge() {
  const navigate = useNavigate();

  // True from the moment a question is asked until it is answered. A ref, because a second press
  // must see it at once and nothing drawn depends on it.
  const isAsking = useRef(false);
  const handleHardwareBack = useEffectEvent(async (canGoBack: boolean) => {
    // Comes before `closeTopLayer`, so a second press cannot act on the question that the first
    // one opened.
    if (isAsking.current) return;
    // A dialog answers for itself: what must not be interrupted stays. It is there before it is drawn.
    if (closeTopLayer() || dialogService.isVisible()) return;
    const step = backStep(location.pathname, canGoBack);
    if (step.kind === 'history') return navigate(-1);
    if (step.kind === 'replace') return navigate(step.path, { replace: true });
    isAsking.current = true;
    // From `/keuangan` this asks with the name `Portal Keuangan`; a yes then replaces the entry
    // with `/` and hands over `/keuangan` as `fromPath`.
    const { isConfirmed } = await (step.kind === 'ask-exit' ? askExit() : askLeave(step.name));
    isAsking.current = false;
    if (!isConfirmed) return;
    if (step.kind === 'ask-exit') await exitApp();
    else navigate('/', { replace: true, state: { fromPath: step.root } });
  });

  const open = useEffectEvent((address: unknown) => {
    // The address comes from storage or from an event, so its type is checked here at run time;
    // blank text is dropped too.
    if (typeof address !== 'string' || !address.trim()) return;
    console.info('[NativeBridge] Handling app-navigate:', address);
    navigate(toInternalPath(address));
  });

  useEffect(() => {
    // Read on mount for a route stored before this component could listen. Reading and subscribing
    // happen in one synchronous run, so no event can slip in between.
    const pending = takePendingRoute();
    if (pending) open(pending);
    const onNavigate = (event: Event) => {
      const { detail } = event as CustomEvent<{ url?: string } | string | undefined>;
      // The stored path is for a page that was not there yet to hear the event.
      takePendingRoute();
      // The detail may be an object with a `url` or the bare path. An event without detail carries
      // null, whose type is also `object`, hence the `?.`; `open` then ignores the undefined.
      open(typeof detail === 'object' ? detail?.url : detail);
    };
    window.addEventListener(APP_NAVIGATE, onNavigate);
    return () => window.removeEventListener(APP_NAVIGATE, onNavigate);
  }, []);

  useEffect(() => {
    if (!isNative()) return;
    document.body.classList.add('is-native-android');
    applySafeInsets();
    window.addEventListener('resize', applySafeInsets);
    window.addEventListener('orientationchange', applySafeInsets);
    const stopListening = onBackButton(canGoBack => void handleHardwareBack(canGoBack));
    const watch = import('./nativeUpdate').then(({ watchForUpdates }) => watchForUpdates());
    watch.catch(error => console.warn('[Update] Check skipped (non-native or error).', error));
    if (platform() === 'android') {
      clearAppShortcuts().catch(error => console.error('Failed to remove app shortcuts', error));
    }
    return () => {
      window.removeEventListener('resize', applySafeInsets);
      window.removeEventListener('orientationchange', applySafeInsets);
      stopListening();
      // The import may still be loading at unmount, so stopping waits for it. This chain needs its
      // own catch: the one above handles only its own branch of the promise.
      void watch.then(stopWatch => stopWatch()).catch(() => undefined);
    };
  }, []);

  return null;
}
