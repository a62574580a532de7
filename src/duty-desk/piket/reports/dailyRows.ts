import { compareKelasOrder } from '@/core/lib/classNames';
import { isLate, isSameLesson, type Lesson } from '../../shared/dutyDay';

/** One period of a class in the report of the day. */
export interface ReportRow {
  lesson: Lesson;
  status: string;
  isLate: boolean;
  isEmpty: boolean;
  /** What stands beside it, line by line; none for a lesson as it should be. */
  note: string[];
}

const UNCHECKED = 'Belum Dicek';
const AS_PLANNED = ['Hadir', 'Hadir (Auto)', UNCHECKED];

function reportRow(lesson: Lesson): ReportRow {
  const { covering: entry, isHeld } = lesson;
  const status = entry?.status_guru || (isHeld ? 'Hadir (Auto)' : UNCHECKED);
  const late = isLate(status);
  const isEmpty = !late && !AS_PLANNED.includes(status);
  const note = [
    entry?.guru_inval && `Inval: ${entry.guru_inval}`,
    entry?.tugas_pengganti && `Tugas: ${entry.tugas_pengganti}`,
  ].filter(line => !!line) as string[];
  if (note.length === 0 && late) note.push('Guru hadir terlambat');
  if (note.length === 0 && isEmpty) note.push('Guru belum hadir di kelas');
  return { lesson, status, isLate: late, isEmpty, note };
}

export const isPresent = ({ status, isLate, isEmpty }: ReportRow): boolean =>
  isLate || (!isEmpty && status !== UNCHECKED);

export interface MergedRow extends ReportRow {
  last: number;
  /** "3", or "3 - 4". */
  jam: string;
}

const noteKey = ({ note }: ReportRow) =>
  note
    .join(' ')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .replace(/tugas: */g, '')
    .trim();

/** Periods of one lesson that have the same to tell stand in one line. */
function mergeRows(rows: readonly ReportRow[]): MergedRow[] {
  const merged: MergedRow[] = [];
  const sorted = rows.toSorted(
    ({ lesson: { slot: a } }, { lesson: { slot: b } }) =>
      compareKelasOrder(a.kelas, b.kelas) || a.jam_ke - b.jam_ke,
  );
  for (const row of sorted) {
    const { slot } = row.lesson;
    const last = merged.at(-1);
    const isOneLesson =
      last &&
      isSameLesson(last.lesson.slot, slot) &&
      last.status === row.status &&
      noteKey(last) === noteKey(row) &&
      slot.jam_ke === last.last + 1;
    if (isOneLesson) {
      last.last = slot.jam_ke;
      last.jam = `${last.lesson.slot.jam_ke} - ${slot.jam_ke}`;
    } else merged.push({ ...row, last: slot.jam_ke, jam: String(slot.jam_ke) });
  }
  return merged.sort(
    ({ lesson: { slot: a } }, { lesson: { slot: b } }) =>
      a.jam_ke - b.jam_ke || compareKelasOrder(a.kelas, b.kelas),
  );
}

export type ReportFormat = 'ringkas' | 'lengkap';

/** The day's lessons in figures and lines; the short report leaves out those that went as planned. */
export function dailyRows(lessons: readonly Lesson[], format: ReportFormat) {
  const all = lessons.map(reportRow);
  const present = all.filter(isPresent).length;
  const listed = format === 'lengkap' ? all : all.filter(({ note }) => note.length > 0);
  return {
    total: all.length,
    rate: all.length > 0 ? Math.round((present * 100) / all.length) : null,
    late: all.filter(row => row.isLate).length,
    empty: all.filter(row => row.isEmpty).length,
    unchecked: all.filter(({ status }) => status === UNCHECKED).length,
    rows: mergeRows(listed),
  };
}
