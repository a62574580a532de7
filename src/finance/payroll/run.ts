import type { Key } from 'react';
import { dayKey } from '@/core/lib/dates';
import { type Components, computeTakeHomePay, type Employee, inColumns, type MonthOfWork } from './payslip';
import type { Presence } from './presence';

/** One line of the monthly run. */
export interface PayrollRunRow extends Employee, Required<MonthOfWork> {}

export interface RunColumns {
  pendapatan: string[];
  potongan: string[];
}

export const INVAL = 'Honor Inval';
const WEEKS = 4;

export const startRow = (employee: Employee): PayrollRunRow => ({
  ...employee,
  bebanJam: 0,
  izin: 0,
  alpa: 0,
  tunjanganLain: 0,
  potonganLain: 0,
  customPendapatan: employee.tarif?.komponen_pendapatan ?? {},
  customPotongan: employee.tarif?.komponen_potongan ?? {},
});

/** Whether somebody worked here by the end of a month. */
const hasBegun = ({ tanggal_masuk }: Employee, periode: string) =>
  (dayKey(tanggal_masuk)?.slice(0, 7) ?? '') <= periode;

/** Who is to be paid for a month. What was ticked for another one stays, except for those who began between the two. */
export const tickedFor = (
  staff: readonly Employee[],
  periode: string,
  before?: { periode: string; ticked: ReadonlySet<Key> },
): ReadonlySet<Key> =>
  new Set(
    staff.flatMap(member => {
      const isDue = member.tarif !== null && hasBegun(member, periode);
      const isSame = before && hasBegun(member, before.periode) === hasBegun(member, periode);
      return (isSame ? before.ticked.has(member.id) : isDue) ? member.id : [];
    }),
  );

const namesIn = (all: Components[]) => [...new Set(all.flatMap(Object.keys))];

/** The components of all tariffs, in the order in which they first appear. */
export const startColumns = (staff: readonly Employee[]): RunColumns => ({
  pendapatan: namesIn(staff.map(({ tarif }) => tarif?.komponen_pendapatan ?? {})),
  potongan: namesIn(staff.map(({ tarif }) => tarif?.komponen_potongan ?? {})),
});

/** The month of a row as its slip tells it: every column, also where the row has no amount. */
export const monthOf = (row: PayrollRunRow, { pendapatan, potongan }: RunColumns): MonthOfWork => ({
  ...row,
  customPendapatan: inColumns(row.customPendapatan, pendapatan),
  customPotongan: inColumns(row.customPotongan, potongan),
});

export const takeHomePay = (row: PayrollRunRow, columns: RunColumns): number =>
  computeTakeHomePay(row.tarif, monthOf(row, columns)).thp;

/**
 * Fills in what the month's records say: typed hours stay, those that earlier records gave and days of leave and absence
 * are replaced.
 */
export const withPresence = (
  row: PayrollRunRow,
  { izin, alpa, jam }: Presence,
  earlier?: Presence,
): PayrollRunRow => ({
  ...row,
  bebanJam: [0, (earlier?.jam ?? 0) * WEEKS].includes(row.bebanJam) ? jam * WEEKS : row.bebanJam,
  izin,
  alpa,
});

/** Pays substitutes by the lesson; whoever taught none gets nothing under this name. */
export const withInval = (row: PayrollRunRow, { inval }: Presence, rate: number): PayrollRunRow => ({
  ...row,
  customPendapatan: { ...row.customPendapatan, [INVAL]: inval * rate },
});
