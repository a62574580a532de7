/*
 * Makes the Firebase messaging client on first request and shares it with later callers. The
 * import here is of a type alone, so the library is loaded only when a key is configured.
 */
import type { Messaging } from 'firebase/messaging';
import { settings } from '../settings';

let client: Promise<Messaging | null> | undefined;

async function createMessaging(): Promise<Messaging | null> {
  try {
    const [{ initializeApp }, { getMessaging, isSupported }] = await Promise.all([
      import('firebase/app'),
      import('firebase/messaging'),
    ]);
    // Asked before `getMessaging`, which is not made for browsers without the needed interfaces.
    if (!(await isSupported())) return null;
    return getMessaging(
      initializeApp({
        apiKey: settings.FCM_API_KEY,
        authDomain: settings.FCM_AUTH_DOMAIN,
        projectId: settings.FCM_PROJECT_ID,
        storageBucket: settings.FCM_STORAGE_BUCKET,
        messagingSenderId: settings.FCM_SENDER_ID,
        appId: settings.FCM_APP_ID,
      }),
    );
  } catch (error) {
    console.warn('Firebase Messaging is not supported in this browser:', error);
    return null;
  }
}

/** The page's messaging client, made once; null where the browser or the installation has no push. */
export function getFirebaseMessaging(): Promise<Messaging | null> {
  // The promise is kept, not its result, so calls made while the library loads share one client. A
  // null after a failure is kept as well, until the page is loaded again.
  client ??= settings.FCM_API_KEY ? createMessaging() : Promise.resolve(null);
  return client;
}
