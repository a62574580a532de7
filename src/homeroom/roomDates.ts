import { dayKey, formatLongDate, localDate, MONTHS, parseDay, weekdayName } from '@/core/lib/dates';
import { recordDay } from '@/discipline/shared/recordDates';

/** The calendar day of a stored date in any of its forms, moments included; null when unreadable. */
export function dayOf(stored: string | null | undefined): string | null {
  const day = dayKey(stored) ? null : recordDay(stored);
  return day ? localDate(day) : dayKey(stored);
}

/** "15 Januari 2025", or "Rabu, 15 Januari 2025"; what is no date stays as it stands. */
export function formatDateIndo(stored: string | null | undefined, withWeekday = false): string {
  const key = dayOf(stored);
  if (!key) return stored?.trim().split('T')[0] || '-';
  const day = parseDay(key);
  return withWeekday ? `${weekdayName(day)}, ${formatLongDate(day)}` : formatLongDate(day);
}

export interface RecordMonth {
  /** YYYY-MM; records without a date come after all months. */
  key: string;
  label: string;
}

export function monthOf(stored: string | null | undefined): RecordMonth {
  const [year, month] = dayKey(stored)?.split('-') ?? [];
  if (!year) return { key: '9999-99', label: 'Lainnya' };
  return { key: `${year}-${month}`, label: `${MONTHS[Number(month) - 1]} ${year}` };
}
