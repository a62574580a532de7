import { todayWib } from '@/core/lib/dates';

/** The months of a school year, in the order of the bill card and under its column names. */
export const BILL_MONTHS = [
  { key: 'jul', name: 'Juli', half: 'Ganjil' },
  { key: 'ags', name: 'Agustus', half: 'Ganjil' },
  { key: 'sep', name: 'September', half: 'Ganjil' },
  { key: 'okt', name: 'Oktober', half: 'Ganjil' },
  { key: 'nov', name: 'November', half: 'Ganjil' },
  { key: 'des', name: 'Desember', half: 'Ganjil' },
  { key: 'jan', name: 'Januari', half: 'Genap' },
  { key: 'feb', name: 'Februari', half: 'Genap' },
  { key: 'mar', name: 'Maret', half: 'Genap' },
  { key: 'apr', name: 'April', half: 'Genap' },
  { key: 'mei', name: 'Mei', half: 'Genap' },
  { key: 'jun', name: 'Juni', half: 'Genap' },
] as const;

export type BillMonth = (typeof BILL_MONTHS)[number];
export type BillMonthKey = BillMonth['key'];

/** How many months of the school year have begun on a day: 1 in July, 12 in June. */
export const monthsBegun = (date = new Date()): number => ((Number(todayWib(date).slice(5, 7)) + 5) % 12) + 1;
