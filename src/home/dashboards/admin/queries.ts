import { useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { countOf, READING, rowsOf } from '@/core/backend/paged';
import { compareKelasOrder } from '@/core/lib/classNames';
import { addDays } from '@/core/lib/dates';
import { readDay } from '@/core/lib/dayRoll';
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

interface Presence {
  /** Students who were in at least one lesson, late or not. */
  hadir: number;
  /** Students who were marked, but in none. */
  absen: number;
  /** The classes whose attendance was taken. */
  kelas: string[];
}

const NOBODY: Presence = { hadir: 0, absen: 0, kelas: [] };

const presenceOn = async ({ id_sekolah }: SessionUser, days: string[]) =>
  rowsOf(await supabase.rpc('ringkas_presensi', { p_id_sekolah: id_sekolah, p_tanggal: days }, READING));

export const presenceOfToday = (record: SessionUser, today: string) =>
  periodQuery(
    [NAME, 'presensi', today],
    record,
    NOBODY,
    async () => (await presenceOn(record, [today]))[0] ?? NOBODY,
  );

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
      const found = await presenceOn(record, days);
      return days.map(day => pointOf(day, found.find(({ tanggal }) => tanggal === day) ?? NOBODY));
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
  periodQuery([NAME, 'absen', today], record, [] as AbsentStudent[], async () =>
    (await readDay(record.id_sekolah, today, { statuses: ['Sakit', 'Izin', 'Alpha'] }))
      .map(student => ({ ...student, kelas: student.kelas || '-' }))
      .sort((a, b) => compareKelasOrder(a.kelas, b.kelas) || compareNatural(a.nama, b.nama)),
  );
