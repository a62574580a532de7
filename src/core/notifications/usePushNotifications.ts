/*
 * Gets a push token for this device, passes it to syncFcmTokenToServer, and turns arriving notices
 * into toasts or page changes. On mount the hook takes one of three ways: the native shell listens
 * first and then registers, an iOS home-screen install does nothing but log, and other browsers go
 * through Firebase messaging. The setups are asynchronous and may finish after the unmount, so
 * they ask isMounted between steps and hand their clean-up to keep. Two more inputs work beside
 * them: the FCM_RESYNC event sends the token again for a new account, and a service worker message
 * opens a notice.
 */
import { useEffect } from 'react';
import { dialogService } from '../app/dialogService';
import { isIosStandalone } from '../lib/device';
import { settings } from '../settings';
import { isNative, platform, successHaptic } from '../shell/nativeShell';
import { getFirebaseMessaging } from './messaging';
import { FCM_RESYNC, openNotice, type PushData, sendNavigate } from './pushRoute';
import { syncFcmTokenToServer } from './pushTokens';

const CHANNEL = {
  id: 'tavinelo_high',
  name: 'Pemberitahuan Mendesak',
  description: 'Notifikasi mengambang untuk pemberitahuan yang butuh perhatian langsung',
  importance: 5,
  visibility: 1,
  vibration: true,
} as const;

async function showNotice(title: string | undefined, text: string | undefined, data: PushData) {
  // A notice without a path of its own shows no button, so its toast can only be read; it closes
  // by itself after six seconds.
  const path = data.url || data.route;
  const { isConfirmed } = await dialogService.fire({
    toast: true,
    position: 'top-end',
    icon: 'info',
    title: title || 'Pemberitahuan Baru',
    text,
    timer: 6000,
    timerProgressBar: true,
    showConfirmButton: Boolean(path),
    confirmButtonText: 'Buka',
  });
  // The page is running and hears the event at once, so nothing needs to be stored as a pending
  // path, as openNotice does.
  if (isConfirmed && path) sendNavigate(path);
}

/**
 * Resolves without handing back a token: that arrives later through the 'registration' listener,
 * which must therefore exist before this runs.
 */
async function registerNative(isMounted: () => boolean) {
  try {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    if (platform() === 'android') {
      // A channel that cannot be made is only logged, and the registration goes on without it.
      await PushNotifications.createChannel(CHANNEL).catch(error =>
        console.error('Gagal membuat notification channel:', error),
      );
    }
    // The system's question appears only at 'prompt'. After a refusal nothing is asked and nothing
    // is registered.
    let { receive } = await PushNotifications.checkPermissions();
    if (receive === 'prompt') ({ receive } = await PushNotifications.requestPermissions());
    // The user may take long to answer, and the hook may have been unmounted by then.
    if (receive === 'granted' && isMounted()) await PushNotifications.register();
  } catch (error) {
    console.error('Push Notifications registration failed:', error);
  }
}

async function listenNative() {
  const { PushNotifications } = await import('@capacitor/push-notifications');
  await Promise.all([
    PushNotifications.addListener('registration', ({ value }) => void syncFcmTokenToServer(value)),
    PushNotifications.addListener('registrationError', error => console.error('Registration error: ', error)),
    PushNotifications.addListener('pushNotificationReceived', notice => {
      // A device that cannot vibrate must not keep the toast from showing, so this failure is
      // swallowed.
      successHaptic().catch(() => undefined);
      void showNotice(notice.title, notice.body, notice.data ?? {});
    }),
    PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => {
      console.info('[Push] Notification clicked:', notification);
      // A tap may have started the application. openNotice therefore also stores the path for a
      // page that is not listening yet.
      openNotice(notification.data ?? {});
    }),
  ]);
  // This takes away every listener of the plugin, including ones that other code may have added.
  return () => void PushNotifications.removeAllListeners();
}

async function registerBrowser(isMounted: () => boolean): Promise<(() => void) | undefined> {
  if (!settings.FCM_API_KEY || !('Notification' in window)) return;
  // The browser is asked only while the user has not decided; an earlier answer is used as it
  // stands.
  const permission =
    Notification.permission === 'default' ? await Notification.requestPermission() : Notification.permission;
  if (permission !== 'granted') return;
  const messaging = await getFirebaseMessaging();
  if (!messaging || !isMounted()) return;
  const { getToken, onMessage } = await import('firebase/messaging');
  const token = await getToken(messaging, { vapidKey: settings.FCM_VAPID_KEY });
  // Fetching the token takes time. After an unmount it is neither sent nor followed by a message
  // listener.
  if (!isMounted()) return;
  if (token) void syncFcmTokenToServer(token);
  else console.warn('Tidak dapat mengambil token FCM.');
  // The returned function ends the listening and becomes the hook's clean-up. A message without a
  // notification part takes its title and text from its data.
  return onMessage(messaging, ({ notification, data = {} }) => {
    void showNotice(notification?.title ?? data.title, notification?.body ?? data.body, data);
  });
}

/** Registers this device for push notices for as long as the application is open; never gets in the user's way. */
export function usePushNotifications(): void {
  useEffect(() => {
    let isGone = false;
    let stop: (() => void) | undefined;
    // A function instead of a plain value, so that code resuming after an await reads the flag as
    // it is then.
    const isMounted = () => !isGone;
    // When the unmount comes before the setup has finished, stop was still undefined at clean-up.
    // The late end function then runs here at once, or its listeners would stay.
    const keep = (end: (() => void) | undefined) => {
      if (isGone) end?.();
      else stop = end;
    };
    // The native shell registers again and gets its token through the listener. A browser sends
    // the token it has stored, without asking for permission again.
    const resync = () => void (isNative() ? registerNative(isMounted) : syncFcmTokenToServer());
    const onWorkerMessage = ({ data }: MessageEvent<{ openNotice?: string } | null>) => {
      if (data?.openNotice) openNotice({ url: data.openNotice });
    };

    if (isNative()) {
      // The order matters: a token that arrived before the 'registration' listener was in place
      // could be missed.
      listenNative()
        .then(keep)
        .then(() => (isMounted() ? registerNative(isMounted) : undefined))
        .catch(error => console.error('Push Notifications registration failed:', error));
    } else if (isIosStandalone()) {
      console.info('[Push] iOS PWA detected, skipping Firebase. Use IosNotifPrompt.');
    } else {
      registerBrowser(isMounted)
        .then(keep)
        .catch(() => undefined);
    }
    window.addEventListener(FCM_RESYNC, resync);
    navigator.serviceWorker?.addEventListener('message', onWorkerMessage);
    return () => {
      isGone = true;
      stop?.();
      window.removeEventListener(FCM_RESYNC, resync);
      navigator.serviceWorker?.removeEventListener('message', onWorkerMessage);
    };
  }, []);
}
