import { updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';

const gone =
  'Data pegawai tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda. Muat ulang halaman untuk memeriksanya.';

/** Stores what differs from the record that the form began with: a colleague's work on the same person stays. */
export function updateStaff<Stored extends { id: string; id_sekolah: string }>(
  stored: Stored,
  next: { [Column in keyof Stored]?: Stored[Column] | undefined },
): Promise<void> {
  const { id, id_sekolah } = stored;
  // The rest may be older here than what was sent from another form without an answer.
  const filledFrom = Object.fromEntries(Object.entries(stored).filter(([column]) => column in next));
  return updateRow('pegawai', { id, id_sekolah }, changedFields(stored, next), { filledFrom, gone });
}
