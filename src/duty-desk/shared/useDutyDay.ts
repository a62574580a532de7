import { type FetchQueryOptions, queryOptions, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { supabase } from '@/core/backend/client';
import { joined } from '@/core/backend/joined';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { compareKelasOrder } from '@/core/lib/classNames';
import { dateVariants, parseDay } from '@/core/lib/dates';
import type { PeriodSource } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { readAttendanceSettings } from '@/teacher-attendance/shared/attendanceSettings';
import { holiday, staffDay } from '@/teacher-attendance/shared/staffDay';
import type { TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import { type DaySlot, daySlots } from '@/timetable/shared/daySlots';
import type { AttendedLesson, JournalledLesson } from '@/timetable/shared/heldLessons';
import { type DutyJournalEntry, dutyLessons, toleransiMenit } from './dutyDay';

/** Every key begins with the desk and the table it reads, so that a change is followed by one read. */
export const DESK = 'piket';

const dutyEntries = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: [DESK, 'jurnal_piket', idSekolah, day],
    staleTime: 0,
    queryFn: async () => {
      const entries = supabase.from('jurnal_piket').select().match({ id_sekolah: idSekolah, tanggal: day });
      return rowsOf(await supabaseFetchAll(entries.order('kelas').order('jam_ke')));
    },
  });

/** All forms in which a day may be stored; some have neither zeros nor slashes. */
const storedForms = (day: string) => [...new Set([...dateVariants(day), day.replace(/-0/g, '-')])];

const journalledLessons = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: [DESK, 'jurnal_akademik', idSekolah, day],
    staleTime: 0,
    queryFn: async (): Promise<JournalledLesson[]> => {
      const entries = supabase
        .from('jurnal_akademik')
        .select('kelas,mata_pelajaran,nama_guru,username_guru')
        .eq('id_sekolah', idSekolah)
        .in('tanggal', storedForms(day));
      return rowsOf(await supabaseFetchAll(entries.order('id_jurnal')));
    },
  });

const attendedLessons = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: [DESK, 'absensi', idSekolah, day],
    staleTime: 0,
    queryFn: async (): Promise<AttendedLesson[]> => {
      const scope = { p_id_sekolah: idSekolah, p_tanggal: storedForms(day) };
      const lessons = supabase.rpc('pelajaran_tercatat', scope, READING);
      return rowsOf(await supabaseFetchAll(lessons.order('kelas').order('mapel')));
    },
  });

const tolerance = (idSekolah: string) =>
  queryOptions({
    queryKey: [DESK, 'toleransi', idSekolah],
    queryFn: async ({ signal }) => toleransiMenit(await readAttendanceSettings(idSekolah, signal)),
  });

function buildDay(
  day: string,
  timetable: DaySlot[],
  entries: DutyJournalEntry[],
  staff: TeacherAttendance[],
  journal: JournalledLesson[],
  attendance: AttendedLesson[],
  minutes: number,
  free: string | null,
) {
  const midnight = parseDay(day);
  const slots = timetable.toSorted((a, b) => compareKelasOrder(a.kelas, b.kelas) || a.jam_ke - b.jam_ke);
  const facts = { midnight, slots, entries, staff, journal, attendance, tolerance: minutes, holiday: free };
  return { slots, entries, staff, tolerance: minutes, holiday: free, lessons: dutyLessons(facts) };
}

export type PiketDayState = ReturnType<typeof buildDay>;

/** Changes are heard at once; this is for a device that slept through some of them. */
const REFRESH_MS = 5 * 60_000;

/** The school day as the desk sees it. Parts that are read again replace the old ones in place. */
export function useDutyDay(user: SessionUser, day: string) {
  const id = user.id_sekolah;
  const refetchInterval = REFRESH_MS;
  const slots = useQuery({ ...daySlots(user, day), refetchInterval });
  const entries = useQuery({ ...dutyEntries(id, day), refetchInterval });
  const staff = useQuery({ ...staffDay(id, day), refetchInterval });
  const journal = useQuery({ ...journalledLessons(id, day), refetchInterval });
  const attendance = useQuery({ ...attendedLessons(id, day), refetchInterval });
  const minutes = useQuery(tolerance(id));
  const free = useQuery(holiday(id, day));
  const parts = [slots, entries, staff, journal, attendance, minutes, free] as const;
  const known = joined(parts, (...answers) => answers);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the answers keep their identity until one changes
  const data = useMemo(
    () => known.data && buildDay(day, ...known.data),
    [day, ...parts.map(part => part.data)],
  );
  return { ...known, data };
}

/** The same, asked for anew; fails when a part can't be read. */
export async function loadPiketDay(
  user: { id_sekolah: string } & PeriodSource,
  day: string,
): Promise<PiketDayState> {
  const id = user.id_sekolah;
  const read = <T, K extends readonly unknown[]>(options: FetchQueryOptions<T, Error, T, K>) =>
    // Without a connection it would wait, and its reader with it.
    queryClient.fetchQuery({ ...options, networkMode: 'always' });
  const answers = await Promise.all([
    read(daySlots(user, day)),
    read(dutyEntries(id, day)),
    read(staffDay(id, day)),
    read(journalledLessons(id, day)),
    read(attendedLessons(id, day)),
    read(tolerance(id)),
    read(holiday(id, day)),
  ]);
  return buildDay(day, ...answers);
}
