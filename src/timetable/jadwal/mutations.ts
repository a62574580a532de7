import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { storeRows } from '@/core/backend/writes';
import { enqueueOfflineWrite } from '@/core/offline/queue';
import type { TimetableScope } from '../slots';
import { REMINDERS } from './queries';

export type Outcome = 'saved' | 'queued';

const refresh = () => queryClient.invalidateQueries({ queryKey: [REMINDERS] });

/** Stores a note. */
export async function addReminder(
  scope: TimetableScope,
  username_guru: string,
  note: { id: string; kelas: string; teks: string },
): Promise<Outcome> {
  const row = { ...scope, ...note, username_guru, tanggal: new Date().toISOString() };
  if (!navigator.onLine) {
    await enqueueOfflineWrite({
      module: 'akademik',
      table: 'catatan_guru',
      action: 'insert',
      payload: [row],
    });
    return 'queued';
  }
  await storeRows('catatan_guru', [row], { isFixed: true });
  await refresh();
  return 'saved';
}

export async function deleteReminder(id_sekolah: string, id: string): Promise<Outcome> {
  if (!navigator.onLine) {
    const payload = { id, id_sekolah };
    await enqueueOfflineWrite({ module: 'akademik', table: 'catatan_guru', action: 'delete', payload });
    return 'queued';
  }
  try {
    const removal = supabase.from('catatan_guru').delete().match({ id, id_sekolah });
    changedRows(await removal.select('id'), 'Pengingat ini sudah dihapus.');
  } finally {
    await refresh();
  }
  return 'saved';
}
