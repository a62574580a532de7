/*
 * Gathers the facts behind the notices with one query per table and keeps them current. The user's
 * role decides which sources are read; each delivers only its own part of `NoticeFacts`, and the
 * parts are merged into one object, so two sources must not fill the same field. The table's name
 * ties everything together: it identifies the source, stands second in its query key and is what a
 * live change is translated into when the source has to be read again.
 */
import { useIsRestoring, useQueries } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import { chunked, countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { AROUND_THE_WORK, queryClient } from '@/core/backend/queryClient';
import { listenToChanges } from '@/core/backend/realtime';
import { dateVariants, localDate } from '@/core/lib/dates';
import { readRolls } from '@/core/lib/dayRoll';
import { useToday } from '@/core/lib/useToday';
import type { SessionUser } from '@/core/session/sessionRecord';
import { freeDay } from '@/timetable/shared/freeDay';
import { ownHomework } from '@/timetable/shared/homework';
import type { NoticeFacts } from './notices';
import { officeRole } from './officeRole';

const MINUTE = 60_000;

/**
 * Comes first in the key of each source, so that this element alone addresses all of them.
 */
const NOTICES_KEY = 'layout-notices';

interface NoticeSource {
  /** The table whose changes make the answer old. */
  table: string;
  /**
   * An empty object means "read, and nothing to tell"; that differs from a query that has no data
   * yet.
   */
  read: () => Promise<NoticeFacts>;
  /**
   * Milliseconds until the answer counts as stale; one minute when left out.
   */
  fresh?: number;
}

/** Nobody is behind with anything on a day without school. */
const isFree = async (record: SessionUser) =>
  (await queryClient.fetchQuery(freeDay(record, localDate()))) !== null;

/**
 * Damage reports belong to no period and are read even while the school year or the semester is
 * unset. The other sources join only once both are there.
 */
function leaderSources(record: SessionUser): NoticeSource[] {
  const { id_sekolah, tahun_ajaran, semester } = record;
  const sources: NoticeSource[] = [
    {
      table: 'inventaris_laporan_kerusakan',
      read: async () => {
        // One request answers two questions: the limit cuts the rows to the newest, while the
        // exact count still covers every pending report. With 8 pending, one row and the number 8
        // come back.
        const newest = await supabase
          .from('inventaris_laporan_kerusakan')
          .select('nama_aset,nama_pelapor', { count: 'exact' })
          .eq('id_sekolah', id_sekolah)
          .eq('status', 'pending')
          .order('created_at', { ascending: false })
          .limit(1);
        return { damageReport: rowsOf(newest)[0], damageReports: countOf(newest) };
      },
    },
  ];
  if (!tahun_ajaran || !semester) return sources;
  return [
    ...sources,
    {
      table: 'absensi',
      // A whole school's lessons of the day: worth reading again now and then, not with every notice.
      fresh: 5 * MINUTE,
      read: async () => {
        const { recorded, expected } = await readRolls(id_sekolah, localDate());
        // The calendar is asked only when no roll at all was recorded, since a single one already
        // shows that there is school today. With 9 of 12 recorded the answer is 3; with 0 of 12 on
        // a free day nothing is told.
        if (recorded === 0 && (await isFree(record))) return {};
        return { classesWithoutAttendance: expected - recorded };
      },
    },
    {
      table: 'absensi_guru',
      // `head` fetches the count without any rows. The pattern takes each status that begins with
      // "Pending", in upper or lower case.
      read: async () => ({
        leaveRequests: countOf(
          await supabase
            .from('absensi_guru')
            .select('id', { count: 'exact', head: true })
            .eq('id_sekolah', id_sekolah)
            .eq('tahun_ajaran', tahun_ajaran)
            .eq('semester', semester)
            .ilike('status', 'Pending%'),
        ),
      }),
    },
  ];
}

/**
 * Reads the homework that is due within a day and counts the confirmed parents' signatures that
 * the teacher has not looked at. `ofAll` widens both from the user's own homework to the whole
 * school's.
 */
async function readHomework(record: SessionUser, ofAll: boolean) {
  const { id_sekolah } = record;
  // Builds a new query at each call: filters change the builder they are called on, and two
  // different readings start from here. `waiting` is a function for the same reason, as each chunk
  // adds its own ids.
  const homework = () => {
    const items = supabase.from('tugas_pr').select('id,judul,kelas_id').eq('id_sekolah', id_sekolah);
    return ofAll ? items : items.or(ownHomework(record));
  };
  const waiting = () =>
    supabase
      .from('tugas_konfirmasi_ortu')
      .select('id', { count: 'exact', head: true })
      .eq('id_sekolah', id_sekolah)
      .eq('is_confirmed', true)
      .eq('status_guru', 'belum_diperiksa');
  // Taken once, so that both ends of the window rest on the same instant and lie exactly 24 hours
  // apart.
  const now = Date.now();
  const [due, own] = await Promise.all([
    homework()
      .gte('deadline', new Date(now).toISOString())
      .lte('deadline', new Date(now + 24 * 60 * MINUTE).toISOString())
      .order('deadline')
      .order('id'),
    // A year of the whole school's homework would take dozens of requests at each parent's signature.
    ofAll ? null : supabaseFetchAll(homework().order('id')),
  ]);
  // With `ofAll` a single count without ids covers the school. Otherwise the ids are spread over
  // several requests; a signature row has one `tugas_id` and so is counted in one chunk only,
  // which allows the sum below: chunks with 3 and 1 give 4.
  const signOffs = await Promise.all(
    own ? chunked(rowsOf(own).map(({ id }) => id)).map(ids => waiting().in('tugas_id', ids)) : [waiting()],
  );
  return { dueHomework: rowsOf(due), signOffs: signOffs.reduce((sum, reply) => sum + countOf(reply), 0) };
}

/**
 * `leads` matters to the homework source alone: somebody who leads and teaches gets the whole
 * school's homework there.
 */
function teacherSources(record: SessionUser, leads: boolean): NoticeSource[] {
  const { id_sekolah, username, nama } = record;
  return [
    {
      table: 'jurnal_akademik',
      read: async () => {
        // On a free day the count is left out instead of being reported as 0, because a known 0 is
        // what raises the notice of the empty journal.
        if (await isFree(record)) return {};
        const entries = supabase
          .from('jurnal_akademik')
          .select('id_jurnal', { count: 'exact', head: true })
          .eq('id_sekolah', id_sekolah)
          .eq('username_guru', username)
          .in('tanggal', dateVariants(localDate()));
        return { journalEntries: countOf(await entries) };
      },
    },
    {
      table: 'panggilan_siswa',
      read: async () => ({
        calls: rowsOf(
          await supabase
            .from('panggilan_siswa')
            .select('id,nama_siswa,kelas,alasan_panggilan,waktu')
            .eq('id_sekolah', id_sekolah)
            .eq('guru_target', nama)
            .eq('tanggal', localDate())
            .order('id', { ascending: false }),
        ),
      }),
    },
    { table: 'tugas_pr', read: () => readHomework(record, leads) },
  ];
}

/**
 * Each table may occur only once in this list, since nothing else tells the query keys of one user
 * apart. A user who both leads and teaches gets both sets.
 */
function noticeSources(record: SessionUser): NoticeSource[] {
  const { leads, teaches } = officeRole(record.role);
  return [
    {
      table: 'pengumuman',
      read: async () => ({
        announcements: rowsOf(
          await supabase
            .from('pengumuman')
            .select('id,judul,isi,target_level,link_url,created_at')
            .eq('id_sekolah', record.id_sekolah)
            .eq('is_for_guru', true)
            .eq('status', 'AKTIF')
            .order('created_at', { ascending: false }),
        ),
      }),
    },
    ...(leads ? leaderSources(record) : []),
    ...(teaches ? teacherSources(record, leads) : []),
  ];
}

/** Each source is read by itself: one that fails takes nothing else away, and a change reads only its own again. */
export function useNoticeFacts(record: SessionUser) {
  const { id_sekolah, username, tahun_ajaran, semester, role } = record;
  // Part of the key: with a new date the sources are read anew instead of showing yesterday's
  // answers.
  const today = useToday();
  // Until the device's copies are back, no reading has begun.
  const isRestoring = useIsRestoring();
  return useQueries({
    queries: noticeSources(record).map(({ table, read, fresh = MINUTE }) => ({
      queryKey: [NOTICES_KEY, table, id_sekolah, username, role, tahun_ajaran, semester, today],
      ...AROUND_THE_WORK,
      queryFn: read,
      enabled: Boolean(id_sekolah),
      staleTime: fresh,
      // A phone that slept has missed the live changes.
      refetchOnWindowFocus: true,
    })),
    // A source without data adds no field, which the notices take as unknown. `isIncomplete`
    // therefore stays true while a source has never delivered, also after it has failed; a failed
    // second reading keeps the earlier data.
    combine: results => ({
      facts: Object.assign({}, ...results.map(({ data }) => data)) as NoticeFacts,
      isLoading: isRestoring || results.some(({ isLoading }) => isLoading),
      isFetching: results.some(({ isFetching }) => isFetching),
      isIncomplete: results.some(({ data }) => data === undefined),
    }),
  });
}

/**
 * Must pass undefined rather than false when all are wanted: `stale: false` would pick only the
 * queries that are still fresh.
 */
export const refreshNotices = (staleOnly = false) =>
  queryClient.refetchQueries({ queryKey: [NOTICES_KEY], type: 'active', stale: staleOnly || undefined });

/** Which source a table's change concerns; a new period concerns them all. */
const WATCHED: Record<string, string[]> = {
  config: [NOTICES_KEY],
  absensi_guru: [NOTICES_KEY, 'absensi_guru'],
  panggilan_siswa: [NOTICES_KEY, 'panggilan_siswa'],
  pengumuman: [NOTICES_KEY, 'pengumuman'],
  inventaris_laporan_kerusakan: [NOTICES_KEY, 'inventaris_laporan_kerusakan'],
  tugas_konfirmasi_ortu: [NOTICES_KEY, 'tugas_pr'],
  tugas_pr: [NOTICES_KEY, 'tugas_pr'],
};

export function useNoticeUpdates(idSekolah: string): void {
  useEffect(() => {
    if (!idSekolah) return;
    // Damage reports are watched for new rows only; for the other tables no event is named.
    const tables = Object.keys(WATCHED).map(table =>
      table === 'inventaris_laporan_kerusakan' ? { table, event: 'INSERT' as const } : { table },
    );
    return listenToChanges('notif_updates_', idSekolah, tables, changes => {
      // Several changes to one table in the same batch lead to a single invalidation.
      for (const table of new Set(changes.map(change => change.table)))
        void queryClient.invalidateQueries({ queryKey: WATCHED[table] });
    });
  }, [idSekolah]);
}
