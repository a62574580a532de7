import { readSession } from '../session/sessionRecord';
import { localDate, todayWib } from './dates';

export const SEMESTER_FILTER_OPTIONS = ['Semua', 'Ganjil', 'Genap'] as const;

export const SEMESTERS = [
  { value: 'Ganjil', label: 'Semester Ganjil' },
  { value: 'Genap', label: 'Semester Genap' },
] as const;

export type Semester = (typeof SEMESTERS)[number]['value'];

/** Under the names of the columns that nearly every table has: to filter by, and to write. */
export interface AcademicPeriod {
  tahun_ajaran: string;
  semester: Semester;
}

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

/** The school year and semester in which a month (YYYY-MM) or a day (YYYY-MM-DD) lies. */
export function periodOfMonth(month: string): AcademicPeriod {
  const [year = 0, number = 1] = month.split('-').map(Number);
  return number >= 7
    ? { tahun_ajaran: `${year}/${year + 1}`, semester: 'Ganjil' }
    : { tahun_ajaran: `${year - 1}/${year}`, semester: 'Genap' };
}

const inOrder = ({ tahun_ajaran, semester }: PeriodSource) =>
  `${tahun_ajaran?.trim().replace('-', '/')} ${semester}`;
const runningOn = (today: Date) => inOrder(periodOfMonth(localDate(today)));

/** Whether the calendar has left a semester behind. */
export const isOver = (period: PeriodSource, today = new Date()): boolean =>
  inOrder(period) < runningOn(today);

/** Whether a school prepares the next semester. From July on "Genap" was only left standing beside the new year. */
export const isAhead = (period: PeriodSource, today: Date): boolean =>
  inOrder(period) > runningOn(today) && (period.semester === 'Ganjil' || today.getMonth() === 11);

const semesterWord = (value: unknown) => (value === 'Ganjil' || value === 'Genap' ? value : null);

interface RecordedPeriod {
  tahun_ajaran: string;
  semester: string;
  aktif_sejak: string | null;
}

/** The period in which a school worked on a day, by its own record; by the calendar where that doesn't go back so far. */
export function periodOfDay(day: string, record: readonly RecordedPeriod[]): AcademicPeriod {
  const begun = record.flatMap(({ aktif_sejak, ...period }) =>
    aktif_sejak && todayWib(new Date(aktif_sejak)) <= day
      ? [{ period: activePeriod(period), since: Date.parse(aktif_sejak) }]
      : [],
  );
  const [last] = begun.sort((a, b) => b.since - a.since);
  return last?.period ?? periodOfMonth(day);
}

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
  return periodOfMonth(localDate()).tahun_ajaran;
}

export function getActiveSemester(record?: PeriodSource | null): Semester {
  return (
    semesterWord(record?.semester) ??
    semesterWord(readSession()?.semester) ??
    periodOfMonth(localDate()).semester
  );
}

export const activePeriod = (record?: PeriodSource | null): AcademicPeriod => ({
  tahun_ajaran: getActiveTahunAjaran(record),
  semester: getActiveSemester(record),
});
