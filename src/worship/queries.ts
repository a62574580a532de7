/*
 * Reads students, prayers and memorisations of one school from Supabase, largely as React Query
 * options whose keys carry the school's id. The prayers of a day are read in steps: the cached
 * answer goes back into the next read, which fetches the changes and merges them. useTodaysPrayers
 * then lays the records waiting on this device over the saved ones. Filters become conditions only
 * where a real choice was made; the words for "all" are left out of the request.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { supabase } from '@/core/backend/client';
import { countOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { sortedClasses } from '@/core/lib/classNames';
import { learnNumbers } from '@/core/lib/studentNumbers';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { useOfflineRows, useWaitingScans } from './deviceLists';
import { ALL_CLASSES, ALL_KINDS, ALL_SESSIONS, type DayRange, type StudentDays } from './prayerRecap';
import { type Noted, notedOf, type PrayerAttendance, type WorshipStudent } from './prayers';
import { NEW_MEMORISATION } from './shared/words';

export interface StudentBody {
  students: WorshipStudent[];
  classes: string[];
}

/** Everybody who may come to pray; pupils of another faith and whoever has left the school are missed by nobody. */
export const worshipStudents = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['binaibadah_siswa', idSekolah],
    // Nulls of the view become empty texts here, so that users of WorshipStudent needn't check for
    // them.
    queryFn: async (): Promise<StudentBody> => {
      const believers = supabase
        .from('v_siswa_ringkas')
        .select('nis,nama,kelas')
        .match({ id_sekolah: idSekolah, ikut_sholat: true })
        .not('status', 'in', ENROLLED_FILTER)
        .order('nama')
        .order('nis');
      // The student numbers are learned alongside, and their result isn't used here. Promise.all
      // waits for both, so a rejection of either fails the whole query.
      const [reply] = await Promise.all([supabaseFetchAll(believers), learnNumbers(idSekolah)]);
      const students = rowsOf(reply).map(({ nis, nama, kelas }) => ({
        nis: nis ?? '',
        nama: nama ?? '',
        kelas: kelas ?? '',
      }));
      // The classes come from the students just read, so one without anybody who prays isn't
      // offered. Dropping '-' affects this list alone: its students stay in `students`.
      const classes = sortedClasses(students.map(({ kelas }) => kelas)).filter(kelas => kelas !== '-');
      return { students, classes };
    },
  });

const REFRESH_MS = 30_000;
/** A record is stamped when its writing begins and seen once it has ended; none takes longer. */
const OVERLAP_MS = 30_000;

/** A view's type leaves open what its table always fills. */
type Prayer = Pick<PrayerAttendance, 'nis' | 'tanggal' | 'sesi'> &
  Record<'status' | 'jam_scan', string | null>;

/**
 * This whole object is what lies in the cache; `select` hands out the rows alone, and `newest` is
 * kept for the next read.
 */
interface DayOfPrayers {
  rows: Omit<Prayer, 'tanggal'>[];
  /** When the school last changed one of them, by its own clock. */
  newest: string | null;
}

/** Every open book asks twice a minute: after its first answer it reads only what has changed. */
async function readPrayers(idSekolah: string, tanggal: string, known?: DayOfPrayers): Promise<DayOfPrayers> {
  const ofDay = { id_sekolah: idSekolah, tanggal };
  // With a newest stamp of 07:30:00 it asks from 07:29:30 on, which also catches a record stamped
  // earlier but finished later. Without a stamp, as on the first read or after an empty day, 0
  // means 1970 and so the whole day.
  const since = known?.newest ? Date.parse(known.newest) - OVERLAP_MS : 0;
  // The first request brings one row, but its exact count covers the whole day; the second brings
  // the changes. They run side by side, so a record written in between can make the numbers
  // differ, which only costs a full read.
  const [latest, changed] = await Promise.all([
    supabase
      .from('v_sholat')
      .select('updated_at', { count: 'exact' })
      .match(ofDay)
      .order('updated_at', { ascending: false })
      .limit(1),
    supabaseFetchAll(
      supabase
        .from('v_sholat')
        .select('nis,sesi,status,jam_scan')
        .match(ofDay)
        .gte('updated_at', new Date(since).toISOString())
        .order('nis')
        .order('sesi'),
    ),
  ]);
  const news = rowsOf(changed) as DayOfPrayers['rows'];
  // Later entries of a Map replace earlier ones with the same key, so the news must come after the
  // known rows. School and day are fixed by the request, which leaves student and session to tell
  // records apart. The repeated read below passes no known rows and so can't repeat itself again.
  const rows = new Map([...(known?.rows ?? []), ...news].map(row => [`${row.nis} ${row.sesi}`, row]));
  // A deleted record is in no answer: it shows as one too many.
  if (known && rows.size !== countOf(latest)) return readPrayers(idSekolah, tanggal);
  return { rows: [...rows.values()], newest: rowsOf(latest)[0]?.updated_at ?? null };
}

