import {
  type AttendanceStatus,
  attendanceLetter,
  foldAttendanceDay,
  readAttendance,
} from '@/core/lib/attendance';
import { dayKey, localDate, MONTHS, parseDay, WEEKDAYS } from '@/core/lib/dates';
import { groupBy } from '@/core/lib/groupBy';
import { wasAtSchool } from '@/core/lib/students';
import { subjectNamer } from '@/core/lib/subjects';
import { comparePlain } from '@/core/lib/text';

/** A student of the homeroom class with all lessons of the period. */
export interface MatrixStudent {
  nis: string | null;
  nama: string | null;
  /** The times in which he was at the school; unset for one who was always there. */
  masa?: readonly string[];
  /** The day on which he joined the class, when that was there before him. */
  masukKelas?: string;
  rawAbsen: readonly { tanggal: string | null; status: string | null; mapel?: string | null }[];
  /** At most one record a day, where somebody has folded the day's lessons already. */
  dailyAbsen?: readonly { tanggal: string | null; status: string | null }[];
}

export interface Session {
  /** Day and subject; in plain order the sessions run through the period. */
  key: string;
  tanggal: string;
  mapel: string;
}

type Marks = readonly (AttendanceStatus | null)[];

/** What was found of a student, in the order of the rows. */
interface Found {
  byDay: Map<string, Marks>;
  bySession: Map<string, Marks>;
  /** On which he had lessons with the class. */
  lessonDays: Set<string>;
}

/** All sessions of a class in one month, or in the whole period. */
export interface Pull {
  /** YYYY-MM; empty for all months. */
  bulan: string;
  sessions: readonly Session[];
  /** On which the class had lessons. */
  days: ReadonlySet<string>;
  found: ReadonlyMap<MatrixStudent, Found>;
}

const SAMPLES = 5;

const add = (marks: Map<string, Marks>, key: string, status: AttendanceStatus | null) =>
  marks.set(key, [...(marks.get(key) ?? []), status]);

/** On which a fifth had lessons of those who have them on the best day: a mark for one student alone asks no others for one. */
function daysOfClass(found: ReadonlyMap<MatrixStudent, Found>): Set<string> {
  const lessons = [...found.values()].flatMap(({ lessonDays }) => [...lessonDays]);
  const days = [...groupBy(lessons, day => day)];
  const few = Math.max(found.size > 1 ? 1 : 0, ...days.map(([, { length }]) => length / 5));
  return new Set(days.flatMap(([day, { length }]) => (length > few ? day : [])));
}

/** The sessions of a month; without any, the first stored dates, which tell what is wrong with them. */
export function pullSessions(
  students: readonly MatrixStudent[],
  bulan: string,
): { pull: Pull } | { samples: string[] } {
  const sessions = new Map<string, Session>();
  const found = new Map<MatrixStudent, Found>();
  const named = subjectNamer();
  for (const student of students) {
    const own: Found = { byDay: new Map(), bySession: new Map(), lessonDays: new Set() };
    found.set(student, own);
    for (const { tanggal: stored, status, mapel: subject } of student.rawAbsen) {
      const tanggal = dayKey(stored);
      if (!tanggal?.startsWith(bulan)) continue;
      // Late arrivals at the gate belong to no subject, and earlier lessons to the class that he came from.
      if (subject?.trim() && tanggal >= (student.masukKelas ?? '')) own.lessonDays.add(tanggal);
      const mapel = (named(subject) || 'Umum').toUpperCase();
      const key = `${tanggal}|${mapel}`;
      if (!sessions.has(key)) sessions.set(key, { key, tanggal, mapel });
      const read = readAttendance(status);
      add(own.byDay, tanggal, read);
      add(own.bySession, key, read);
    }
  }
  if (sessions.size === 0) {
    const dates = students.flatMap(({ rawAbsen }) => rawAbsen.flatMap(({ tanggal }) => tanggal ?? []));
    return { samples: dates.slice(0, SAMPLES) };
  }
  const inOrder = [...sessions.values()].sort((a, b) => comparePlain(a.key, b.key));
  return { pull: { bulan, days: daysOfClass(found), found, sessions: inOrder } };
}

export const monthLabel = (key: string): string => {
  const [year, month] = key.split('-');
  const name = MONTHS[Number(month) - 1];
  return name ? `${name} ${year}` : key;
};

export interface PulledMonth {
  key: string;
  label: string;
  count: number;
}

export function monthsIn(sessions: readonly Session[]): PulledMonth[] {
  const months = new Map<string, PulledMonth>();
  for (const { tanggal } of sessions) {
    const key = tanggal.slice(0, 7);
    const month = months.get(key) ?? { key, label: monthLabel(key), count: 0 };
    months.set(key, { ...month, count: month.count + 1 });
  }
  return [...months.values()];
}

export interface MonthDay {
  day: number;
  fullDateStr: string;
  /** "Sen". */
  dayName: string;
  isSunday: boolean;
}

