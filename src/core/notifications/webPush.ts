import { supabase } from '../backend/client';
import { changedRows } from '../backend/paged';
import { isDemoSession, isImpersonating, readSession } from '../session/sessionRecord';
import { settings } from '../settings';

const SCOPE = '/push/';
const ACTIVATION_MS = 5000;

type Subscription = PushSubscriptionJSON;

function readSubscriptions(stored: string | null | undefined): Subscription[] {
  try {
    const value: unknown = JSON.parse(stored || '[]');
    return (Array.isArray(value) ? value : [value]).filter(entry => entry && typeof entry === 'object');
  } catch {
    return [];
  }
}

function decodeKey(base64url: string): Uint8Array<ArrayBuffer> {
  const binary = atob(base64url.replaceAll('-', '+').replaceAll('_', '/'));
  return Uint8Array.from(binary, character => character.charCodeAt(0));
}

/** Whose list this device belongs into; null while somebody only borrows the account. */
export const webPushUser = (): string | null =>
  isImpersonating() || isDemoSession() ? null : (readSession()?.username ?? null);

async function changeSubscriptions(change: (list: Subscription[]) => Subscription[] | null): Promise<void> {
  const username = webPushUser();
  if (!username) return;
  const { data } = await supabase.rpc('perangkat_saya').single().throwOnError();
  const list = change(readSubscriptions(data.web_push_sub));
  if (!list) return;
  const reply = await supabase
    .from('akun')
    .update({ web_push_sub: JSON.stringify(list) })
    .eq('username', username)
    .select('username');
  changedRows(reply, 'Langganan notifikasi tidak dapat disimpan.');
}

async function activeRegistration(): Promise<ServiceWorkerRegistration> {
  // Registering again returns the worker that is there. Asking for it by address could find the offline worker.
  const registration = await navigator.serviceWorker.register('/push-sw.js', { scope: SCOPE });
  const worker = registration.installing ?? registration.waiting;
  if (registration.active || !worker) return registration;
  await Promise.race([
    new Promise<void>(resolve =>
      worker.addEventListener('statechange', () => worker.state === 'activated' && resolve()),
    ),
    new Promise(resolve => setTimeout(resolve, ACTIVATION_MS)),
  ]);
  return registration;
}

/** Subscribes this home-screen install and keeps the subscription with the signed-in account. */
export async function subscribeWebPush(): Promise<void> {
  const { pushManager } = await activeRegistration();
  const subscription =
    (await pushManager.getSubscription()) ??
    (await pushManager.subscribe({
      userVisibleOnly: true,
      applicationServerKey: decodeKey(settings.WEB_PUSH_PUBLIC_KEY),
    }));
  await changeSubscriptions(list =>
    list.some(({ endpoint }) => endpoint === subscription.endpoint) ? null : [...list, subscription.toJSON()],
  );
}

/** Takes this device off the account's list: the next user must not get the notices about this one's students. */
export async function removeWebPush(): Promise<void> {
  const registrations = (await navigator.serviceWorker?.getRegistrations()) ?? [];
  const registration = registrations.find(({ scope }) => new URL(scope).pathname === SCOPE);
  const subscription = await registration?.pushManager?.getSubscription();
  if (!subscription) return;
  await changeSubscriptions(list => list.filter(({ endpoint }) => endpoint !== subscription.endpoint));
}