export const todaysPrayers = (idSekolah: string, today: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['binaibadah_statistik', idSekolah, today],
    staleTime: 0,
    refetchInterval: REFRESH_MS,
    // getQueryData gives the cached object as it was before `select`, with its `newest`. A new day
    // has another key and starts without known rows.
    queryFn: ({ client, queryKey }) =>
      readPrayers(idSekolah, today, client.getQueryData<DayOfPrayers>(queryKey)),
    select: ({ rows }) => rows,
  });

/** Today's prayers: what the school has, and what is on this device until it could be sent. */
export function useTodaysPrayers(idSekolah: string, today: string) {
  const prayers = useQuery(todaysPrayers(idSekolah, today));
  const saved = prayers.data;
  const offline = useOfflineRows(idSekolah);
  const scans = useWaitingScans(idSekolah);
  const noted = useMemo((): Noted => {
    // What waits on the device may be from an earlier day and must not show up in today's book.
    const onDevice = [...offline, ...scans].filter(({ tanggal }) => tanggal === today);
    // notedOf sorts by time and keeps the order of equal times, so the device's rows stand last to
    // win a tie. While the saved rows are still loading, those of the device are shown alone.
    return notedOf([...(saved ?? []), ...onDevice]);
  }, [saved, offline, scans, today]);
  return { prayers, noted };
}

const HISTORY_LENGTH = 50;

export const prayerHistory = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['binaibadah_riwayat', 'sholat', idSekolah, nis],
    staleTime: 0,
    // Postgres puts nulls first in a descending order: a record without a time leads its day.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('v_sholat')
          .select('tanggal,sesi,status,jam_scan')
          .match({ id_sekolah: idSekolah, nis })
          .order('tanggal', { ascending: false })
          .order('jam_scan', { ascending: false })
          .limit(HISTORY_LENGTH),
      ) as Omit<Prayer, 'nis'>[],
  });

export const memorisationHistory = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['binaibadah_riwayat', 'setoran', idSekolah, nis],
    staleTime: 0,
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('setoran_hafalan')
          .select('id,tanggal,surah,ayat_mulai,ayat_akhir,jenis_setoran,nilai,catatan,penguji,jam_setor')
          .match({ id_sekolah: idSekolah, nis })
          .order('tanggal', { ascending: false })
          .order('jam_setor', { ascending: false })
          .limit(HISTORY_LENGTH),
      ),
  });

const PROPOSAL_PATIENCE_MS = 5000;

/** Where the student goes on: only new verses count. */
export const loadLastMemorisation = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['binaibadah_lanjutan', idSekolah, nis],
    staleTime: 0,
    gcTime: 0,
    // The child is standing there; without an answer the form simply starts as it was left.
    retry: false,
    // React Query doesn't accept undefined as data, so a student without any new verses gives
    // null.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('setoran_hafalan')
          .select('surah,ayat_mulai,ayat_akhir,tanggal,nilai')
          .match({ id_sekolah: idSekolah, nis, jenis_setoran: NEW_MEMORISATION })
          .order('tanggal', { ascending: false })
          .order('jam_setor', { ascending: false })
          .limit(1)
          .abortSignal(AbortSignal.timeout(PROPOSAL_PATIENCE_MS)),
      )[0] ?? null,
  });

