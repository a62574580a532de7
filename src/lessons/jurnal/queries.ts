import { queryOptions, useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useOfflineStore } from '@/core/app/stores';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { readOfflineQueue } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type AttendanceMark, jurnalDateVariants } from './journalBody';
import { mergeJournals, queuedJournals } from './journalList';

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
  const queueCount = useOfflineStore(state => state.queueCount);
  const { data: queued = [] } = useQuery({
    queryKey: ['jurnal-antrean', id_sekolah, username, queueCount],
    networkMode: 'always',
    staleTime: 0,
    placeholderData: (previous?: Journal[]) => previous,
    queryFn: async () => queuedJournals(await readOfflineQueue(), id_sekolah, username),
  });

  const lastCount = useRef(queueCount);
  const { refetch } = stored;
  useEffect(() => {
    // What has left the queue stands in the school's list now.
    if (queueCount < lastCount.current) void refetch();
    lastCount.current = queueCount;
  }, [queueCount, refetch]);

  const isOffline = stored.fetchStatus === 'paused';
  const hasEntries = stored.data || (isOffline && queued.length > 0);
  return {
    data: hasEntries ? mergeJournals(queued, stored.data ?? []) : undefined,
    isError: stored.isError || (isOffline && !hasEntries),
    isFetching: stored.isFetching,
    refetch,
  };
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
