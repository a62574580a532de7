import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { createLogin } from '../staff/newLogin';
import { blocked, isBlocked, isSuperAdmin, roleText, unblocked } from '../staff/roleText';
import { type AccountDraft, draftOf } from './accountDraft';
import type { Account } from './queries';
import { isTeacher } from './roles';
import { teachingColumns, withHomeroom } from './teaching';

const GONE = 'Akun tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda.';

/** Staff lists carry the homeroom class too. */
function refreshAccounts(): void {
  for (const key of ['akun', 'pegawai']) void queryClient.invalidateQueries({ queryKey: [key] });
}

async function updateAccount(idSekolah: string, username: string, change: object): Promise<void> {
  const update = supabase.from('akun').update(change).match({ username, id_sekolah: idSekolah });
  changedRows(await update.select('username'), GONE);
}

async function setPassword(username: string, password: string): Promise<void> {
  const { error } = await supabase.rpc('reset_user_password', {
    p_username: username,
    p_new_password: password,
  });
  if (error) throw new Error(error.message);
}

/** Keeps the homeroom class in the duties of the staff record. The account stands whatever becomes of it. */
async function syncHomeroomToken(
  idSekolah: string,
  { nip_nik, nama }: Pick<AccountDraft, 'nip_nik' | 'nama'>,
  homeroom: string,
): Promise<void> {
  const staff = () =>
    supabase.from('pegawai').select('id,mata_pelajaran').eq('id_sekolah', idSekolah).limit(2);
  let found = rowsOf(await staff().eq('nip_nik', nip_nik));
  // An account with a name of its own: the person's name leads to the record, unless two bear it.
  if (found.length === 0) found = rowsOf(await staff().eq('nama', nama));
  const [record, another] = found;
  if (!record || another) return;
  const mata_pelajaran = withHomeroom(record.mata_pelajaran, homeroom);
  if (mata_pelajaran !== null) await supabase.from('pegawai').update({ mata_pelajaran }).eq('id', record.id);
}

const warnOfToken = (error: unknown) => console.warn('Wali kelas belum tercatat:', error);

/** Makes an account, or changes the stored one. */
export async function saveAccount(
  idSekolah: string,
  draft: AccountDraft,
  stored: Account | null,
): Promise<void> {
  const { username, nama, password, roles, subjects, wali_kelas } = draft;
  const keepsSuperAdmin = isSuperAdmin(stored?.role) && !isSuperAdmin(roleText(roles));
  const homeroom = isTeacher(roles) ? wali_kelas : '';
  const account = {
    nama,
    role: roleText(keepsSuperAdmin ? ['super_admin', ...roles] : roles),
    wali_kelas: homeroom || '-',
    ...teachingColumns(isTeacher(roles) ? subjects : []),
  };
  if (stored) {
    if (password) await setPassword(username, password);
    await updateAccount(idSekolah, username, account);
  } else {
    await createLogin({ ...account, username, id_sekolah: idSekolah }, password);
    void logActivity('CREATE', 'Kelola Akun', `Membuat akun kredensial baru dengan username @${username}`);
  }
  await syncHomeroomToken(idSekolah, draft, homeroom).catch(warnOfToken);
  refreshAccounts();
}

export async function toggleAccountBlock(idSekolah: string, { username, role }: Account): Promise<void> {
  const wasBlocked = isBlocked(role);
  await updateAccount(idSekolah, username, { role: wasBlocked ? unblocked(role) : blocked(role) });
  void logActivity(
    'UPDATE',
    'Kelola Akun',
    `${wasBlocked ? 'Mengaktifkan' : 'Memblokir'} akses akun @${username}`,
  );
  refreshAccounts();
}

export async function resetAccountPassword(username: string, password: string): Promise<void> {
  await setPassword(username, password);
  void logActivity('UPDATE', 'Kelola Akun', `Mereset password untuk akun @${username}`);
}

/** Whoever teaches no longer leads no class, which is then free for a colleague. */
export async function saveAccountRoles(
  idSekolah: string,
  account: Account,
  roles: readonly string[],
): Promise<void> {
  const role = roleText(roles);
  const { username } = account;
  if (isTeacher(roles)) await updateAccount(idSekolah, username, { role });
  else {
    await updateAccount(idSekolah, username, { role, wali_kelas: '-' });
    await syncHomeroomToken(idSekolah, draftOf(account), '').catch(warnOfToken);
  }
  refreshAccounts();
}

/** The staff record stays. So does the login, until a new account takes its name. */
export async function deleteAccount(idSekolah: string, username: string): Promise<void> {
  const removal = supabase.from('akun').delete().match({ username, id_sekolah: idSekolah });
  changedRows(await removal.select('username'), GONE);
  void logActivity('DELETE', 'Kelola Akun', `Menghapus permanen akun @${username}`);
  refreshAccounts();
}
