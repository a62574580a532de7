import { dayKey, MONTHS, parseDay } from '@/core/lib/dates';

const SECONDS = /^\d{10}$/;
const MILLISECONDS = /^\d{11,13}$/;

/** The day of a record: a stored date in any of its forms, a moment, or a count since 1970. Null when unreadable. */
export function recordDay(stored: string | null | undefined): Date | null {
  const text = stored?.trim() ?? '';
  if (SECONDS.test(text)) return new Date(Number(text) * 1000);
  if (MILLISECONDS.test(text)) return new Date(Number(text));
  const isMoment = text.includes('T') || text.includes(':');
  const key = isMoment ? null : dayKey(text);
  if (key) return parseDay(key);
  const moment = new Date(text);
  return Number.isNaN(moment.getTime()) ? null : moment;
}

/** "5 Jan 2026"; what is no date stays as it stands. */
export function shortDay(stored: string | null | undefined): string {
  const day = recordDay(stored);
  if (!day) return stored?.split('T')[0] || '-';
  return `${day.getDate()} ${MONTHS[day.getMonth()]!.slice(0, 3)} ${day.getFullYear()}`;
}
