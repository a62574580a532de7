/*
 * Adds a device's push token to the caller's account or takes it away, as the action in the
 * request chooses. Both ways share one routine, which checks the caller and the token before it
 * rewrites the account's comma-separated list.
 */
import { SERVICE } from '../database.ts';
import { entryOf, textOf } from '../input.ts';
import { type FunctionCall, Refused, requireAccount, requireWriter, type ServerFunction } from './frame.ts';

const MAX_DEVICES = 10;

async function changePushTokens(call: FunctionCall, add: boolean) {
  const { username, id_sekolah } = requireAccount(call);
  await requireWriter(call, id_sekolah, 'staf', 'siswa');
  const token = textOf(call.body.token, 1000).trim();
  if (!token || token.length > 512 || /[\s,]/.test(token)) throw new Refused('Token notifikasi tidak valid.');
  await call.db.as(SERVICE, async tx => {
    // The row stays locked until the update, so two devices changing the list at once cannot lose
    // each other's token.
    const { rows } = await tx.query<{ fcm_token: string | null }>(
      'select fcm_token from public.akun where username = $1 for update',
      [username],
    );
    const others = (rows[0]?.fcm_token ?? '')
      .split(',')
      .map(each => each.trim())
      .filter(each => each && each !== token);
    // A new token goes last, so with ten others stored slice(-10) drops the oldest.
    const kept = add ? [...others, token].slice(-MAX_DEVICES) : others;
    await tx.query('update public.akun set fcm_token = $2 where username = $1', [
      username,
      kept.join(',') || null,
    ]);
  });
  return { success: true };
}

const ACTIONS: Record<string, ServerFunction> = {
  sync_push_token: call => changePushTokens(call, true),
  remove_push_token: call => changePushTokens(call, false),
};

export const qrisMandiri: ServerFunction = async call => {
  const act = entryOf(ACTIONS, textOf(call.body.action));
  if (!act) throw new Refused('Aksi tidak dikenal.');
  return act(call);
};
