import { createClient, type Session } from '@supabase/supabase-js';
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

export const supabase = createClient<Database>(SUPABASE_URL, SUPABASE_PUBLISHABLE_KEY, {
  global: { fetch: fetchInTime },
});
// The client would repeat every failed read for seven seconds, which is what a phone without a connection then waits
// for. The query cache repeats a read once, and says so when it fails. The client has no option for this.
(supabase as unknown as { rest: { retry: boolean } }).rest.retry = false;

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
