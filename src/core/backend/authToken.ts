import { accessToken, storedSession, supabase } from './client';
import { serverTime } from './clock';

const EXPIRY_MARGIN_MS = 60_000;

type Claims = Record<string, unknown>;

function readClaims(token: string | undefined): Claims | null {
  const part = token?.split('.')[1];
  if (!part) return null;
  try {
    const binary = atob(part.replaceAll('-', '+').replaceAll('_', '/'));
    const bytes = Uint8Array.from(binary, character => character.charCodeAt(0));
    return JSON.parse(new TextDecoder().decode(bytes)) as Claims;
  } catch {
    return null;
  }
}

const namesUser = (claims: Claims | null) => Boolean(claims?.sub) && claims?.role === 'authenticated';

const expiresSoon = (claims: Claims | null) =>
  typeof claims?.exp !== 'number' || claims.exp * 1000 < serverTime().getTime() + EXPIRY_MARGIN_MS;

/**
 * The signed-in user's access token, refreshed when it is about to expire. A refresh that fails (no connection)
 * leaves the old user token in use: the server decides whether it still counts.
 */
export async function getValidAccessToken(): Promise<string | null> {
  try {
    const old = storedSession()?.access_token;
    let token = await accessToken().catch(() => old);
    let claims = readClaims(token);
    if (!token || expiresSoon(claims) || !namesUser(claims)) {
      try {
        const refreshed = await supabase.auth.refreshSession();
        const fresh = refreshed.data.session?.access_token;
        if (fresh) {
          token = fresh;
          claims = readClaims(fresh);
        }
      } catch (error) {
        console.error('[authSession] Gagal refresh auth session:', error);
      }
    }
    return token && namesUser(claims) ? token : null;
  } catch {
    return null;
  }
}
