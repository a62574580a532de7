/*
 * Writes announcements: adds, updates and deletes them. Saves go through sendWrite, which gets
 * both a description for the queue and a function that writes directly; a falsy answer means the
 * write was queued. Direct writes then have the lists read again, and updates and deletes are
 * logged.
 */
import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { failureOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow, updateRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { sendWrite } from '@/core/offline/queue';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Announcement, AnnouncementDraft } from './announcement';

/**
 * Matches by the beginning of the key, so ['pengumuman', idSekolah] is covered for whichever
 * school. Nobody waits for the reload.
 */
const refreshAnnouncements = () => void queryClient.invalidateQueries({ queryKey: ['pengumuman'] });

const QUEUE = { module: 'pengumuman', table: 'pengumuman' } as const;

/** Stores a new announcement, or what was changed in a `stored` one, in the name of whoever saves it. */
export async function saveAnnouncement(
  draft: AnnouncementDraft,
  stored: AnnouncementDraft | null,
  { id_sekolah, username, nama }: SessionUser,
): Promise<'queued' | 'created' | 'updated'> {
  const author = { pembuat_id: username, pembuat_nama: nama };
  // Both must match, so a write can't reach a row of another school.
  const key = { id: draft.id, id_sekolah };
  if (!stored) {
    const row = { ...draft, ...author, id_sekolah };
    const add = async () => {
      // An upsert, so that sending the same id again overwrites the row instead of failing as a
      // duplicate.
      const reply = await supabase.from('pengumuman').upsert(row);
      if (reply.error)
        throw failureOf(reply, 'Pengumuman tidak dapat disimpan. Muat ulang halaman, lalu coba lagi.');
      return true;
    };
    if (!(await sendWrite({ ...QUEUE, action: 'insert', payload: [row] }, add))) return 'queued';
    refreshAnnouncements();
    return 'created';
  }
  // Leaves untouched fields out: if the title alone was edited, the change holds judul and the two
  // author fields, and a colleague's new text survives.
  const change = { ...changedFields(stored, draft), ...author };
  const update = async () => {
    // A colleague may have deleted it meanwhile: then the list must lose it too.
    await updateRow('pengumuman', key, change, {
      filledFrom: stored,
      gone: 'Pengumuman tidak dapat diperbarui. Muat ulang halaman, lalu coba lagi.',
    }).finally(refreshAnnouncements);
    return true;
  };
  const write = { ...QUEUE, action: 'update', payload: change, matchQuery: key, about: draft.judul } as const;
  // A queued update is not logged here, and a failed one throws before the log is reached.
  if (!(await sendWrite(write, update))) return 'queued';
  void logActivity('UPDATE', 'Pengumuman', `Memperbarui pengumuman: ${draft.judul}`);
  return 'updated';
}

export async function deleteAnnouncement({ id, id_sekolah, updated_at }: Announcement): Promise<void> {
  const gone = 'Pengumuman tidak dapat dihapus. Muat ulang halaman, lalu coba lagi.';
  // The list is reloaded after a failure too, since the row may have changed or gone.
  await deleteRow('pengumuman', { id, id_sekolah }, { updated_at }, gone).finally(refreshAnnouncements);
  void logActivity('DELETE', 'Pengumuman', `Menghapus pengumuman ID ${id}`);
}
