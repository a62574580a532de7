import { compareNatural } from '@/core/lib/text';
import { reportFinanceError } from './keuanganUtils';

/** The level of a class, by which bills are told: "XI-IPA-1" gives "XI", "7.2" gives "7", "TK A 2" gives "TK A". */
export function getTingkatTagihan(kelas: string | null | undefined): string {
  const name = (kelas ?? '').toUpperCase().trim();
  return /^TK( [AB])?/.exec(name)?.[0] ?? name.split(/[\s.-]+/)[0]!;
}

const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'];
const KINDERGARTEN: Record<string, number> = { TK: -3, 'TK A': -2, 'TK B': -1 };

const rank = (level: string) =>
  KINDERGARTEN[level] ?? (ROMAN.indexOf(level) + 1 || Number.parseInt(level, 10) || 999);

/** From kindergarten upwards, whether levels are written "VII" or "7". */
export const compareTingkat = (a: string, b: string): number => rank(a) - rank(b) || compareNatural(a, b);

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

/** Whether a bill is meant for a level. */
export function appliesToTingkat({ target_kelas }: { target_kelas: unknown }, tingkat: string): boolean {
  const levels = readTargetKelas(target_kelas);
  return levels.includes('SEMUA') || levels.includes(tingkat);
}

/** Whether a bill is the monthly fee; every other is paid once a year. */
export const isMonthlyFee = ({ nama_tagihan }: { nama_tagihan: string }): boolean =>
  /SPP|SYAHRIYAH/.test(nama_tagihan.toUpperCase());

/** The name under which payments of a bill are stored: all monthly fees have one. */
export const paidName = (bill: { nama_tagihan: string }): string =>
  isMonthlyFee(bill) ? 'SPP' : bill.nama_tagihan;

export const paidNames = (bills: readonly { nama_tagihan: string }[]): string[] => [
  ...new Set(bills.map(paidName)),
];
