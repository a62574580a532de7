import { AuthClient } from '@supabase/auth-js';
import { SUPABASE_PUBLISHABLE_KEY, SUPABASE_URL } from './address';
import { fetchInTime } from './inTime';

/** A way to sign in. The office makes logins through one of its own, beside the session that it works in. */
export const signInClient = (options: ConstructorParameters<typeof AuthClient>[0]) =>
  new AuthClient({
    url: `${SUPABASE_URL}/auth/v1`,
    headers: { apikey: SUPABASE_PUBLISHABLE_KEY, Authorization: `Bearer ${SUPABASE_PUBLISHABLE_KEY}` },
    fetch: fetchInTime,
    ...options,
  });
