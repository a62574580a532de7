import { spokenName } from '@/core/lib/classNames';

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
  /** The word that explains the absence best: illness before leave before none. */
  status: string;
}

/** The sentence about classes whose attendance nobody has taken today; null when none is missing. */
export function missingClasses(classes: readonly string[], done: readonly string[]): string | null {
  const taken = new Set(done.map(spokenName));
  const missing = classes.filter(name => !taken.has(spokenName(name)));
  if (missing.length === 0) return null;
  if (missing.length === classes.length) return 'Belum ada satupun kelas yang mengisi presensi hari ini.';
  const names = missing.slice(0, 3).join(', ') + (missing.length > 3 ? ', dll' : '');
  return `Terdapat ${missing.length} kelas yang belum mengisi presensi hari ini (${names}).`;
}
