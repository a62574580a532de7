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
  return updateRow('pegawai', { id, id_sekolah }, changedFields(stored, next), { filledFrom: stored, gone });
}
