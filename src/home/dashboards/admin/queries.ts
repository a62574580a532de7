import { useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { countOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { readAttendance } from '@/core/lib/attendance';
import { compareKelasOrder } from '@/core/lib/classNames';
import { addDays, parseDay, slashDate } from '@/core/lib/dates';
import { compareNatural } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Loadable } from '@/ui/AsyncView';
import { periodQuery, readClassGenders } from '../queries';
import type { AbsentStudent, DayPoint } from './presence';

const NAME = 'dashboard_admin_v5';

/** Boys and girls of each class. */
export const classGenders = (record: SessionUser) =>
  periodQuery([NAME, 'siswa'], record, [], async () =>
    (await readClassGenders(record.id_sekolah)).sort((a, b) => compareKelasOrder(a.name, b.name)),
  );

export const teacherCount = (record: SessionUser) =>
  periodQuery([NAME, 'guru'], record, 0, async () =>
    countOf(
      await supabase
        .from('akun')
        .select('username', { count: 'exact', head: true })
        .eq('id_sekolah', record.id_sekolah)
        .like('role', '%guru%')
        // Whoever has left keeps the account.
        .not('role', 'like', '%nonaktif%'),
    ),
  );

/** Days as the lesson screen stores them. */
const stored = (day: string) => slashDate(parseDay(day));

interface Presence {
  /** Students who were in at least one lesson, late or not. */
  hadir: number;
  /** Students who were marked, but in none. */
  absen: number;
  /** The classes whose attendance was taken. */
  kelas: string[];
}

const NOBODY: Presence = { hadir: 0, absen: 0, kelas: [] };

const ofYear = ({ id_sekolah, tahun_ajaran }: SessionUser) => ({
  p_id_sekolah: id_sekolah,
  p_tahun_ajaran: tahun_ajaran,
});

export const presenceOfToday = (record: SessionUser, today: string) =>
  periodQuery([NAME, 'presensi', today], record, NOBODY, async () => {
    const day = { ...ofYear(record), p_semester: record.semester, p_tanggal: [stored(today)] };
    return rowsOf(await supabase.rpc('ringkas_presensi', day, READING))[0] ?? NOBODY;
  });

/** Before the first roll a day counts as nothing: whoever was late at the gate would look like the whole school. */
const pointOf = (day: string, { hadir, absen, kelas }: Presence): DayPoint => {
  const isTaken = kelas.length > 0;
  return { name: day.slice(-2), hadir: isTaken ? hadir : 0, absen: isTaken ? absen : 0 };
};

const HOUR = 3_600_000;

/** The six days before today. What is over hardly changes: it is kept for longer. */
const presenceBefore = (record: SessionUser, today: string) => {
  const days = [6, 5, 4, 3, 2, 1].map(ago => addDays(today, -ago));
  return {
    ...periodQuery([NAME, 'kehadiran', today], record, [] as DayPoint[], async () => {
      const week = { ...ofYear(record), p_tanggal: days.map(stored) };
      const found = rowsOf(await supabase.rpc('ringkas_presensi', week, READING));
      return days.map(day => pointOf(day, found.find(({ tanggal }) => tanggal === stored(day)) ?? NOBODY));
    }),
    staleTime: HOUR,
  };
};

/** The last seven days. */
export function usePresenceTrend(record: SessionUser, today: string): Loadable<DayPoint[]> {
  const parts = [useQuery(presenceBefore(record, today)), useQuery(presenceOfToday(record, today))] as const;
  const [{ data: before }, { data: now }] = parts;
  return {
    data: before && now && [...before, pointOf(today, now)],
    isError: parts.some(({ isError }) => isError),
    isFetching: parts.some(({ isFetching }) => isFetching),
    isPaused: parts.some(({ isPaused }) => isPaused),
    refetch: () => parts.forEach(part => void part.refetch()),
  };
}

/** Who was in none of today's lessons. */
export const absentToday = (record: SessionUser, today: string) =>
  periodQuery([NAME, 'absen', today], record, [] as AbsentStudent[], async () => {
    const day = { ...ofYear(record), p_semester: record.semester, p_tanggal: stored(today) };
    const students = rowsOf(await supabaseFetchAll(supabase.rpc('siswa_tidak_hadir', day, READING)));
    return students
      .filter(({ status }) => readAttendance(status) !== 'Terlambat')
      .map(({ nis, nama, kelas, status }) => ({
        nis,
        nama: nama || 'Tanpa Nama',
        kelas: kelas || '-',
        status: status ?? '',
      }))
      .sort((a, b) => compareKelasOrder(a.kelas, b.kelas) || compareNatural(a.nama, b.nama));
  });
