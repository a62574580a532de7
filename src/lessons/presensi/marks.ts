import { ATTENDANCE_STATUSES, type AttendanceStatus, readAttendance } from '@/core/lib/attendance';

/** The status given to each student, by student number; whoever has none yet isn't in it. */
export type Marks = Readonly<Record<string, AttendanceStatus>>;

export interface Student {
  nis: string;
  nama: string;
}

/** What was recorded of each student, by stored rows or by those that wait on the device. */
export function marksOf(rows: readonly { nis?: unknown; status?: unknown }[]): Marks {
  const marks: Record<string, AttendanceStatus> = {};
  for (const { nis, status } of rows) {
    const read = readAttendance(String(status));
    if (nis && read) marks[String(nis)] = read;
  }
  return marks;
}

export interface Tally {
  counts: Record<AttendanceStatus, number>;
  total: number;
  filled: number;
}

export function tallyMarks(roll: readonly Student[], marks: Marks): Tally {
  const count = (status: AttendanceStatus) => roll.filter(({ nis }) => marks[nis] === status).length;
  const counts = Object.fromEntries(ATTENDANCE_STATUSES.map(status => [status, count(status)]));
  return {
    counts: counts as Tally['counts'],
    total: roll.length,
    filled: Object.values(counts).reduce((sum, each) => sum + each, 0),
  };
}

/**
 * Whoever has an approved leave keeps the own mark: the family has read that it holds. Those for whom the parents have
 * `asked` one are most likely at home too, and wait for the teacher to look.
 */
export const markAllPresent = (
  roll: readonly Student[],
  marks: Marks,
  excused: Marks,
  asked: readonly string[],
): Marks => ({
  ...excused,
  ...marks,
  ...Object.fromEntries(
    roll.flatMap(({ nis }) => (excused[nis] || asked.includes(nis) ? [] : [[nis, 'Hadir' as const]])),
  ),
});

/** The marks once leaves have been approved that weren't known before: whoever was missing until then is excused. */
export const withNewLeaves = (marks: Marks, seen: Marks, excused: Marks): Marks => ({
  ...marks,
  ...Object.fromEntries(
    Object.entries(excused).filter(([nis]) => !seen[nis] && (marks[nis] ?? 'Alpha') === 'Alpha'),
  ),
});

export function withoutMark(marks: Marks, nis: string): Marks {
  const { [nis]: _, ...others } = marks;
  return others;
}

/** Whom to mark after this student: the next one without a mark, else one that was passed over. */
export function nextUnmarked<S extends Student>(
  roll: readonly S[],
  marks: Marks,
  nis: string,
): S | undefined {
  const at = roll.findIndex(student => student.nis === nis);
  return [...roll.slice(at + 1), ...roll.slice(0, at)].find(student => !marks[student.nis]);
}

/** The pile of cards: who lies on top, who is under it, and whose mark the last step back takes away. */
export function deckOf<S extends Student>(roll: readonly S[], marks: Marks) {
  const at = roll.findIndex(({ nis }) => !marks[nis]);
  return {
    current: roll[at],
    next: at < 0 ? undefined : roll.slice(at + 1).find(({ nis }) => !marks[nis]),
    previous: at < 0 ? roll.at(-1) : roll[at - 1],
  };
}
