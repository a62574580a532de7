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
};

/** The status that a stored word or letter means, or null. */
export function readAttendance(stored: string | null | undefined): AttendanceStatus | null {
  const word = stored?.trim().toLowerCase() ?? '';
  return Object.hasOwn(STORED_WORDS, word) ? STORED_WORDS[word]! : null;
}

/** "H", "T", "I", "S" or "A", as matrices show it. */
export const attendanceLetter = (status: AttendanceStatus): string => status.charAt(0);

/**
 * A student's day from the lessons of that day. Whoever was in one lesson was at school; sick and on leave hold only
 * when all lessons agree, and a word that nobody knows agrees with neither.
 */
export function foldAttendanceDay(lessons: readonly (AttendanceStatus | null)[]): AttendanceStatus {
  if (lessons.includes('Terlambat')) return 'Terlambat';
  if (lessons.includes('Hadir')) return 'Hadir';
  const [first] = lessons;
  return (first === 'Sakit' || first === 'Izin') && lessons.every(status => status === first)
    ? first
    : 'Alpha';
}
