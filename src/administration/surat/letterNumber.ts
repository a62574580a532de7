import { dayKey, localDate, parseDay } from '@/core/lib/dates';

/** The next outgoing letter's number: all kinds of a year share one count. */
export const nextLetterNumber = (
  code: string,
  lettersOfYear: number,
  year = new Date().getFullYear(),
): string => `${code} / ${String(lettersOfYear + 1).padStart(3, '0')} / ${year}`;

/** The year among whose letters one is numbered: in January some still bear a day of December. */
export const letterYear = (tanggal: string | null): number =>
  Number(tanggal?.slice(0, 4)) || new Date().getFullYear();

/** How far a year's letters are numbered: one that was deleted gives its number to no other. */
export const lastSerial = (lettersOfYear: number, newest: readonly (string | null)[], year: number): number =>
  Math.max(
    lettersOfYear,
    ...newest.map(number => Number(number?.match(RegExp(`/ *(\\d{3,}) */ *${year}$`))?.[1] ?? 0)),
  );

/** To be completed by hand. */
export const blankLetterNumber = (code: string, year = new Date().getFullYear()): string =>
  `Nomor: ${code} /      / ${year}`;

const shortDay = new Intl.DateTimeFormat('id-ID', { day: '2-digit', month: 'short', year: 'numeric' });

/** A letter's date in the register. Letters from free templates may hold any text. */
export function letterDay(stored: string | null): string {
  const key = dayKey(stored?.includes('T') ? localDate(new Date(stored)) : stored);
  return key ? shortDay.format(parseDay(key)) : stored || '-';
}
