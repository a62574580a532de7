import { clockWithColon, localDate } from '../lib/dates';

const WITHOUT_TIME = /^\d{4}-\d{2}-\d{2}$/;

/** The moment behind a stored text; a date alone names that calendar day, at 07:00. */
export function readMoment(value: string | null | undefined): Date | null {
  const text = value?.trim();
  if (!text) return null;
  const date = new Date(WITHOUT_TIME.test(text) ? `${text}T07:00` : text);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** YYYY-MM-DDTHH:MM in local time, or the day alone. */
export const writeMoment = (date: Date, showTime: boolean): string =>
  showTime ? `${localDate(date)}T${clockWithColon(date)}` : localDate(date);

export interface DayCell {
  date: Date;
  isInMonth: boolean;
}

/** Five or six full weeks, Sunday first, that hold the whole month. */
export function monthCells(year: number, month: number): DayCell[] {
  const lead = new Date(year, month, 1).getDay();
  const days = new Date(year, month + 1, 0).getDate();
  return Array.from({ length: lead + days > 35 ? 42 : 35 }, (_, at) => {
    const date = new Date(year, month, at - lead + 1);
    return { date, isInMonth: date.getMonth() === month };
  });
}
