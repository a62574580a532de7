import { supabase } from '../backend/client';
import { callFunction } from '../backend/functions';
import { isDemoAccount, isImpersonating, readSession, SESSION_KEYS } from '../session/sessionRecord';

const TOKEN_KEY = 'fcm_token';
const MAX_TOKENS = 10;

export interface PushTokenTarget {
  token: string;
  idSekolah: string;
  authId: string;
  username: string;
}

/** Whose list the device's token belongs into; null when it belongs into none. */
export function resolvePushTokenTarget(given?: string): PushTokenTarget | null {
  const record = readSession();
  if (isImpersonating() || !record) return null;
  const token = (given ?? localStorage.getItem(TOKEN_KEY) ?? '').trim();
  if (!token || token.length > 512 || /[,\s]/.test(token)) return null;
  const idSekolah = (record.id_sekolah || localStorage.getItem(SESSION_KEYS.school) || '').trim();
  const username = (record.username ?? '').trim();
  if (!idSekolah || isDemoAccount(username.toLowerCase(), idSekolah.toUpperCase())) return null;
  return { token, idSekolah, authId: record.auth_id ?? '', username };
}

/** The list after a change, or null when it stays: the newest ten, oldest first. */
export function changedTokenList(
  stored: string | null,
  action: 'add' | 'remove',
  token: string,
): string[] | null {
  const tokens = (stored ?? '')
    .split(',')
    .map(entry => entry.trim())
    .filter(Boolean);
  if (tokens.includes(token) === (action === 'add')) return null;
  return action === 'add'
    ? [...tokens.slice(1 - MAX_TOKENS), token]
    : tokens.filter(entry => entry !== token);
}

/** Writes the account's list directly, where the server function could not. */
export async function writeFcmTokenList(action: 'add' | 'remove', target: PushTokenTarget): Promise<void> {
  if (!target.authId) return;
  const own = { auth_id: target.authId, id_sekolah: target.idSekolah };
  const { data, error } = await supabase.rpc('perangkat_saya').maybeSingle();
  if (error) return;
  const tokens = changedTokenList(data?.fcm_token ?? null, action, target.token);
  if (tokens)
    await supabase
      .from('akun')
      .update({ fcm_token: tokens.join(',') || null })
      .match(own);
}

async function register(action: 'add' | 'remove', given?: string): Promise<void> {
  try {
    const target = resolvePushTokenTarget(given);
    if (!target) return;
    const { data } = await callFunction<{ success?: boolean }>('qris-mandiri', {
      action: action === 'add' ? 'sync_push_token' : 'remove_push_token',
      idSekolah: target.idSekolah,
      token: target.token,
    });
    if (data?.success !== true) await writeFcmTokenList(action, target);
  } catch {
    // The next sync tries again; nobody waits for a push token.
  }
}

export async function syncFcmTokenToServer(token?: string): Promise<void> {
  try {
    if (token) localStorage.setItem(TOKEN_KEY, token.trim());
  } catch {
    // A full storage keeps no token for the next sign-in; this one still registers it.
  }
  await register('add', token);
}

/** Before the session ends: the next user of this device must not get this account's notices. */
export const removeFcmTokenFromServer = (): Promise<void> => register('remove');
