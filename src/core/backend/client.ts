import type { AuthChangeEvent, GoTrueClient, Session } from '@supabase/auth-js';
import { PostgrestClient } from '@supabase/postgrest-js';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL } from './address';
import type { Database } from './database.types';
import { fetchInTime, lostLine } from './inTime';

/** Where the client keeps its session unless told otherwise: other pages of this origin look there, too. */
const AUTH_STORAGE_KEY = `sb-${new URL(SUPABASE_URL).hostname.split('.')[0]}-auth-token`;

/** Where earlier versions kept it. */
const FORMER_KEY = 'tavinelo-auth';
const former = globalThis.localStorage?.getItem(FORMER_KEY);
if (former) {
  if (!localStorage.getItem(AUTH_STORAGE_KEY)) localStorage.setItem(AUTH_STORAGE_KEY, former);
  localStorage.removeItem(FORMER_KEY);
}

let library: Promise<GoTrueClient> | undefined;
let announce: (client: GoTrueClient) => void;
const announced = new Promise<GoTrueClient>(resolve => {
  announce = resolve;
});

/** What signs in and renews sessions. A page whose token still holds is drawn before it comes. */
async function fetchLibrary(): Promise<GoTrueClient> {
  const { signInClient } = await import('./signInClient');
  const client = signInClient({ storageKey: AUTH_STORAGE_KEY });
  announce(client);
  return client;
}

type Method = 'getSession' | 'getUser' | 'refreshSession' | 'signInWithPassword' | 'signOut' | 'updateUser';

const ofLibrary = <Name extends Method>(name: Name) =>
  (async (...values: unknown[]) => {
    library ??= fetchLibrary();
    const client = await library.catch(() => undefined);
    if (client) return (client[name] as (...values: unknown[]) => unknown)(...values);
    // Asked for again with the next need. The library would say the same of a lost line.
    library = undefined;
    return { data: { session: null, user: null }, error: lostLine() };
  }) as GoTrueClient[Name];

const auth = {
  getSession: ofLibrary('getSession'),
  getUser: ofLibrary('getUser'),
  refreshSession: ofLibrary('refreshSession'),
  signInWithPassword: ofLibrary('signInWithPassword'),
  signOut: ofLibrary('signOut'),
  updateUser: ofLibrary('updateUser'),
  onAuthStateChange: (listener: (event: AuthChangeEvent, session: Session | null) => void) =>
    void announced.then(client => client.onAuthStateChange(listener)),
};

/** A request may be on its way for a while. */
const SPARE_MS = 10_000;

/**
 * A token of this user, renewed if need be. Whoever has signed in goes on neither as a visitor nor as the next user of
 * this device: without a token the line is as good as lost.
 */
async function tokenOf(userId: string, refused?: string): Promise<string> {
  const find = () => {
    const session = storedSession();
    const lasts = (session?.expires_at ?? 0) * 1000 > Date.now() + SPARE_MS;
    const isOwn = session?.user.id === userId && session.access_token !== refused;
    return isOwn && lasts ? session.access_token : undefined;
  };
  let token = find();
  if (!token) {
    await (refused ? auth.refreshSession() : auth.getSession());
    token = find();
  }
  if (!token) throw lostLine();
  return token;
}

/** The signed-in user's, if there is one. */
export async function accessToken(): Promise<string | undefined> {
  const userId = storedSession()?.user.id;
  return userId && tokenOf(userId);
}

/** A token may take half a minute to renew on a dead line: a request whose time is up doesn't wait for it. */
const inPatience = <T>(work: Promise<T>, signal: AbortSignal | null | undefined): Promise<T> =>
  signal
    ? Promise.race([
        work,
        new Promise<never>((_, reject) => {
          const end = () => reject(signal.reason);
          if (signal.aborted) end();
          signal.addEventListener('abort', end, { once: true });
        }),
      ])
    : work;

/** As whoever is signed in on this device, or as a visitor. */
export const fetchAsUser: typeof fetch = async (input, init) => {
  const userId = storedSession()?.user.id;
  const headers = new Headers(init?.headers);
  headers.set('apikey', SUPABASE_PUBLISHABLE_KEY);
  const send = (token = SUPABASE_PUBLISHABLE_KEY) => {
    headers.set('Authorization', `Bearer ${token}`);
    return fetchInTime(input, { ...init, headers });
  };
  if (!userId) return send();
  const token = await inPatience(tokenOf(userId), init?.signal);
  const reply = await send(token);
  // This device's clock may have been put back since the token came.
  return reply.status === 401 ? send(await inPatience(tokenOf(userId, token), init?.signal)) : reply;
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
