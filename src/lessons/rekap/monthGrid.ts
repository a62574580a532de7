import {
  ATTENDANCE_STATUSES,
  type AttendanceStatus,
  attendanceLetter,
  readAttendance,
} from '@/core/lib/attendance';
import { dayKey, parseDay } from '@/core/lib/dates';
import { cellKey, type Edits, emptyKey } from '../pendingEdits';
import type { LessonRow } from './recapRows';

/** In the order in which the month's totals stand in workbook and print. */
export const LETTERS = ['H', 'S', 'I', 'A', 'T'] as const;
export type Letter = (typeof LETTERS)[number];

export const LETTER_WORDS = Object.fromEntries(
  ATTENDANCE_STATUSES.map(status => [attendanceLetter(status), status]),
) as Record<Letter, AttendanceStatus>;

/** 1 to the last day of a month YYYY-MM. */
export function daysOfMonth(bulan: string): number[] {
  const [year = 0, month = 1] = bulan.split('-').map(Number);
  const last = new Date(year, month, 0).getDate();
  return Number.isNaN(last) ? [] : Array.from({ length: last }, (_, at) => at + 1);
}

export const dayIn = (bulan: string, day: number): string => `${bulan}-${String(day).padStart(2, '0')}`;

export const isSunday = (day: string): boolean => parseDay(day).getDay() === 0;

/** The first lesson of each student on each day, by the key of an empty cell: one cell stands for one stored row. */
export type MonthLessons = ReadonlyMap<string, LessonRow>;

export function lessonsByDay(rows: readonly LessonRow[]): MonthLessons {
  const lessons = new Map<string, LessonRow>();
  for (const row of rows) {
    const key = emptyKey(row.nis ?? '', dayKey(row.tanggal) ?? dayKey(row.created_at) ?? '');
    if (!lessons.has(key)) lessons.set(key, row);
  }
  return lessons;
}

export const lessonOn = (lessons: MonthLessons, nis: string, day: string) => lessons.get(emptyKey(nis, day));

/** Null for a word that means no status. */
export function letterOf(row: Pick<LessonRow, 'status'> | undefined): Letter | null {
  const status = readAttendance(row?.status);
  return status && (attendanceLetter(status) as Letter);
}

/** A cleared cell holds an empty text; saving leaves it as it is stored. */
export type LetterEdit = Letter | '';

export function shownLetter(row: LessonRow | undefined, key: string, edits: Edits<LetterEdit>): LetterEdit {
  return edits.get(key) ?? letterOf(row) ?? '';
}

export type LetterCounts = Record<Letter, number>;

export function countLetters(letters: Iterable<string | null>): LetterCounts {
  const counts: LetterCounts = { H: 0, S: 0, I: 0, A: 0, T: 0 };
  for (const letter of letters) if (letter && letter in counts) counts[letter as Letter]++;
  return counts;
}

export const attendanceRowTotals = (
  nis: string,
  days: readonly string[],
  lessons: MonthLessons,
  edits: Edits<LetterEdit>,
): LetterCounts =>
  countLetters(
    days.map(day => {
      const row = lessonOn(lessons, nis, day);
      return shownLetter(row, cellKey(edits, row, nis, day), edits);
    }),
  );

interface Marked {
  nis: string;
  nama: string | null;
}

/** The edits of the month in sight that write something, and how many cells were only emptied: those stay as stored. */
export function letterChanges(
  students: readonly Marked[],
  days: readonly string[],
  lessons: MonthLessons,
  edits: Edits<LetterEdit>,
) {
  const changed: { id: string; value: AttendanceStatus; before: string | null }[] = [];
  const added: (Marked & { tanggal: string; status: AttendanceStatus })[] = [];
  let emptied = 0;
  for (const { nis, nama } of students) {
    for (const tanggal of days) {
      const row = lessonOn(lessons, nis, tanggal);
      const key = cellKey(edits, row, nis, tanggal);
      const letter = edits.get(key);
      if (letter === '' && row) emptied++;
      if (!letter) continue;
      const status = LETTER_WORDS[letter];
      // A cell that a colleague has filled since was empty when it was typed into: his mark isn't replaced unseen.
      if (row) changed.push({ id: row.id, value: status, before: row.id === key ? row.status : null });
      else added.push({ nis, nama, tanggal, status });
    }
  }
  return { changed, added, emptied };
}
