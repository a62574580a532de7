/*
 * Writes and deletes teacher notes through the offline queue and tells the caller whether the
 * change reached the server or waits on the device. After a change the cached note lists are
 * marked stale, so that open screens load them again.
 */
import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { sendWrite } from '@/core/offline/queue';
import { sendRows } from '@/core/offline/sendRows';
import type { TimetableScope } from '../slots';
import { REMINDERS } from './queries';

export type Outcome = 'saved' | 'queued';

/**
 * The key is a prefix: it matches the note lists of all schools, teachers and semesters in the
 * cache.
 */
const refresh = () => queryClient.invalidateQueries({ queryKey: [REMINDERS] });

/** Stores a note. */
export async function addReminder(
  scope: TimetableScope,
  username_guru: string,
  note: { id: string; kelas: string; teks: string },
): Promise<Outcome> {
  // The time is taken now, so a note that waits in the queue keeps the moment it was written.
  const row = { ...scope, ...note, username_guru, tanggal: new Date().toISOString() };
  if (await sendRows('akademik', 'catatan_guru', [row])) return 'queued';
  await refresh();
  return 'saved';
}

/**
 * The list is refreshed however the deletion ends, so a note that someone else has already removed
 * disappears as well.
 */
export async function deleteReminder(id_sekolah: string, id: string): Promise<Outcome> {
  const payload = { id, id_sekolah };
  const remove = async () => {
    const removal = supabase.from('catatan_guru').delete().match(payload);
    return changedRows(await removal.select('id'), 'Pengingat ini sudah dihapus.');
  };
  const write = { module: 'akademik', table: 'catatan_guru', action: 'delete', payload } as const;
  try {
    // Mind the opposite sense: a truthy sendWrite means saved, while a truthy sendRows above means
    // queued.
    return (await sendWrite(write, remove)) ? 'saved' : 'queued';
  } finally {
    await refresh();
  }
}
