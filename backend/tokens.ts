import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { sign, verify } from 'hono/jwt';
import { JwtTokenExpired } from 'hono/utils/jwt/types';
import { ANONYMOUS, type Caller, SERVICE, TokenRefused } from '../functions/caller.ts';
import { SETTING_DEFAULTS } from '../src/core/settings.ts';

export interface Keys {
  /** Sent by every page as `apikey`; opens nothing by itself. */
  publishable: string;
  /** Passes every row right. Stays on the server. */
  service: string;
  /** Signs the access tokens. */
  signing: string;
}

/** The keys of an installation, made once and kept beside its data. */
export function loadKeys(dataDir: string | undefined, given: Partial<Keys> = {}): Keys {
  const made: Keys = {
    publishable: SETTING_DEFAULTS.SUPABASE_PUBLISHABLE_KEY,
    service: `sb_secret_${randomBytes(24).toString('base64url')}`,
    signing: randomBytes(32).toString('base64url'),
  };
  if (!dataDir) return { ...made, ...given };
  const file = `${dataDir}/keys.json`;
  let kept: Partial<Keys> = {};
  try {
    kept = JSON.parse(readFileSync(file, 'utf8')) as Partial<Keys>;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    const { service, signing } = made;
    mkdirSync(dataDir, { recursive: true });
    writeFileSync(file, JSON.stringify({ service, signing }), { mode: 0o600 });
  }
  return { ...made, ...kept, ...given };
}

export interface Tokens {
  keys: Keys;
  sign(claims: Record<string, unknown>): Promise<string>;
  /** Whom a bearer token stands for. The client sends the publishable key when nobody is signed in. */
  callerOfToken(token: string | undefined): Promise<Caller>;
  callerOf(request: Request): Promise<Caller>;
}

export function createTokens(keys: Keys): Tokens {
  const known = new WeakMap<Request, Promise<Caller>>();

  async function callerOfToken(token: string | undefined): Promise<Caller> {
    if (!token || token === keys.publishable) return ANONYMOUS;
    if (token === keys.service) return SERVICE;
    try {
      return { role: 'authenticated', claims: await verify(token, keys.signing, 'HS256') };
    } catch (error) {
      const expired = error instanceof JwtTokenExpired;
      throw new TokenRefused(expired ? 'JWT expired' : 'Invalid JWT', expired);
    }
  }

  return {
    keys,
    sign: claims => sign(claims, keys.signing, 'HS256'),
    callerOfToken,
    callerOf(request) {
      const found = known.get(request);
      if (found) return found;
      const bearer = /^Bearer\s+(\S+)\s*$/i.exec(request.headers.get('authorization') ?? '')?.[1];
      const caller = callerOfToken(bearer ?? request.headers.get('apikey') ?? undefined);
      known.set(request, caller);
      return caller;
    },
  };
}
