import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { getActiveSemester, getActiveTahunAjaran } from '@/core/lib/period';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { enqueueOfflineWrite } from '@/core/offline/queue';
import type { SessionUser } from '@/core/session/sessionRecord';
import { journalDay } from './journalBody';

export type NewJournal = RowOf<'jurnal_akademik'>;

/** The entry of a lesson held today. Its key is made here, so that a copy sent later updates it. */
export function newJournal(
  teacher: SessionUser,
  lesson: { kelas: string; mapel: string },
  materi_kegiatan: string,
): NewJournal {
  return {
    id_jurnal: `JRN_${Date.now()}${Math.floor(Math.random() * 1000)}`,
    tanggal: journalDay(),
    nama_guru: teacher.nama,
    username_guru: teacher.username,
    mata_pelajaran: lesson.mapel,
    kelas: lesson.kelas,
    materi_kegiatan,
    id_sekolah: teacher.id_sekolah,
    tahun_ajaran: getActiveTahunAjaran(teacher),
    semester: getActiveSemester(teacher),
  };
}

const refreshJournals = () => void queryClient.invalidateQueries({ queryKey: ['jurnal'] });

export async function insertJournal(entry: NewJournal): Promise<void> {
  rowsOf(await supabase.from('jurnal_akademik').insert([entry]));
  refreshJournals();
}

/** Keeps the entry on the device until there is a connection. */
export async function queueJournal(entry: NewJournal): Promise<void> {
  await enqueueOfflineWrite({
    module: 'akademik',
    table: 'jurnal_akademik',
    action: 'insert',
    payload: [entry],
  });
  refreshJournals();
}

export interface JournalKey {
  id_jurnal: string;
  id_sekolah: string;
  username_guru: string;
}

/** Stores the new text of an entry; only its author's login name reaches it. */
export async function updateJournal(key: JournalKey, materi_kegiatan: string): Promise<void> {
  const reply = await supabase
    .from('jurnal_akademik')
    .update({ materi_kegiatan })
    .match(key)
    .select('id_jurnal');
  if (reply.error && isNetworkError(reply.error)) {
    throw new Error('Perlu koneksi internet untuk menyimpan perubahan jurnal.');
  }
  changedRows(reply, 'Terjadi kesalahan saat memperbarui jurnal.');
  refreshJournals();
}
