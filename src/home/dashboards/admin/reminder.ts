/*
 * Compares a school's settings with the calendar and returns one reminder at most. The checks go
 * from school year to semester to pass marks, and the first that strikes hides the later ones.
 */
import { isAhead } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';

export interface Reminder {
  type: 'warning' | 'danger';
  title: string;
  message: string;
}

type Settings = Pick<SessionUser, 'tahun_ajaran' | 'semester' | 'kkm_map'>;

/** The one setting that most likely was forgotten; the school year is only asked about in the month it begins. */
export function settingsReminder(
  { tahun_ajaran, semester, kkm_map }: Settings,
  today: Date,
): Reminder | null {
  const month = today.getMonth();
  const year = today.getFullYear();
  // Months count from 0, so 6 is July. In July 2025 both "2025/2026" and "2025-2026" pass; a
  // missing year doesn't.
  if (month === 6 && tahun_ajaran?.trim().replace('-', '/') !== `${year}/${year + 1}`) {
    return {
      type: 'warning',
      title: 'Transisi Tahun Ajaran Baru',
      message: `Sudah memasuki Tahun Ajaran ${year}/${year + 1}. Apakah Anda sudah memperbarui Tahun Ajaran aktif?`,
    };
  }
  const [current, months, past] =
    month < 6 ? ['Genap', 'Januari–Juni', 'Ganjil'] : ['Ganjil', 'Juli–Desember', 'Genap'];
  // In June 2026 Ganjil is the past semester, yet a school already set to 2026/2027 Ganjil is
  // ahead, not late.
  if (semester === past && !isAhead({ tahun_ajaran, semester }, today)) {
    return {
      type: 'danger',
      title: `Pergantian Semester ${current}`,
      message: `Sudah memasuki periode Semester ${current} (${months}), namun sistem masih mendeteksi semester "${past}".`,
    };
  }
  // The default mark alone is one key, so a second is needed to pass; a missing map counts as
  // empty.
  if (Object.keys(kkm_map ?? {}).length > 1) return null;
  return {
    type: 'warning',
    title: 'Pengaturan KKM Kelas Belum Lengkap',
    message:
      'Kustomisasi KKM per kelas belum selesai. Harap cek menu Pengaturan agar perhitungan nilai akhir akurat.',
  };
}
