import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';

const GONE = 'Data pegawai tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda.';

/** Stores what differs from the record that the form began with: a colleague's work on the same person stays. */
export async function updateStaff<Stored extends { id: string; id_sekolah: string }>(
  stored: Stored,
  next: { [Column in keyof Stored]?: Stored[Column] | undefined },
): Promise<void> {
  const columns = Object.keys(next) as (keyof Stored)[];
  const changed = columns.filter(column => (next[column] ?? '') !== (stored[column] ?? ''));
  if (changed.length === 0) return;
  const change: object = Object.fromEntries(changed.map(column => [column, next[column]]));
  const { id, id_sekolah } = stored;
  changedRows(await supabase.from('pegawai').update(change).match({ id, id_sekolah }).select('id'), GONE);
}
