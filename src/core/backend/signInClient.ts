import { AuthClient } from '@supabase/auth-js';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL } from './address';
import { fetchInTime } from './inTime';

/**
 * Leaves it to the client to count a token's end by the device's own clock. By the server's, a phone that is an hour
 * ahead would renew each token as soon as it has come, without end.
 */
const fetchByOwnClock: typeof fetch = async (input, init) => {
  const reply = await fetchInTime(input, init);
  const isSession = reply.ok && String(input).includes('/token?');
  return isSession ? new Response(JSON.stringify({ ...(await reply.json()), expires_at: undefined })) : reply;
};

/** Of the minute in which the library asks for no new token after a failure: too long for whoever has found a signal. */
const WAIVED_MS = 45_000;

class SignInClient extends AuthClient {
  override getSession() {
    const { expiresAt = Number.POSITIVE_INFINITY } = this.lastRefreshFailure ?? {};
    if (expiresAt < Date.now() + WAIVED_MS) this.lastRefreshFailure = null;
    return super.getSession();
  }
}

/** A way to sign in. The office makes logins through one of its own, beside the session that it works in. */
export const signInClient = (options: ConstructorParameters<typeof AuthClient>[0]) =>
  new SignInClient({
    url: `${SUPABASE_URL}/auth/v1`,
    headers: { apikey: SUPABASE_PUBLISHABLE_KEY, Authorization: `Bearer ${SUPABASE_PUBLISHABLE_KEY}` },
    fetch: fetchByOwnClock,
    ...options,
  });
