/*
 * Brings the login roles of a member of staff in line with a new position, but only after the user
 * agrees. The account is looked up, the new roles are derived from its present ones, and the
 * difference is shown for confirmation. Each outcome resolves to a message for the caller to show;
 * failures of the lookup or the change reject.
 */
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import type { SessionUser } from '@/core/session/sessionRecord';
import { deriveSyncedRole } from '../staff/positionRoles';
import { isOwner, roleKeys } from '../staff/roleText';
import { changeRole, findStaffAccount } from '../staff/staffAccount';
import type { Holder } from './queries';

const NAMES: Record<string, string> = {
  kepsek: 'Kepala Sekolah',
  kepala_sekolah: 'Kepala Sekolah',
  admin_akademik: 'Admin Akademik',
  guru: 'Guru',
  sarpras: 'Sarpras',
};

/**
 * A role without an entry in NAMES is shown by its key.
 */
const named = (roles: readonly string[]) => roles.map(role => NAMES[role] ?? role).join(', ');

/** Offers to give the account of a member of staff the roles of the new position; resolves to what has become of it. */
export async function offerRoleSync(holder: Holder, position: string, user: SessionUser): Promise<string> {
  const account = await findStaffAccount(holder);
  if (!account) return 'Tugas berhasil diperbarui. (Akun login tidak ditemukan)';
  const next = deriveSyncedRole(account.role, position);
  const before = roleKeys(account.role);
  const after = roleKeys(next);
  // From guru to guru and kepala_sekolah, given is kepala_sekolah and taken is empty.
  const given = after.filter(role => !before.includes(role));
  const taken = before.filter(role => !after.includes(role));
  const kept = 'Tugas & Jabatan berhasil diperbarui (Hak Akses tetap).';
  // The database lets nobody but an owner change the own roles.
  const isRefused = account.username === user.username && !isOwner(user.role);
  // Roles are compared by membership, so a mere change of order asks nothing.
  if (isRefused || given.length + taken.length === 0) return kept;
  const { isConfirmed } = await dialogService.fire({
    title: 'Sinkronisasi Hak Akses?',
    html: (
      <>
        Jabatan struktural berubah. Apakah Anda ingin memperbarui Hak Akses (Role) login akun{' '}
        <b>{holder.nama}</b> juga?
        {given.length > 0 && (
          <span className="mt-2 block">
            Ditambahkan: <b>{named(given)}</b>
          </span>
        )}
        {taken.length > 0 && (
          <span className="mt-2 block">
            Dicabut: <b>{named(taken)}</b>
          </span>
        )}
      </>
    ),
    icon: 'question',
    showCancelButton: true,
    confirmButtonText: 'Ya, Perbarui Role',
    cancelButtonText: 'Lewati',
  });
  // Declining leaves the roles alone; the position itself was stored before this function was
  // called.
  if (!isConfirmed) return kept;
  // Awaited before the akun queries are invalidated, so that their refetch reads the new roles.
  await changeRole(holder.id_sekolah, account, next);
  void queryClient.invalidateQueries({ queryKey: ['akun'] });
  return 'Tugas & Hak Akses Akun berhasil disinkronkan!';
}
