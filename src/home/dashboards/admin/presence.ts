import { readAttendance } from '@/core/lib/attendance';
import { comparePlain } from '@/core/lib/text';

/** One student in one lesson. */
export interface LessonMark {
  nis: string | null;
  nama: string | null;
  kelas: string | null;
  status: string | null;
}

const studentOf = ({ nis, nama }: Pick<LessonMark, 'nis' | 'nama'>) => nis || nama;

/** Everybody who was in at least one lesson. */
function studentsPresent(marks: readonly LessonMark[]): Set<string> {
  return new Set(marks.filter(({ status }) => status === 'Hadir').flatMap(mark => studentOf(mark) || []));
}

/** How many students were in at least one lesson of a day, and how many were marked but in none. */
export function countPresence(marks: readonly LessonMark[]): { hadir: number; absen: number } {
  const hadir = studentsPresent(marks).size;
  return { hadir, absen: new Set(marks.flatMap(mark => studentOf(mark) || [])).size - hadir };
}

/** As on every screen that tells who was there. */
export const PRESENCE_COLORS = { hadir: 'var(--color-good)', absen: 'var(--color-trouble)' };

/** A day of the trend, named by its day of the month. */
export interface DayPoint {
  name: string;
  hadir: number;
  absen: number;
}

export interface AbsentStudent {
  nis: string | null;
  nama: string;
  kelas: string;
  status: string;
}

const WEIGHT: Partial<Record<string, number>> = { Sakit: 3, Izin: 2, Alpha: 1 };
const weightOf = (status: string) => WEIGHT[readAttendance(status) ?? ''] ?? 0;

/** Who was in no lesson today, each with the word that explains the absence best: illness before leave before none. */
export function absentStudents(marks: readonly LessonMark[]): AbsentStudent[] {
  const present = studentsPresent(marks);
  const absent = new Map<string, AbsentStudent>();
  for (const mark of marks) {
    const student = studentOf(mark);
    if (!student || present.has(student)) continue;
    const status = mark.status ?? '';
    const known = absent.get(student);
    if (known && weightOf(known.status) >= weightOf(status)) continue;
    absent.set(student, {
      nis: mark.nis,
      nama: mark.nama || 'Tanpa Nama',
      kelas: mark.kelas || '-',
      status,
    });
  }
  return [...absent.values()].sort((a, b) => comparePlain(a.kelas, b.kelas) || comparePlain(a.nama, b.nama));
}

/** The sentence about classes whose attendance nobody has taken today; null when none is missing. */
export function missingClasses(
  classes: readonly string[],
  marks: readonly Pick<LessonMark, 'kelas'>[],
): string | null {
  const done = new Set(marks.map(({ kelas }) => kelas));
  const missing = classes.filter(name => !done.has(name));
  if (missing.length === 0) return null;
  if (missing.length === classes.length) return 'Belum ada satupun kelas yang mengisi presensi hari ini.';
  const names = missing.slice(0, 3).join(', ') + (missing.length > 3 ? ', dll' : '');
  return `Terdapat ${missing.length} kelas yang belum mengisi presensi hari ini (${names}).`;
}
