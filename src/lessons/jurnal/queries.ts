import { keepPreviousData, queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { chunked, readPage, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { addDays, dateVariants, localDate } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import { useOfflineQueue } from '@/core/offline/queueStore';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type AttendanceMark, jurnalDateVariants } from '../shared/journalBody';
import {
  ALL,
  filterJournals,
  filterOptions,
  findTodaysJournal,
  type JournalFilter,
  type JournalLesson,
  mergeJournals,
  monthPatterns,
  queuedJournals,
} from './journalList';

export const JOURNAL_COLUMNS =
  'id_jurnal,id_sekolah,username_guru,tanggal,kelas,mata_pelajaran,materi_kegiatan,created_at';

export type TeachingJournalEntry = Pick<
  Database['public']['Tables']['jurnal_akademik']['Row'],
  | 'id_jurnal'
  | 'id_sekolah'
  | 'username_guru'
  | 'tanggal'
  | 'kelas'
  | 'mata_pelajaran'
  | 'materi_kegiatan'
  | 'created_at'
> & {
  /** Written without a connection; still waits on this device. */
  isPendingSync?: boolean;
};

/** The teacher's stored entries that a filter lets through, newest first. */
function chosenJournals({ id_sekolah, username }: SessionUser, filter: JournalFilter, count?: 'exact') {
  const { cari, bulan, kelas, mapel } = filter;
  let rows = supabase
    .from('jurnal_akademik')
    .select(JOURNAL_COLUMNS, { count })
    .eq('id_sekolah', id_sekolah)
    .eq('username_guru', username);
  if (kelas !== ALL) rows = rows.eq('kelas', kelas);
  if (mapel !== ALL) rows = rows.eq('kunci_mapel', subjectKey(mapel));
  if (bulan !== ALL) rows = rows.or(anyOf(monthPatterns(bulan).map(days => ['tanggal', 'like', days])));
  if (cari) {
    const text = `%${escapePattern(cari)}%`;
    const columns = ['kelas', 'mata_pelajaran', 'materi_kegiatan'];
    rows = rows.or(anyOf(columns.map(column => [column, 'ilike', text])));
  }
  return rows.order('created_at', { ascending: false }).order('id_jurnal');
}

export const PAGE_SIZE = 10;

const journalPage = (teacher: SessionUser, filter: JournalFilter, page: number) =>
  queryOptions({
    queryKey: ['jurnal', teacher.id_sekolah, teacher.username, filter, page],
    placeholderData: keepPreviousData,
    queryFn: async () => {
      const { rows, total } = await readPage(chosenJournals(teacher, filter, 'exact'), page, PAGE_SIZE);
      return { entries: rows as TeachingJournalEntry[], total };
    },
  });

function useQueuedJournals(
  { id_sekolah, username }: SessionUser,
  filter: JournalFilter,
): TeachingJournalEntry[] {
  return filterJournals(queuedJournals(useOfflineQueue(), id_sekolah, username), filter);
}

/** A page of the teacher's own journal; what waits on this device stands above the first. */
export function useJournalPage(teacher: SessionUser, filter: JournalFilter, page: number) {
  const stored = useQuery(journalPage(teacher, filter, page));
  const queued = useQueuedJournals(teacher, filter);
  const known = stored.data ?? (stored.isPaused && queued.length > 0 ? { entries: [], total: 0 } : undefined);
  const entries = known && (page === 1 ? mergeJournals(queued, known.entries) : known.entries);
  return { ...stored, data: entries && { entries, total: known.total } };
}

/** What the filters offer: the months, classes and subjects that the journal holds. */
export const journalOptions = ({ id_sekolah, username }: SessionUser) =>
  queryOptions({
    queryKey: ['jurnal', id_sekolah, username, 'pilihan'],
    queryFn: async () =>
      filterOptions(
        rowsOf(
          await supabaseFetchAll(
            supabase
              .from('jurnal_akademik')
              .select('id_jurnal,tanggal,kelas,mata_pelajaran')
              .eq('id_sekolah', id_sekolah)
              .eq('username_guru', username)
              .order('created_at', { ascending: false })
              .order('id_jurnal'),
          ),
        ),
      ),
  });

/** Every entry that a filter lets through, for paper: read anew each time that it is wanted. */
export function useJournalsToPrint(teacher: SessionUser, filter: JournalFilter, isWanted: boolean) {
  const stored = useQuery({
    queryKey: ['jurnal_export', teacher.id_sekolah, teacher.username, filter],
    enabled: isWanted,
    staleTime: 0,
    gcTime: 0,
    queryFn: async () =>
      rowsOf(await supabaseFetchAll(chosenJournals(teacher, filter))) as TeachingJournalEntry[],
  });
  const queued = useQueuedJournals(teacher, filter);
  return {
    ...stored,
    data: stored.isFetching ? undefined : stored.data && mergeJournals(queued, stored.data),
  };
}

const PATIENCE_MS = 5000;

/** The teacher's entry of a lesson held today, as the school has it; no answer counts as none. */
async function readTodaysJournal(
  { id_sekolah, username }: SessionUser,
  lesson: JournalLesson,
): Promise<TeachingJournalEntry | undefined> {
  if (!navigator.onLine) return undefined;
  const today = localDate();
  const { data } = await supabase
    .from('jurnal_akademik')
    .select(JOURNAL_COLUMNS)
    .match({ id_sekolah, username_guru: username, kelas: lesson.kelas })
    .eq('kunci_mapel', subjectKey(lesson.mapel))
    // Another device may still write the day in universal time.
    .in('tanggal', [...dateVariants(today), addDays(today, -1)])
    .order('created_at', { ascending: false })
    .abortSignal(AbortSignal.timeout(PATIENCE_MS));
  return findTodaysJournal(data ?? [], lesson);
}

/** Whether the teacher has written today's journal of a lesson. */
export const hasJournal = async (teacher: SessionUser, lesson: JournalLesson): Promise<boolean> =>
  (await readTodaysJournal(teacher, lesson)) !== undefined;

/** Today's entry of a lesson, wherever it is: on this device, on a page that was read, or only at the school. */
export async function findJournal(
  teacher: SessionUser,
  lesson: JournalLesson,
): Promise<TeachingJournalEntry | undefined> {
  const { id_sekolah, username } = teacher;
  const pages = queryClient.getQueriesData<{ entries?: TeachingJournalEntry[] }>({
    queryKey: ['jurnal', id_sekolah, username],
  });
  const known = [
    ...queuedJournals(useOfflineQueue.getState(), id_sekolah, username),
    ...pages.flatMap(([, page]) => page?.entries ?? []),
  ];
  return findTodaysJournal(known, lesson) ?? (await readTodaysJournal(teacher, lesson));
}

type Marks = ReadonlyMap<string, AttendanceMark[]>;

async function readSomeMarks(
  entries: readonly TeachingJournalEntry[],
): Promise<[id: string, marks: AttendanceMark[]][]> {
  const marks = rowsOf(
    await supabaseFetchAll(
      supabase
        .from('absensi')
        .select('nama,status,kelas,mapel,tanggal')
        .eq('id_sekolah', entries[0]!.id_sekolah)
        .in('kelas', [...new Set(entries.map(({ kelas }) => kelas ?? ''))])
        .in('kunci_mapel', [...new Set(entries.map(({ mata_pelajaran }) => subjectKey(mata_pelajaran)))])
        .in('hari', [...new Set(entries.flatMap(jurnalDateVariants))])
        .order('nama')
        .order('id'),
    ),
  );
  const byLesson = groupBy(marks, ({ kelas, mapel, tanggal }) =>
    JSON.stringify([kelas, subjectKey(mapel), tanggal]),
  );
  return entries.map(entry => {
    const { id_jurnal, kelas, mata_pelajaran } = entry;
    const found = jurnalDateVariants(entry).flatMap(
      tanggal => byLesson.get(JSON.stringify([kelas, subjectKey(mata_pelajaran), tanggal])) ?? [],
    );
    return [id_jurnal, found];
  });
}

/** As many as fit into the address of one request. */
const LESSONS_AT_ONCE = 40;

/** The marks of the lessons that these entries are about, by the id of the entry. */
export async function readLessonMarks(entries: readonly TeachingJournalEntry[]): Promise<Marks> {
  return new Map((await Promise.all(chunked(entries, LESSONS_AT_ONCE).map(readSomeMarks))).flat());
}

export const lessonMarks = (entry: TeachingJournalEntry) =>
  queryOptions({
    queryKey: [
      'absensi_jurnal',
      entry.id_sekolah,
      entry.kelas,
      entry.mata_pelajaran,
      jurnalDateVariants(entry)[0],
    ],
    // Without a connection it fails at once, and the counts kept in the entry take its place.
    networkMode: 'always',
    retry: false,
    queryFn: async () => (await readLessonMarks([entry])).get(entry.id_jurnal) ?? [],
  });
