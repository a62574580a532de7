import { AuthClient, type Session } from '@supabase/auth-js';
import { PostgrestClient } from '@supabase/postgrest-js';
import { settings } from '../settings';
import type { Database } from './database.types';
import { fetchInTime } from './inTime';

const pageOrigin = typeof location === 'undefined' ? 'http://localhost' : location.origin;

export const SUPABASE_URL = settings.SUPABASE_URL || pageOrigin;
export const SUPABASE_PUBLISHABLE_KEY = settings.SUPABASE_PUBLISHABLE_KEY;

/** Where the client keeps its session unless told otherwise: other pages of this origin look there, too. */
const AUTH_STORAGE_KEY = `sb-${new URL(SUPABASE_URL).hostname.split('.')[0]}-auth-token`;

/** Where earlier versions kept it. */
const FORMER_KEY = 'tavinelo-auth';
const former = globalThis.localStorage?.getItem(FORMER_KEY);
if (former) {
  if (!localStorage.getItem(AUTH_STORAGE_KEY)) localStorage.setItem(AUTH_STORAGE_KEY, former);
  localStorage.removeItem(FORMER_KEY);
}

/** A way to sign in. The office makes logins through one of its own, beside the session that it works in. */
export const signInClient = (options: ConstructorParameters<typeof AuthClient>[0]) =>
  new AuthClient({
    url: `${SUPABASE_URL}/auth/v1`,
    headers: { apikey: SUPABASE_PUBLISHABLE_KEY, Authorization: `Bearer ${SUPABASE_PUBLISHABLE_KEY}` },
    fetch: fetchInTime,
    ...options,
  });

const auth = signInClient({ storageKey: AUTH_STORAGE_KEY });

/** As whoever is signed in on this device, or as a visitor. */
export const fetchAsUser: typeof fetch = async (input, init) => {
  const { data } = await auth.getSession();
  const headers = new Headers(init?.headers);
  headers.set('apikey', SUPABASE_PUBLISHABLE_KEY);
  headers.set('Authorization', `Bearer ${data.session?.access_token ?? SUPABASE_PUBLISHABLE_KEY}`);
  return fetchInTime(input, { ...init, headers });
};

/**
 * The one client of the backend: tables, procedures and sign-in. Files (`storage.ts`) and live data (`realtime.ts`) use
 * its session; their half of the library comes when a screen needs them.
 */
export const supabase = Object.assign(
  new PostgrestClient<Database>(`${SUPABASE_URL}/rest/v1`, {
    schema: 'public',
    fetch: fetchAsUser,
    // The query cache repeats a read once, and says so when it fails.
    retry: false,
  }),
  { auth },
);

/**
 * The session as it lies on this device. The client's own `getSession` first renews an expired token: without a
 * connection it tries for half a minute and then has none.
 */
export function storedSession(): Session | null {
  try {
    return JSON.parse(localStorage.getItem(AUTH_STORAGE_KEY) ?? 'null') as Session | null;
  } catch {
    return null;
  }
}

const SIGN_OUT_MS = 3000;

/** Ends the backend session on this device, also when the server cannot be reached to end it there. */
export async function endBackendSession(): Promise<void> {
  const failure = await Promise.race([
    supabase.auth.signOut({ scope: 'local' }).then(({ error }) => error),
    new Promise<Error>(resolve => setTimeout(resolve, SIGN_OUT_MS, new Error('Server tidak menjawab'))),
  ]);
  if (!failure) return;
  console.warn('Sesi Supabase gagal ditutup sempurna:', failure.message);
  localStorage.removeItem(AUTH_STORAGE_KEY);
}
