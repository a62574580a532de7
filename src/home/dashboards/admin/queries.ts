import { type UseQueryResult, useQueries } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { addDays, parseDay, slashDate } from '@/core/lib/dates';
import { compareNatural } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { periodQuery, READING } from '../queries';
import { countPresence, type DayPoint, type LessonMark } from './presence';

const NAME = 'dashboard_admin_v5';

/** Boys and girls of each class. */
export const classGenders = (record: SessionUser) =>
  periodQuery([NAME, 'siswa'], record, [], async () =>
    rowsOf(await supabase.rpc('get_admin_demografi', { p_id_sekolah: record.id_sekolah }, READING))
      .map(({ kelas, l, p }) => ({ name: kelas, 'Laki-laki': l, Perempuan: p }))
      .sort((a, b) => compareNatural(a.name, b.name)),
  );

export const teacherCount = (record: SessionUser) =>
  periodQuery([NAME, 'guru'], record, 0, async () =>
    countOf(
      await supabase
        .from('akun')
        .select('username', { count: 'exact', head: true })
        .eq('id_sekolah', record.id_sekolah)
        .like('role', '%guru%'),
    ),
  );

/** Every student in every lesson of one day. */
const marksOf = ({ id_sekolah, tahun_ajaran }: SessionUser, day: string) =>
  supabase
    .from('absensi')
    .select('nis,nama,kelas,status')
    .eq('id_sekolah', id_sekolah)
    .eq('tahun_ajaran', tahun_ajaran)
    .eq('tanggal', slashDate(parseDay(day)))
    .order('id');

export const marksOfToday = (record: SessionUser, today: string) =>
  periodQuery([NAME, 'presensi', today], record, [] as LessonMark[], async () =>
    rowsOf(await supabaseFetchAll(marksOf(record, today).eq('semester', record.semester))),
  );

const HOUR = 3_600_000;

const pointOf = (day: string, marks: readonly LessonMark[]): DayPoint => ({
  name: day.slice(-2),
  ...countPresence(marks),
});

function trendOf(days: UseQueryResult<DayPoint>[]) {
  return {
    data: days.every(({ data }) => data) ? days.map(({ data }) => data!) : undefined,
    isError: days.some(({ isError }) => isError),
    isFetching: days.some(({ isFetching }) => isFetching),
    isPaused: days.some(({ isPaused }) => isPaused),
    refetch: () => days.forEach(day => void day.refetch()),
  };
}

/** The last seven days. What is over hardly changes: only its counts are kept, and for longer. */
export function usePresenceTrend(record: SessionUser, today: string) {
  const past = [6, 5, 4, 3, 2, 1].map(ago => {
    const day = addDays(today, -ago);
    return {
      ...periodQuery([NAME, 'kehadiran', day], record, pointOf(day, []), async () =>
        pointOf(day, rowsOf(await supabaseFetchAll(marksOf(record, day)))),
      ),
      staleTime: HOUR,
    };
  });
  return useQueries({
    queries: [
      ...past,
      { ...marksOfToday(record, today), select: (marks: LessonMark[]) => pointOf(today, marks) },
    ],
    combine: trendOf,
  });
}
