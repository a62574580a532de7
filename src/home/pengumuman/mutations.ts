import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { type BackendError, changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { enqueueOfflineWrite } from '@/core/offline/queue';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Announcement, AnnouncementDraft } from './announcement';

type AnnouncementRow = RowOf<'pengumuman'>;

/** What the backend said, or else what could not be done. */
function failure(error: BackendError, fallback: string): Error {
  return new Error(
    isNetworkError(error) ? `${fallback} Periksa koneksi internet.` : error.message || fallback,
  );
}

const refreshAnnouncements = () => void queryClient.invalidateQueries({ queryKey: ['pengumuman'] });

function checkChanged(reply: Parameters<typeof changedRows>[0], fallback: string): void {
  if (reply.error) throw failure(reply.error, fallback);
  // Nothing changed either when a colleague has deleted it meanwhile: then the list must lose it too.
  refreshAnnouncements();
  changedRows(reply, fallback);
}

/** Keeps an announcement on the device until there is a connection. */
async function queueAnnouncement(id: string | null, row: AnnouncementRow): Promise<void> {
  const target = { module: 'pengumuman', table: 'pengumuman' } as const;
  await enqueueOfflineWrite(
    id
      ? { ...target, action: 'update', payload: row, matchQuery: { id, id_sekolah: row.id_sekolah } }
      : // With a key of its own it stays one announcement when an answer is lost and it is sent again.
        { ...target, action: 'insert', payload: [{ ...row, id: crypto.randomUUID?.() }] },
  );
}

/** Stores what the form holds, in the name of whoever saves it. */
export async function saveAnnouncement(
  { id, ...draft }: AnnouncementDraft,
  { id_sekolah, username, nama }: SessionUser,
): Promise<'queued' | 'created' | 'updated'> {
  const row = { ...draft, id_sekolah, pembuat_id: username, pembuat_nama: nama };
  if (!navigator.onLine) {
    await queueAnnouncement(id, row);
    return 'queued';
  }
  if (id) {
    const reply = await supabase.from('pengumuman').update(row).match({ id, id_sekolah }).select('id');
    checkChanged(reply, 'Pengumuman tidak dapat diperbarui.');
    void logActivity('UPDATE', 'Pengumuman', `Memperbarui pengumuman: ${row.judul}`);
  } else {
    const { error } = await supabase.from('pengumuman').insert(row);
    if (error) throw failure(error, 'Pengumuman tidak dapat disimpan.');
    refreshAnnouncements();
  }
  return id ? 'updated' : 'created';
}

export async function deleteAnnouncement({ id, id_sekolah }: Announcement): Promise<void> {
  const reply = await supabase.from('pengumuman').delete().match({ id, id_sekolah }).select('id');
  checkChanged(reply, 'Pengumuman tidak dapat dihapus.');
  void logActivity('DELETE', 'Pengumuman', `Menghapus pengumuman ID ${id}`);
}
