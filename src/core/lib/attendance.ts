import { plain } from './text';
/** The words of lesson attendance, in the order in which screens offer and count them. */
export const ATTENDANCE_STATUSES = ['Hadir', 'Terlambat', 'Izin', 'Sakit', 'Alpha'] as const;

export type AttendanceStatus = (typeof ATTENDANCE_STATUSES)[number];

/** The colour of each status, as the kit names it. */
export const ATTENDANCE_TONES = {
  Hadir: 'good',
  Terlambat: 'attention',
  Izin: 'info',
  Sakit: 'care',
  Alpha: 'trouble',
} as const satisfies Record<AttendanceStatus, string>;

const STORED_WORDS: Record<string, AttendanceStatus> = {
  hadir: 'Hadir',
  h: 'Hadir',
  terlambat: 'Terlambat',
  telat: 'Terlambat',
  t: 'Terlambat',
  izin: 'Izin',
  i: 'Izin',
  sakit: 'Sakit',
  s: 'Sakit',
  alpha: 'Alpha',
  alpa: 'Alpha',
  a: 'Alpha',
  'tanpa keterangan': 'Alpha',
};

/** The status that a stored word or letter means, or null. */
export function readAttendance(stored: string | null | undefined): AttendanceStatus | null {
  const word = plain(stored);
  return Object.hasOwn(STORED_WORDS, word) ? STORED_WORDS[word]! : null;
}

/** "H", "T", "I", "S" or "A", as matrices show it. */
export const attendanceLetter = (status: AttendanceStatus): string => status.charAt(0);

/** What a day counts as when its lessons disagree: the first of these that occurs. */
const DAY_ORDER = ['Terlambat', 'Hadir', 'Sakit', 'Izin', 'Alpha'] as const;

/**
 * A student's day from the lessons of that day, as recap, dashboards and report cards count it: whoever was in one
 * lesson was at school, and what explains an absence holds for all of it.
 */
export const foldAttendanceDay = (lessons: readonly (AttendanceStatus | null)[]): AttendanceStatus =>
  DAY_ORDER.find(status => lessons.includes(status)) ?? 'Alpha';
