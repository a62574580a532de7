const TWO = (value: number) => String(value).padStart(2, '0');

/** YYYY-MM-DD of the device's local day. */
export function localDate(date = new Date()): string {
  return `${date.getFullYear()}-${TWO(date.getMonth() + 1)}-${TWO(date.getDate())}`;
}

const WIB_MS = 7 * 3_600_000;

/** The calendar date YYYY-MM-DD as the school's clock in western Indonesia sees it. */
export function todayWib(date = new Date()): string {
  return new Date(date.getTime() + WIB_MS).toISOString().slice(0, 10);
}

/** DD/MM/YYYY, the form in which the lesson screen stores a day. */
export function slashDate(date = new Date()): string {
  return `${TWO(date.getDate())}/${TWO(date.getMonth() + 1)}/${date.getFullYear()}`;
}

const YEAR_FIRST = /^(\d{4})[/-](\d{1,2})[/-](\d{1,2})/;
const DAY_FIRST = /^(\d{1,2})[/-](\d{1,2})[/-](\d{4})(?!\d)/;

/** One key YYYY-MM-DD for a day stored in figures, its year first or last: 2026-08-05, 5/8/2026; null when unreadable. */
export function dayKey(stored: string | null | undefined): string | null {
  const text = stored?.trim() ?? '';
  const parts = YEAR_FIRST.exec(text)?.slice(1) ?? DAY_FIRST.exec(text)?.slice(1).reverse();
  const [year, month, day] = parts ?? [];
  if (!year || !month || !day || +month < 1 || +month > 12 || +day < 1 || +day > 31) return null;
  return `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
}

/** All stored forms of one day, for a filter: YYYY-MM-DD, DD/MM/YYYY and D/M/YYYY. */
export function dateVariants(key: string): string[] {
  const [year = '', month = '', day = ''] = key.split('-');
  return [...new Set([key, `${day}/${month}/${year}`, `${+day}/${+month}/${year}`])];
}

/** A day key as a local date at midnight, safe from time-zone shifts. */
export function parseDay(key: string): Date {
  const [year = 0, month = 1, day = 1] = key.split('-').map(Number);
  return new Date(year, month - 1, day);
}

/** The day key that many days later; a negative count goes back. */
export function addDays(key: string, count: number): string {
  const date = parseDay(key);
  date.setDate(date.getDate() + count);
  return localDate(date);
}

export const WEEKDAYS = ['Minggu', 'Senin', 'Selasa', 'Rabu', 'Kamis', 'Jumat', 'Sabtu'] as const;

export type Weekday = (typeof WEEKDAYS)[number];

export const MONTHS = [
  'Januari',
  'Februari',
  'Maret',
  'April',
  'Mei',
  'Juni',
  'Juli',
  'Agustus',
  'September',
  'Oktober',
  'November',
  'Desember',
] as const;

export const weekdayName = (date = new Date()): Weekday => WEEKDAYS[date.getDay()]!;

/** "5 Agustus 2026". */
export const formatLongDate = (date: Date): string =>
  `${date.getDate()} ${MONTHS[date.getMonth()]} ${date.getFullYear()}`;

/** "Rabu, 5 Agustus": a day of this week. */
export const formatWeekday = (date: Date): string =>
  `${weekdayName(date)}, ${date.getDate()} ${MONTHS[date.getMonth()]}`;

/** "5 Agu 2026". */
export const formatShortDate = (date: Date): string =>
  `${date.getDate()} ${MONTHS[date.getMonth()]?.slice(0, 3)} ${date.getFullYear()}`;

/** A stored day as people say it: "5 Agustus 2026". A text that is no date stays as it stands. */
export function spokenDay(stored: string | null | undefined): string {
  const key = dayKey(stored);
  return key ? formatLongDate(parseDay(key)) : (stored ?? '-');
}

/** Hours and minutes joined by a point ("07.05"): attendance, lateness, worship. */
export const clockWithPoint = (date = new Date()): string =>
  `${TWO(date.getHours())}.${TWO(date.getMinutes())}`;

/** "5 Agu 2026, 07.05". */
export const formatMoment = (date: Date): string => `${formatShortDate(date)}, ${clockWithPoint(date)}`;

/** Hours and minutes joined by a colon ("07:05"): timetable. */
export const clockWithColon = (date = new Date()): string =>
  `${TWO(date.getHours())}:${TWO(date.getMinutes())}`;
