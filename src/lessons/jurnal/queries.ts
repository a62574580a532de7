import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { useOfflineQueue } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type AttendanceMark, journalDay, jurnalDateVariants } from './journalBody';
import { type JournalLesson, mergeJournals, queuedJournals } from './journalList';

export type Journal = Database['public']['Tables']['jurnal_akademik']['Row'] & {
  /** Written without a connection; still waits on this device. */
  isPendingSync?: boolean;
};

const storedJournals = (idSekolah: string, username: string) =>
  queryOptions({
    queryKey: ['jurnal', idSekolah, username],
    queryFn: async (): Promise<Journal[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('jurnal_akademik')
            .select('*')
            .eq('id_sekolah', idSekolah)
            .eq('username_guru', username)
            .order('created_at', { ascending: false })
            .order('id_jurnal'),
        ),
      ),
  });

/** The teacher's own journal: what waits on this device, then what the school has. */
export function useJournals({ id_sekolah, username }: SessionUser) {
  const stored = useQuery(storedJournals(id_sekolah, username));
  const queued = queuedJournals(useOfflineQueue(), id_sekolah, username);
  const known = stored.data ?? (stored.isPaused && queued.length > 0 ? [] : undefined);
  return { ...stored, data: known && mergeJournals(queued, known) };
}

const PATIENCE_MS = 5000;

/** Whether the teacher has written today's journal of a lesson; no answer counts as no. */
export async function hasJournal(
  { id_sekolah, username }: SessionUser,
  { kelas, mapel }: JournalLesson,
): Promise<boolean> {
  if (!navigator.onLine) return false;
  const { data } = await supabase
    .from('jurnal_akademik')
    .select('id_jurnal')
    .match({ id_sekolah, username_guru: username, kelas, mata_pelajaran: mapel, tanggal: journalDay() })
    .abortSignal(AbortSignal.timeout(PATIENCE_MS))
    .maybeSingle();
  return data !== null;
}

type Lesson = Pick<Journal, 'id_sekolah' | 'kelas' | 'mata_pelajaran' | 'tanggal'>;

/** The marks of the lesson that an entry is about. */
export async function readLessonMarks(lesson: Lesson): Promise<AttendanceMark[]> {
  return rowsOf(
    await supabase
      .from('absensi')
      .select('nama,status')
      .eq('id_sekolah', lesson.id_sekolah)
      .eq('kelas', lesson.kelas ?? '')
      .eq('mapel', lesson.mata_pelajaran ?? '')
      .in('tanggal', jurnalDateVariants(lesson.tanggal ?? ''))
      .order('nama')
      .order('id'),
  );
}

export const lessonMarks = ({ id_sekolah, kelas, mata_pelajaran, tanggal }: Lesson) =>
  queryOptions({
    queryKey: ['absensi_jurnal', id_sekolah, kelas, mata_pelajaran, tanggal],
    // Without a connection it fails at once, and the counts kept in the entry take its place.
    networkMode: 'always',
    retry: false,
    queryFn: () => readLessonMarks({ id_sekolah, kelas, mata_pelajaran, tanggal }),
  });
