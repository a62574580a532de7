/*
 * Swaps the session record in localStorage for another account's and loads the start page anew,
 * while the backend login stays the administrator's. The administrator's own record waits under a
 * second key until endImpersonation puts it back. Checks and reads come before the first write, so
 * a refusal leaves the stored session as it was.
 */
import { supabase } from '../backend/client';
import { queryClient, removeUserQueryCache } from '../backend/queryClient';
import { ACCOUNT_COLUMNS, readAccountRecord } from './accountRecord';
import { clearLjkLocalData } from './identity';
import { parseRecord, SESSION_KEYS, type SessionUser } from './sessionRecord';
import { administrationScope } from './upkeep';

/** Nothing that one person read is shown to the next, although the backend session stays the same. */
async function forgetAnswers(authId: string | undefined): Promise<void> {
  clearLjkLocalData();
  queryClient.clear();
  // A failed removal is swallowed so that it can't stop the switch halfway.
  await removeUserQueryCache(authId).catch(() => undefined);
}

/** Acts as another account: the page starts afresh as that user, and a banner leads back. */
export async function impersonateUser(username: string, currentRecord: SessionUser): Promise<void> {
  const { data: auth } = await supabase.auth.getUser();
  if (!auth.user) throw new Error('Sesi autentikasi tidak valid untuk melakukan impersonasi.');

  // Rights come from the account row of the backend login, not from currentRecord, which belongs
  // to the borrowed account during a second switch.
  const { data: own } = await supabase
    .from('akun')
    .select('username,role,id_sekolah')
    .eq('auth_id', auth.user.id)
    .maybeSingle();
  if (!own) throw new Error('Akun admin aktif tidak ditemukan.');
  const scope = administrationScope(own);
  if (scope === 'none') throw new Error('Anda tidak memiliki otorisasi untuk melakukan impersonasi akun.');

  const { data: target } = await supabase
    .from('akun')
    .select(ACCOUNT_COLUMNS)
    .eq('username', username)
    .single();
  if (!target) throw new Error('Akun target tidak ditemukan.');
  // The scope "school" ends at the administrator's own school; a wider one passes.
  if (scope === 'school' && target.id_sekolah !== own.id_sekolah) {
    throw new Error('Tidak diizinkan melakukan impersonasi akun dari sekolah lain.');
  }

  const found = await readAccountRecord(target);
  if (!found) throw new Error('Data tenant tidak ditemukan.');
  await forgetAnswers(auth.user.id);
  // Acting as a second account from a borrowed one still leads back to the real administrator.
  if (localStorage.getItem(SESSION_KEYS.adminOriginal) === null) {
    localStorage.setItem(SESSION_KEYS.adminOriginal, JSON.stringify(currentRecord));
  }
  localStorage.setItem(SESSION_KEYS.user, JSON.stringify(found.record));
  localStorage.setItem(SESSION_KEYS.school, target.id_sekolah);
  location.assign('/');
}

export async function endImpersonation(): Promise<void> {
  const original = localStorage.getItem(SESSION_KEYS.adminOriginal);
  // Without a kept record nobody is being impersonated, and nothing happens.
  if (original === null) return;
  const admin = parseRecord(original);
  await forgetAnswers(admin?.auth_id);
  // Written back before its copy is removed, so the record is in storage at every moment.
  localStorage.setItem(SESSION_KEYS.user, original);
  localStorage.removeItem(SESSION_KEYS.adminOriginal);
  if (admin?.id_sekolah) localStorage.setItem(SESSION_KEYS.school, admin.id_sekolah);
  location.assign('/');
}
