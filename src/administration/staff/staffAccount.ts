import { supabase } from '@/core/backend/client';
import { anyOf } from '@/core/backend/filters';
import { changedRows, countOf, rowsOf } from '@/core/backend/paged';
import { updateRow } from '@/core/backend/writes';
import { blocked, isBlocked, reachesAllSchools } from './roleText';

interface StaffMember {
  id_sekolah: string;
  nip_nik: string | null;
  nama: string;
}

export interface StaffAccount {
  username: string;
  role: string | null;
}

/**
 * The login account of a member of staff: the one that bears the staff number, else the only one of this name, as long
 * as no colleague has the same name. Null when there is none, and for accounts that reach every school.
 */
export async function findStaffAccount({
  id_sekolah,
  nip_nik,
  nama,
}: StaffMember): Promise<StaffAccount | null> {
  const accounts = rowsOf(
    await supabase
      .from('akun')
      .select('username,nama,role')
      .eq('id_sekolah', id_sekolah)
      .or(anyOf([['nama', 'eq', nama], ...(nip_nik ? [['username', 'eq', nip_nik] as const] : [])]))
      .order('username'),
  );
  let found = accounts.find(({ username }) => username === nip_nik);
  if (!found && accounts.length === 1) {
    const sameName = supabase.from('pegawai').select('id', { count: 'exact', head: true });
    if (countOf(await sameName.match({ id_sekolah, nama })) <= 1) found = accounts[0];
  }
  return found && !reachesAllSchools(found.role) ? found : null;
}

const REFUSED = 'Akun ini tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda.';

/** Replaces an account's roles, unless somebody else has changed them since they were read: a block must hold. */
export const changeRole = (
  id_sekolah: string,
  { username, role }: StaffAccount,
  next: string,
): Promise<void> =>
  updateRow('akun', { username, id_sekolah }, { role: next }, { shown: { role }, gone: REFUSED });

export async function blockStaffAccount(member: StaffMember): Promise<void> {
  const account = await findStaffAccount(member);
  if (account && !isBlocked(account.role))
    await changeRole(member.id_sekolah, account, blocked(account.role));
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
