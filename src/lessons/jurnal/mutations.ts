import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { askBeforeReplacing } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { localDate } from '@/core/lib/dates';
import { activePeriod } from '@/core/lib/period';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { sendWrite } from '@/core/offline/queue';
import type { SessionUser } from '@/core/session/sessionRecord';
import { buildMateriKegiatan, type JournalBody, parseMateriKegiatan } from '../shared/journalBody';
import { JOURNAL_COLUMNS, type TeachingJournalEntry } from './queries';

export type NewJournal = RowOf<'jurnal_akademik'>;

/** The entry of a lesson held today. Its key is made here, so that a copy sent later updates it. */
export function newJournal(
  teacher: SessionUser,
  lesson: { kelas: string; mapel: string },
  materi_kegiatan: string,
): NewJournal {
  return {
    id_jurnal: `JRN_${Date.now()}${Math.floor(Math.random() * 1000)}`,
    tanggal: localDate(),
    nama_guru: teacher.nama,
    username_guru: teacher.username,
    mata_pelajaran: lesson.mapel,
    kelas: lesson.kelas,
    materi_kegiatan,
    id_sekolah: teacher.id_sekolah,
    ...activePeriod(teacher),
  };
}

const refreshJournals = () => void queryClient.invalidateQueries({ queryKey: ['jurnal'] });

/** Where a saved entry went: to the school, or onto this device because there was no connection or a weak one. */
export type JournalOutcome = 'online' | 'offline' | 'offline-fallback';

/**
 * Stores a new entry; without a connection, or when `patienceMs` pass without an answer, it waits on the device. An
 * answer that was merely late does no harm: the copy sent afterwards has the same key.
 */
export async function saveJournal(entry: NewJournal, patienceMs?: number): Promise<JournalOutcome> {
  const wasOnline = navigator.onLine;
  const send = async (rows: NewJournal[]) => {
    const patience = patienceMs ? AbortSignal.timeout(patienceMs) : undefined;
    const request = supabase.from('jurnal_akademik').insert(rows);
    const reply = await (patience ? request.abortSignal(patience) : request);
    // The key is this entry's own: another tab has found it waiting here, and sent it first.
    if (reply.error?.code !== '23505') rowsOf(reply);
    return true;
  };
  const isThere = await sendWrite(
    { module: 'akademik', table: 'jurnal_akademik', action: 'insert', payload: [entry] },
    rows => send(rows as NewJournal[]),
    { waits: 'lost' },
  );
  refreshJournals();
  return isThere ? 'online' : wasOnline ? 'offline-fallback' : 'offline';
}

/**
 * Stores the parts that were changed in an entry, beside what its author has written on another device meanwhile, and
 * returns it; only the author's login name reaches it.
 */
export async function updateJournal(
  entry: TeachingJournalEntry,
  draft: JournalBody,
): Promise<TeachingJournalEntry> {
  const { id_jurnal, id_sekolah, username_guru } = entry;
  const key = { id_jurnal, id_sekolah, username_guru };
  const heard = <Reply extends { error: unknown }>(reply: Reply): Reply => {
    if (reply.error && isNetworkError(reply.error))
      throw new Error('Perlu koneksi internet untuk menyimpan perubahan jurnal.');
    return reply;
  };
  const shown = parseMateriKegiatan(entry.materi_kegiatan);
  const change = changedFields(shown, draft);
  const write = (text: JournalBody) => ({ materi_kegiatan: buildMateriKegiatan(text) });
  const send = async () => {
    const look = supabase.from('jurnal_akademik').select('materi_kegiatan').match(key);
    const [stored] = rowsOf(heard(await look));
    const newest = parseMateriKegiatan((stored ?? entry).materi_kegiatan);
    await askBeforeReplacing(newest, shown, change, entry);
    const update = supabase
      .from('jurnal_akademik')
      .update(write({ ...newest, ...change }))
      .match(key);
    return changedRows<TeachingJournalEntry>(
      heard(await update.select(JOURNAL_COLUMNS)),
      'Terjadi kesalahan saat memperbarui jurnal. Muat ulang halaman, lalu coba lagi.',
    )[0]!;
  };
  const payload = write({ ...shown, ...change });
  const about = `${entry.kelas} · ${entry.mata_pelajaran}`;
  const changed = await sendWrite(
    { module: 'akademik', table: 'jurnal_akademik', action: 'update', payload, matchQuery: key, about },
    send,
    { waits: 'never' },
  );
  refreshJournals();
  return changed!;
}
