import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { createLogin, setPassword } from '../staff/newLogin';
import { blocked, isBlocked, isSuperAdmin, roleText, unblocked } from '../staff/roleText';
import { changeRole } from '../staff/staffAccount';
import { type AccountForm, draftOf } from './accountForm';
import type { Account } from './queries';
import { isTeacher } from './roles';
import { teachingColumns, withHomeroom } from './teaching';

const GONE =
  'Akun tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda. Muat ulang halaman untuk memeriksanya.';

/** Staff lists carry the homeroom class too. */
function refreshAccounts(): void {
  for (const key of ['akun', 'pegawai']) void queryClient.invalidateQueries({ queryKey: [key] });
}

/** What an account can't lose here: an owner's role, and its block. */
function roleTextFor({ role }: Account, roles: readonly string[]): string {
  const next = roleText(
    isSuperAdmin(role) && !isSuperAdmin(roleText(roles)) ? ['super_admin', ...roles] : roles,
  );
  return isBlocked(role) ? blocked(next) : next;
}

/** Keeps the homeroom class in the duties of the staff record. The account stands whatever becomes of it. */
async function syncHomeroomToken(
  idSekolah: string,
  { username, nip_nik, nama }: Pick<AccountForm, 'username' | 'nip_nik' | 'nama'>,
  homeroom: string,
): Promise<void> {
  const staff = () =>
    supabase.from('pegawai').select('id,mata_pelajaran').eq('id_sekolah', idSekolah).limit(2);
  let found = rowsOf(await staff().eq('username_akun', username));
  if (found.length === 0) found = rowsOf(await staff().eq('nip_nik', nip_nik));
  // An account with a name of its own: the person's name leads to the record, unless two bear it.
  if (found.length === 0) found = rowsOf(await staff().eq('nama', nama));
  const [record, another] = found;
  if (!record || another) return;
  const mata_pelajaran = withHomeroom(record.mata_pelajaran, homeroom);
  if (mata_pelajaran !== null) await supabase.from('pegawai').update({ mata_pelajaran }).eq('id', record.id);
}

/** Only who teaches leads a class. */
const homeroomOf = ({ roles, wali_kelas }: AccountForm) => (isTeacher(roles) ? wali_kelas : '');

const accountColumns = (draft: AccountForm) => ({
  nama: draft.nama,
  role: roleText(draft.roles),
  wali_kelas: homeroomOf(draft) || '-',
  ...teachingColumns(isTeacher(draft.roles) ? draft.subjects : []),
});

/** Stores what was changed in the form, unless a colleague has changed the same meanwhile; resolves to that. */
async function changeAccount(idSekolah: string, draft: AccountForm, stored: Account) {
  const before = accountColumns(draftOf(stored));
  const change = changedFields(before, accountColumns(draft));
  if (change.role !== undefined) change.role = roleTextFor(stored, draft.roles);
  const shown = Object.fromEntries(
    Object.keys(change).map(column => [column, stored[column as keyof Account]]),
  );
  await updateRow('akun', { username: stored.username, id_sekolah: idSekolah }, change, {
    onlyIf: shown,
    gone: GONE,
  });
  return change;
}

const warnOfToken = (error: unknown) => console.warn('Wali kelas belum tercatat:', error);

/** Makes an account with its password, or changes the stored one, which keeps its own; resolves to what it is now. */
export async function saveAccount(
  idSekolah: string,
  draft: AccountForm,
  stored: Account | null,
): Promise<Partial<Account>> {
  const { username, nip_nik, password } = draft;
  let change: Partial<Account> = {};
  if (stored) {
    change = await changeAccount(idSekolah, draft, stored);
  } else {
    await createLogin({ ...accountColumns(draft), username, id_sekolah: idSekolah }, nip_nik, password);
    void logActivity('CREATE', 'Kelola Akun', `Membuat akun kredensial baru dengan username @${username}`);
  }
  if (!stored || homeroomOf(draftOf(stored)) !== homeroomOf(draft))
    await syncHomeroomToken(idSekolah, draft, homeroomOf(draft)).catch(warnOfToken);
  refreshAccounts();
  return { ...stored, ...change };
}

export async function toggleAccountBlock(idSekolah: string, account: Account): Promise<void> {
  const { username, role } = account;
  const wasBlocked = isBlocked(role);
  await changeRole(idSekolah, account, wasBlocked ? unblocked(role) : blocked(role));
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
  await changeRole(idSekolah, account, roleTextFor(account, roles));
  if (!isTeacher(roles) && account.wali_kelas && account.wali_kelas !== '-') {
    await updateRow('akun', { username: account.username, id_sekolah: idSekolah }, { wali_kelas: '-' });
    await syncHomeroomToken(idSekolah, draftOf(account), '').catch(warnOfToken);
  }
  refreshAccounts();
}

/** The staff record stays. So does the login, until a new account takes its name. */
export async function deleteAccount(
  id_sekolah: string,
  { username, ...shown }: Pick<Account, 'username'> & Partial<Pick<Account, 'nama' | 'role'>>,
): Promise<void> {
  await deleteRow('akun', { username, id_sekolah }, shown, GONE);
  void logActivity('DELETE', 'Kelola Akun', `Menghapus permanen akun @${username}`);
  refreshAccounts();
}
