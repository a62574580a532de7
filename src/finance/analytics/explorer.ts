import { addDays, formatLongDate, MONTHS, todayWib, WEEKDAYS } from '@/core/lib/dates';
import type { CashBookLine } from '../cashbook/ledger';

/** A month as "01" to "12", the last seven days, or the whole year. */
export type Period = '7_DAYS' | 'ALL' | (string & {});

export type Kind = 'SEMUA' | 'MASUK' | 'KELUAR';

const WEEK_MS = 7 * 86_400_000;

const monthKey = (year: number, month: number) => `${year}-${String(month).padStart(2, '0')}`;

/** The months that hold the period's lines, newest first. The last seven days end where the year begins. */
export function monthsOf(period: Period, year: number, now = new Date()): string[] {
  if (period === 'ALL') return Array.from({ length: 12 }, (_, index) => monthKey(year, 12 - index));
  if (period !== '7_DAYS') return [`${year}-${period}`];
  const ends = [now, new Date(now.getTime() - WEEK_MS)].map(moment => todayWib(moment).slice(0, 7));
  return [...new Set(ends)].filter(month => month.startsWith(String(year)));
}

export const periodText = (period: Period, year: number): string => {
  if (period === 'ALL') return `Seluruh transaksi kas tahun ${year}`;
  if (period === '7_DAYS') return 'Transaksi kas 7 hari terakhir';
  return `Kas bulan ${MONTHS[Number(period) - 1]} ${year}`;
};

/** What a line is worth in sums: a refused request has cost nothing. */
const worth = (line: CashBookLine) => (line.status_approval === 'REJECTED' ? 0 : line.nominal);

export const categoryKey = ({ kategori }: Pick<CashBookLine, 'kategori'>): string =>
  kategori?.trim() || 'Kas / Lainnya';

export function periodRows(
  lines: readonly CashBookLine[],
  period: Period,
  kind: Kind,
  now = new Date(),
): CashBookLine[] {
  const since = period === '7_DAYS' ? now.getTime() - WEEK_MS : 0;
  return lines.filter(
    ({ waktu, jenis_transaksi }) =>
      (kind === 'SEMUA' || jenis_transaksi === kind) && (!since || new Date(waktu).getTime() >= since),
  );
}

export interface CategorySummary {
  name: string;
  count: number;
  total: number;
}

/** What each category holds, the largest first. */
export function categorySummary(lines: readonly CashBookLine[]): CategorySummary[] {
  const sums = new Map<string, CategorySummary>();
  for (const line of lines) {
    const name = categoryKey(line);
    const sum = sums.get(name) ?? { name, count: 0, total: 0 };
    sum.count++;
    sum.total += worth(line);
    sums.set(name, sum);
  }
  return [...sums.values()].sort((a, b) => b.total - a.total);
}

const searchText = (line: CashBookLine) =>
  [
    line.kategori,
    line.sub_kategori,
    line.keterangan,
    line.nama_siswa,
    line.nama_pihak,
    line.petugas,
    line.id_trx,
    line.sumber_dana,
  ]
    .map(text => text ?? '')
    .join(' ')
    .toLowerCase();

export function visibleRows(
  lines: readonly CashBookLine[],
  category: string | null,
  search: string,
): CashBookLine[] {
  const text = search.trim() && search.toLowerCase();
  return lines.filter(
    line => (!category || categoryKey(line) === category) && (!text || searchText(line).includes(text)),
  );
}

export interface FlowTotals {
  masuk: number;
  keluar: number;
  count: number;
}

export function totalsOf(lines: readonly CashBookLine[]): FlowTotals {
  const totals = { masuk: 0, keluar: 0, count: lines.length };
  for (const line of lines) totals[line.jenis_transaksi === 'MASUK' ? 'masuk' : 'keluar'] += worth(line);
  return totals;
}

export interface CashDayGroup extends FlowTotals {
  /** YYYY-MM-DD of the school's clock. */
  dateKey: string;
  name: string;
  /** "Hari Ini", "Kemarin". */
  mark?: string;
  lines: CashBookLine[];
}

/** Lines newest first, day by day. */
export function dayGroups(lines: readonly CashBookLine[], now = new Date()): CashDayGroup[] {
  const days = new Map<string, CashBookLine[]>();
  for (const line of lines) {
    const key = todayWib(new Date(line.waktu));
    const day = days.get(key);
    if (day) day.push(line);
    else days.set(key, [line]);
  }
  const today = todayWib(now);
  const marks: Record<string, string> = { [today]: 'Hari Ini', [addDays(today, -1)]: 'Kemarin' };
  return [...days].map(([dateKey, own]) => {
    const [year, month, day] = dateKey.split('-').map(Number) as [number, number, number];
    const date = new Date(year, month - 1, day);
    return {
      ...totalsOf(own),
      dateKey,
      name: `${WEEKDAYS[date.getDay()]}, ${formatLongDate(date)}`,
      mark: marks[dateKey],
      lines: own,
    };
  });
}

/** Whether a day shows its lines: as it was last left, else the newest alone, or every one that a search has found. */
export const isDayOpen = (
  openDays: Readonly<Record<string, boolean>>,
  dateKey: string,
  isFirst: boolean,
  search: string,
): boolean => (search.trim() ? openDays[dateKey] !== false : (openDays[dateKey] ?? isFirst));
