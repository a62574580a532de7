import type { Database } from '@/core/backend/database.types';
import { compareKelasOrder } from '@/core/lib/classNames';
import { localDate } from '@/core/lib/dates';
import { personOf, runningLesson } from '@/duty-desk/shared/dutyDay';
import type { PiketDayState } from '@/duty-desk/shared/useDutyDay';
import { rowFinder, type TeacherAttendance } from '@/teacher-attendance/shared/staffRows';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { heldLessons } from '@/timetable/shared/heldLessons';
import { isAfterSchool, LAST_PERIOD, lessonPeriodAt } from '@/timetable/shared/lessonClock';

export type JournalRow = Pick<
  Database['public']['Tables']['jurnal_akademik']['Row'],
  'id_jurnal' | 'kelas' | 'mata_pelajaran' | 'materi_kegiatan' | 'username_guru' | 'nama_guru' | 'created_at'
>;

/** The period that runs now; 0 before school and in breaks. After school the last one stays. */
export const runningPeriod = (now: Date): number =>
  lessonPeriodAt(now) ?? (isAfterSchool(now) ? LAST_PERIOD : 0);

/** Up to which period the lessons of a day should have an entry in the journal. */
export function periodsDue(day: string, now: Date): number {
  const today = localDate(now);
  if (day === today) return runningPeriod(now);
  return day < today ? LAST_PERIOD : 0;
}

const AWAY = /^(Sakit$|Izin$|Alpha$|Pending)/;

interface LessonFacts {
  slots: readonly DaySlot[];
  journal: readonly JournalRow[];
  staff: readonly TeacherAttendance[];
  /** The last period that is looked at. */
  until: number;
}

/** Lessons that nobody has written anything about, though their teacher is not on leave; by class. */
export function emptyLessons({ slots, journal, staff, until }: LessonFacts): DaySlot[] {
  const isHeld = heldLessons(journal);
  const find = rowFinder(staff, slots.map(personOf));
  return slots
    .filter(slot => slot.jam_ke <= until && !isHeld(slot) && !AWAY.test(find(personOf(slot))?.status ?? ''))
    .sort((a, b) => compareKelasOrder(a.kelas, b.kelas));
}

interface LessonWithoutTeacher extends DaySlot {
  /** What the duty desk or the teacher's day says; else what is missing. */
  reason: string;
}

/** The running lesson as the duty desk counts it, and why each of its empty classes has no teacher. */
export function teachersMissing({ lessons, staff }: Pick<PiketDayState, 'lessons' | 'staff'>, now: Date) {
  const find = rowFinder(
    staff,
    lessons.map(({ slot }) => personOf(slot)),
  );
  const running = runningLesson(lessons, now);
  const classes = running.kosong.map(({ slot, covering }): LessonWithoutTeacher => {
    const row = find(personOf(slot));
    const told = covering?.status_guru || row?.status?.replace('Pending - ', '');
    return { ...slot, reason: row?.jam_masuk && !covering ? 'Belum Dicek' : told || 'Belum Absen' };
  });
  return { ...running, classes };
}