export function monthDays(key: string): MonthDay[] {
  const days: MonthDay[] = [];
  const date = parseDay(`${key}-01`);
  for (; localDate(date).startsWith(key); date.setDate(date.getDate() + 1)) {
    const weekday = WEEKDAYS[date.getDay()]!;
    days.push({
      day: date.getDate(),
      fullDateStr: localDate(date),
      dayName: weekday.slice(0, 3),
      isSunday: weekday === 'Minggu',
    });
  }
  return days;
}

/** The month that the daily table shows: the chosen chip, the month field, the first one pulled, else today's. */
export const dailyMonth = (chip: string | null, field: string, pull: Pull | null): string =>
  chip || field || pull?.sessions[0]?.tanggal.slice(0, 7) || localDate().slice(0, 7);

/** "-" when nothing is known. */
export type DayLetter = string;

/** The record of the day holds over its lessons, as in the rest of the homeroom room. */
export function getStatusHarian(student: MatrixStudent, day: string, pull: Pull): DayLetter {
  const record = student.dailyAbsen?.find(({ tanggal }) => dayKey(tanggal) === day);
  const known = readAttendance(record?.status);
  if (known) return attendanceLetter(known);
  const lessons = pull.found.get(student)?.byDay.get(day);
  return lessons ? attendanceLetter(foldAttendanceDay(lessons)) : '-';
}

export type LetterCounts = Record<'H' | 'T' | 'I' | 'S' | 'A', number>;

function countLetters(letters: readonly DayLetter[]): LetterCounts {
  const counts: LetterCounts = { H: 0, T: 0, I: 0, S: 0, A: 0 };
  for (const letter of letters) if (letter in counts) counts[letter as keyof LetterCounts]++;
  return counts;
}

export interface StudentMonth {
  student: MatrixStudent;
  /** A letter for each day; "L" on Sundays, whatever was noted. */
  letters: DayLetter[];
  counts: LetterCounts;
  /** Of the days on which he had lessons, or the class while he was here; null without any. */
  percent: number | null;
}

/** On Sundays nothing shows, whatever was noted. */
const isTaught = ({ fullDateStr, isSunday }: MonthDay, lessonDays: ReadonlySet<string>) =>
  !isSunday && lessonDays.has(fullDateStr);

export const taughtDays = (days: readonly MonthDay[], pull: Pull): number =>
  days.filter(day => isTaught(day, pull.days)).length;

export function studentMonths(
  students: readonly MatrixStudent[],
  days: readonly MonthDay[],
  pull: Pull,
): StudentMonth[] {
  return students.map(student => {
    const letters = days.map(({ fullDateStr, isSunday }) =>
      isSunday ? 'L' : getStatusHarian(student, fullDateStr, pull),
    );
    const lessonDays = new Set([...pull.days, ...(pull.found.get(student)?.lessonDays ?? [])]);
    const own = letters.filter(
      (letter, at) =>
        isTaught(days[at]!, lessonDays) &&
        (letter !== '-' || wasAtSchool(student.masa, days[at]!.fullDateStr)),
    );
    const { H, T } = countLetters(own);
    const percent = own.length > 0 ? Math.round(((H + T) / own.length) * 100) : null;
    return { student, letters, counts: countLetters(letters), percent };
  });
}

/** A second mark in the same session doesn't show. */
export function sessionLetter(pull: Pull, student: MatrixStudent, { key }: Session): DayLetter {
  const status = pull.found.get(student)?.bySession.get(key)?.[0];
  return status ? attendanceLetter(status) : '-';
}

export const sessionCounts = (
  pull: Pull,
  student: MatrixStudent,
  sessions: readonly Session[],
): LetterCounts => countLetters(sessions.map(session => sessionLetter(pull, student, session)));

export type Absences = Pick<LetterCounts, 'A' | 'S' | 'I'>;

/** How often a student was missing in each subject; every mark counts, also a second one in a session. */
export function subjectTally(pull: Pull, student: MatrixStudent): Map<string, Absences> {
  const tally = new Map<string, Absences>();
  for (const [key, marks] of pull.found.get(student)?.bySession ?? []) {
    const mapel = key.slice(key.indexOf('|') + 1);
    const sum = tally.get(mapel) ?? { A: 0, S: 0, I: 0 };
    const { A, S, I } = countLetters(marks.map(status => (status ? attendanceLetter(status) : '-')));
    tally.set(mapel, { A: sum.A + A, S: sum.S + S, I: sum.I + I });
  }
  return tally;
}

/** Up to here a class stands on one sheet. */
export const fitsOneSheet = (students: readonly MatrixStudent[]): boolean => students.length <= 42;

/** What an output covers. */
export const getLabelPeriode = (month: string | null): string =>
  month ? monthLabel(month) : 'Semua Bulan (Semester Aktif)';

/** "05/01". */
export const sessionDate = ({ tanggal }: Session): string => `${tanggal.slice(8)}/${tanggal.slice(5, 7)}`;
