import { type AttendanceStatus, readAttendance } from '@/core/lib/attendance';
import { comparePlain } from '@/core/lib/text';
import type { Counts, LateDay, LessonAttendance } from '../classData';

/**
 * Days with any mark, and on how many of a hundred the student came: late is present, as in the class recap. Nobody can
 * say that of no days at all.
 */
export function presenceOf({ Hadir, Terlambat, Sakit, Izin, Alpha }: Counts) {
  const days = Hadir + Terlambat + Sakit + Izin + Alpha;
  return { days, percent: days > 0 ? `${Math.round(((Hadir + Terlambat) / days) * 100)}%` : '-' };
}

export interface AttendanceEntry {
  tanggal: string | null;
  /** A word of lesson attendance, or what was stored in its place. */
  status: AttendanceStatus | string;
  note: string;
}

const NOTES: Partial<Record<string, string>> = { Hadir: 'Hadir Pembelajaran', Terlambat: 'Terlambat Masuk' };

/** Every lesson and late arrival, newest day first. */
export function attendanceHistory(
  lessons: readonly LessonAttendance[],
  late: readonly LateDay[],
): AttendanceEntry[] {
  const entries: AttendanceEntry[] = lessons.map(({ tanggal, status: stored, mapel, jam }) => {
    const status = readAttendance(stored) ?? (stored?.trim() || 'Hadir');
    const note = jam || NOTES[status] || `Dispensasi / ${status.toUpperCase()}`;
    return { tanggal, status, note: mapel ? `${mapel} · ${note}` : note };
  });
  const noted = new Set(entries.flatMap(({ tanggal, status }) => (status === 'Terlambat' ? tanggal : [])));
  for (const { tanggal, jam_kedatangan } of late)
    if (!noted.has(tanggal))
      entries.push({ tanggal, status: 'Terlambat', note: `Piket Gerbang (${jam_kedatangan})` });
  // Days are YYYY-MM-DD here; what has none stands first, where it is seen.
  return entries.sort((a, b) => comparePlain(b.tanggal ?? '~', a.tanggal ?? '~'));
}
