import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { updateRow } from '@/core/backend/writes';
import { blocked, isBlocked, reachesAllSchools } from './roleText';

interface StaffMember {
  id: string;
  id_sekolah: string;
}

export interface StaffAccount {
  username: string;
  role: string | null;
}

/** The login account of a member of staff; null when there is none, and for accounts that reach every school. */
export async function findStaffAccount({ id }: StaffMember): Promise<StaffAccount | null> {
  const [found] = rowsOf(await supabase.rpc('akun_pegawai', { p_id: id }));
  return found && !reachesAllSchools(found.role) ? found : null;
}

const REFUSED =
  'Akun ini tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda. Muat ulang halaman untuk memeriksanya.';

/** Replaces an account's roles, unless somebody else has changed them since they were read: a block must hold. */
export const changeRole = (
  id_sekolah: string,
  { username, role }: StaffAccount,
  next: string,
): Promise<void> =>
  updateRow('akun', { username, id_sekolah }, { role: next }, { onlyIf: { role }, gone: REFUSED });

/** Resolves to the account that was found, if any: it is blocked now. */
export async function blockStaffAccount(member: StaffMember): Promise<StaffAccount | null> {
  const account = await findStaffAccount(member);
  if (account && !isBlocked(account.role))
    await changeRole(member.id_sekolah, account, blocked(account.role));
  return account;
}

export async function deleteStaffAccount(member: StaffMember): Promise<void> {
  const account = await findStaffAccount(member);
  if (!account) return;
  const removal = supabase.from('akun').delete();
  changedRows(
    await removal.match({ username: account.username, id_sekolah: member.id_sekolah }).select('username'),
    REFUSED,
  );
}
