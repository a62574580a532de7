import type { Database } from '@/core/backend/database.types';
import { clockWithColon, localDate } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import type { TimetableSlot } from '@/timetable/shared/slots';
import { plain, rowFinder, type StaffDayRow } from '../shared/teacherRadar';

export type DaySlot = Pick<
  TimetableSlot,
  'id' | 'jam_ke' | 'kelas' | 'mapel' | 'username_guru' | 'nama_guru'
>;

export type JournalRow = Pick<
  Database['public']['Tables']['jurnal_akademik']['Row'],
  'id_jurnal' | 'kelas' | 'mata_pelajaran' | 'materi_kegiatan' | 'username_guru' | 'nama_guru' | 'created_at'
>;

/** The usual day of 45-minute periods, with two breaks. */
const LESSON_PERIOD_CLOCK: readonly { jam: number; from: string; until: string }[] = [
  { jam: 1, from: '07:00', until: '07:45' },
  { jam: 2, from: '07:45', until: '08:30' },
  { jam: 3, from: '08:30', until: '09:15' },
  { jam: 4, from: '09:30', until: '10:15' },
  { jam: 5, from: '10:15', until: '11:00' },
  { jam: 6, from: '11:00', until: '11:45' },
  { jam: 7, from: '12:15', until: '13:00' },
  { jam: 8, from: '13:00', until: '13:45' },
  { jam: 9, from: '13:45', until: '14:30' },
  { jam: 10, from: '14:30', until: '24:00' },
];

/** The period that runs now; 0 before school and in breaks. */
export function runningPeriod(now: Date): number {
  const clock = clockWithColon(now);
  return LESSON_PERIOD_CLOCK.find(({ from, until }) => from <= clock && clock < until)?.jam ?? 0;
}

/** The same, but before school and in breaks the one that comes. */
export function nearestPeriod(now: Date): number {
  const clock = clockWithColon(now);
  return LESSON_PERIOD_CLOCK.find(({ until }) => clock < until)!.jam;
}

const LAST_PERIOD = 10;

/** Up to which period the lessons of a day should have an entry in the journal. */
export function periodsDue(day: string, now: Date): number {
  const today = localDate(now);
  if (day === today) return runningPeriod(now);
  return day < today ? LAST_PERIOD : 0;
}

const AWAY = /^(Sakit$|Izin$|Alpha$|Pending)/;

const teacherOf = ({ username_guru, nama_guru }: DaySlot) => ({ username: username_guru, nama: nama_guru });

const loginsOf = (slots: readonly DaySlot[]) => slots.map(({ username_guru }) => username_guru ?? '');

function isAbout(entry: JournalRow, slot: DaySlot): boolean {
  const [written, planned] = [plain(entry.mata_pelajaran), plain(slot.mapel)];
  return (
    (written.includes(planned) || planned.includes(written)) &&
    (plain(entry.nama_guru) === plain(slot.nama_guru) ||
      plain(entry.username_guru) === plain(slot.username_guru))
  );
}

interface LessonFacts {
  slots: readonly DaySlot[];
  journal: readonly JournalRow[];
  staff: readonly StaffDayRow[];
  /** The last period that is looked at. */
  until: number;
}

/** Lessons that nobody has written anything about, though their teacher is not on leave; by class. */
export function emptyLessons({ slots, journal, staff, until }: LessonFacts): DaySlot[] {
  const byClass = groupBy(journal, ({ kelas }) => plain(kelas));
  const find = rowFinder(staff, loginsOf(slots));
  return slots
    .filter(
      slot =>
        slot.jam_ke <= until &&
        !byClass.get(plain(slot.kelas))?.some(entry => isAbout(entry, slot)) &&
        !AWAY.test(find(teacherOf(slot))?.status ?? ''),
    )
    .sort((a, b) => compareNatural(a.kelas, b.kelas));
}

export interface LessonWithoutTeacher extends DaySlot {
  /** "Belum Absen", or what the teacher's day says. */
  reason: string;
}

/** The lessons of one period whose teacher has not come to school, or is out on duty. */
export function lessonsWithoutTeacher(
  slots: readonly DaySlot[],
  staff: readonly StaffDayRow[],
  period: number,
): LessonWithoutTeacher[] {
  const find = rowFinder(staff, loginsOf(slots));
  return slots
    .filter(({ jam_ke }) => jam_ke === period)
    .flatMap(slot => {
      const row = find(teacherOf(slot));
      if (row?.jam_masuk) return [];
      return [{ ...slot, reason: row?.status?.replace('Pending - ', '') || 'Belum Absen' }];
    })
    .sort((a, b) => compareNatural(a.kelas, b.kelas));
}
