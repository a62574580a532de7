import type { PGlite } from '@electric-sql/pglite';
import { addDays, dateVariants, type Weekday } from '../../src/core/lib/dates.ts';
import { type Period, weekdayOf } from './clock.ts';
import type { Student } from './people.ts';
import {
  isAway,
  type StaffPresence,
  type StudentPresence,
  staffPresence,
  studentPresence,
} from './presence.ts';
import { random } from './random.ts';
import type { Lesson, School, StaffMember } from './school.ts';

/** One school on one day: what happened to whom, for the books of every module. */
export interface SchoolDay {
  id_sekolah: string;
  period: Period;
  titik: School['titik'];
  /** YYYY-MM-DD, as `today`. */
  day: string;
  hari: Weekday;
  today: string;
  isToday: boolean;
  /** A time of this day that has passed and isn't filled yet. */
  has(time: string): boolean;
  /** Of this day, class by class. */
  lessons: Lesson[];
  /** The students of each class, by name. */
  classes: Map<string, Student[]>;
  /** By student number. */
  studentPresence: Map<string, StudentPresence>;
  staff: StaffMember[];
  /** By username. */
  staffPresence: Map<string, StaffPresence>;
  /** Lessons whose attendance somebody has saved already, as `kelas|mapel`. */
  recorded: Set<string>;
}

/** A stretch of time to fill; both ends are `YYYY-MM-DD HH:MM`, the first is left out. */
export interface Span {
  after: string;
  until: string;
}

/** Today somebody always asks for leave, so that there is a request to decide. */
function presenceOn(day: string, staff: StaffMember[], isToday: boolean): Map<string, StaffPresence> {
  const presence = new Map(staff.map(({ username }) => [username, staffPresence(username, day)]));
  if (isToday && ![...presence.values()].some(isAway)) {
    const teachers = staff.filter(({ username, role }) => /^\d+$/.test(username) && role.includes('guru'));
    if (teachers.length > 0)
      presence.set(random('izin hari ini', day).pick(teachers).username, { status: 'Izin', masuk: '06:12' });
  }
  return presence;
}

/** Lessons by day whose attendance is there already: a teacher's own marks hold. */
async function savedLessons(pg: PGlite, id_sekolah: string, from: string, until: string) {
  const forms = new Map<string, string>();
  for (let day = from; day <= until; day = addDays(day, 1)) {
    for (const form of dateVariants(day)) forms.set(form, day);
  }
  const { rows } = await pg.query<{ tanggal: string; lesson: string }>(
    `select distinct tanggal, kelas || '|' || mapel as lesson from absensi
     where id_sekolah = $1 and tanggal = any ($2) and mapel is not null`,
    [id_sekolah, [...forms.keys()]],
  );
  const saved = new Map<string, Set<string>>();
  for (const { tanggal, lesson } of rows) {
    const day = forms.get(tanggal)!;
    saved.set(day, (saved.get(day) ?? new Set()).add(lesson));
  }
  return saved;
}

/** The school's days in this stretch of time, one after the other: a year of them is more than fits at once. */
export async function* schoolDays(pg: PGlite, school: School, span: Span): AsyncGenerator<SchoolDay> {
  const { id_sekolah, staff, today, titik } = school;
  const first = span.after.slice(0, 10);
  const saved = await savedLessons(pg, id_sekolah, first, today);
  for (const { period, from, until, classes, lessons: week } of school.terms) {
    const students = [...classes.values()].flat();
    for (let day = from; day <= until; day = addDays(day, 1)) {
      if (day < first) continue;
      const hari = weekdayOf(day);
      const lessons = week.filter(lesson => lesson.hari === hari);
      if (lessons.length === 0 || school.isClosed(day)) continue;
      yield {
        id_sekolah,
        period,
        titik,
        day,
        hari,
        today,
        isToday: day === today,
        has: time => `${day} ${time}` > span.after && `${day} ${time}` <= span.until,
        lessons,
        classes,
        studentPresence: new Map(students.map(({ nis, kelas }) => [nis, studentPresence(nis, kelas, day)])),
        staff,
        staffPresence: presenceOn(day, staff, day === today),
        recorded: saved.get(day) ?? new Set(),
      };
    }
  }
}