export interface PrayerFilter extends DayRange {
  kelas: string;
  sesi: string;
}

/**
 * The days of each student, already folded into letters by the database. Of a chosen class also those without a day who
 * were in it when the period ended.
 */
export const prayerDays = (idSekolah: string, filter: PrayerFilter, today: string) => {
  const { kelas, sesi, mulai, sampai } = filter;
  // `today` is part of the key though it isn't sent: a period with an open end may have another
  // answer tomorrow.
  return queryOptions({
    queryKey: ['binaibadah_rekap', idSekolah, filter, today],
    staleTime: 0,
    queryFn: async (): Promise<StudentDays[]> => {
      // Spreading false or an empty text adds nothing, so an open choice sends no parameter at
      // all. Class X-1, all sessions, from 2026-07-01 with an open end sends p_id_sekolah, p_kelas
      // and p_mulai.
      const asked = {
        p_id_sekolah: idSekolah,
        ...(kelas !== ALL_CLASSES && { p_kelas: kelas }),
        ...(sesi !== ALL_SESSIONS && { p_sesi: sesi }),
        ...(mulai && { p_mulai: mulai }),
        ...(sampai && { p_sampai: sampai }),
      };
      const rows = rowsOf(await supabaseFetchAll(supabase.rpc('rekap_sholat', asked, READING).order('nis')));
      // The cast checks nothing. buildPrayerRecap skips letters it doesn't know, but it needs an
      // object here.
      return rows.map(row => ({ ...row, harian: row.harian as Record<string, string> }));
    },
  });
};

export interface MemorisationFilter {
  kelas: string;
  jenis: string;
}

/**
 * The summary and the full list share these conditions, so both speak of the same records.
 */
const memorisationMatch = (idSekolah: string, { kelas, jenis }: MemorisationFilter) => ({
  id_sekolah: idSekolah,
  ...(kelas !== ALL_CLASSES && { kelas }),
  ...(jenis !== ALL_KINDS && { jenis_setoran: jenis }),
});

export const memorisationSummary = (idSekolah: string, filter: MemorisationFilter) =>
  queryOptions({
    queryKey: ['binaibadah_setoran', idSekolah, filter],
    staleTime: 0,
    queryFn: async () => {
      const match = memorisationMatch(idSekolah, filter);
      // With `head` the answer holds no rows, just the number of matches.
      const counting = { head: true, count: 'exact' } as const;
      const [all, fluent, newest] = await Promise.all([
        supabase.from('setoran_hafalan').select('id', counting).match(match),
        supabase
          .from('setoran_hafalan')
          .select('id', counting)
          .match({ ...match, nilai: 'Lancar' }),
        supabase
          .from('setoran_hafalan')
          .select('id,tanggal,nama_siswa,kelas,surah,nilai')
          .match(match)
          .order('tanggal', { ascending: false })
          .order('jam_setor', { ascending: false })
          .order('id')
          .limit(5),
      ]);
      return { total: countOf(all), lancar: countOf(fluent), newest: rowsOf(newest) };
    },
  });

/**
 * Unlike the queries above this isn't cached: each call reads the full list anew. The rows come by
 * id, not by date.
 */
export async function readMemorisations(idSekolah: string, filter: MemorisationFilter) {
  return rowsOf(
    await supabaseFetchAll(
      supabase
        .from('setoran_hafalan')
        .select(
          'id,tanggal,jam_setor,nis,nama_siswa,kelas,jenis_setoran,surah,ayat_mulai,ayat_akhir,nilai,catatan,penguji',
        )
        .match(memorisationMatch(idSekolah, filter))
        .order('id'),
    ),
  );
}

/**
 * Derived from the column list above: a column taken out of it disappears from this type, and the
 * papers that use it stop compiling.
 */
export type Memorisation = Awaited<ReturnType<typeof readMemorisations>>[number];
