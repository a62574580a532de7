import { reportFinanceError } from '../shared/keuanganUtils';

const EVERYONE = ['SEMUA'];

/** The levels that a bill is meant for; a list that is missing, empty or unreadable stands for all. */
export function readTargetKelas(stored: unknown): string[] {
  let levels = stored;
  if (typeof stored === 'string' && stored.trim()) {
    try {
      levels = JSON.parse(stored);
    } catch (error) {
      reportFinanceError('parseTargetKelas', error);
    }
  }
  return Array.isArray(levels) && levels.length > 0 ? levels.map(String) : EVERYONE;
}

/** Whether a bill for these levels is meant for a class, given the names under which settings know it. */
export const reaches = (levels: readonly string[], classNames: readonly string[]): boolean =>
  levels.some(level => level === 'SEMUA' || classNames.includes(level));

const folded = (name: string) => name.replace(/\s+/g, ' ').trim().toUpperCase();

/** Blanks and letter case tell no bills apart: older cards and lines write one name in several ways. */
export const sameBill = (a: string, b: string): boolean => a === b || folded(a) === folded(b);

/** Whether a bill is the monthly fee; every other is paid once a year. */
export const isMonthlyFee = ({ nama_tagihan }: { nama_tagihan: string }): boolean =>
  /SPP|SYAHRIYAH/.test(nama_tagihan.toUpperCase());

/** The name under which payments of a bill are stored: all monthly fees have one. */
export const paidName = (bill: { nama_tagihan: string }): string =>
  isMonthlyFee(bill) ? 'SPP' : bill.nama_tagihan;

export const paidNames = (bills: readonly { nama_tagihan: string }[]): string[] => [
  ...new Set(bills.map(paidName)),
];
