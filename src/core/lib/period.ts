import { readSession } from '../session/sessionRecord';

export const SEMESTER_FILTER_OPTIONS = ['Semua', 'Ganjil', 'Genap'] as const;

export const SEMESTERS = [
  { value: 'Ganjil', label: 'Semester Ganjil' },
  { value: 'Genap', label: 'Semester Genap' },
] as const;

export interface PeriodSource {
  tahun_ajaran?: string | null;
  tahun_ajaran_aktif?: string | null;
  semester?: string | null;
}

const DEVICE_YEAR = 'TaviNelo_tahun_aktif';

const slashed = (value: unknown): string | null =>
  typeof value === 'string' && value.includes('/') ? value.trim() : null;

function deviceYear(): string | null {
  const text = localStorage.getItem(DEVICE_YEAR)?.trim() ?? '';
  if (text.includes('/')) return text;
  return text.length === 4 ? `20${text.slice(0, 2)}/20${text.slice(2)}` : null;
}

const inFirstSemester = (date: Date) => date.getMonth() >= 6;

/** The current school year: of the given record, the device, the session, else of today. */
export function getActiveTahunAjaran(record?: PeriodSource | null): string {
  const given = slashed(record?.tahun_ajaran) ?? slashed(record?.tahun_ajaran_aktif);
  if (given) return given;
  try {
    const stored = deviceYear() ?? slashed(readSession()?.tahun_ajaran);
    if (stored) return stored;
  } catch {
    // Storage may be closed to the page; today's date still tells the year.
  }
  const today = new Date();
  const first = inFirstSemester(today) ? today.getFullYear() : today.getFullYear() - 1;
  return `${first}/${first + 1}`;
}

const semesterWord = (value: unknown) => (value === 'Ganjil' || value === 'Genap' ? value : null);

export function getActiveSemester(record?: PeriodSource | null): 'Ganjil' | 'Genap' {
  return (
    semesterWord(record?.semester) ??
    semesterWord(readSession()?.semester) ??
    (inFirstSemester(new Date()) ? 'Ganjil' : 'Genap')
  );
}

/** Both, under the names of the columns that nearly every table has: to filter by, and to write. */
export const activePeriod = (record?: PeriodSource | null) => ({
  tahun_ajaran: getActiveTahunAjaran(record),
  semester: getActiveSemester(record),
});
