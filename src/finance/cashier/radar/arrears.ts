import { compareKelasOrder } from '@/core/lib/classNames';
import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import type { BillCategory } from '../../bills/billCategories';
import { BILL_MONTHS } from '../../bills/billMonths';
import { schoolYearOf } from '../../budget/realisation';
import { formatCurrency, type KodeTahunAjaran } from '../../shared/keuanganUtils';
import type { BillCard } from '../billCard';
import { type Bill, isOwed, type Payer, priceList, restOf, studentBills, sumOfRests } from '../bills';

export interface Student extends Payer {
  nis: string;
  nama: string;
  wa_ortu: string | null;
  no_telp: string | null;
  no_hp: string | null;
}

/** One thing that a student still owes; what an earlier year left behind names it. */
type Owed = Bill & { thn?: string };

/** A student and all that is owed; nothing for whoever has paid. */
export interface ScannedStudent extends Student {
  owed: Owed[];
}

interface School {
  students: readonly Student[];
  cards: readonly BillCard[];
  categories: readonly BillCategory[];
}

/**
 * What each student owes today: all of earlier years, this year's months up to now, and its compulsory bills. The counter's
 * cart asks for more: it offers the months to come as well.
 */
export function scanTunggakan(
  { students, cards, categories }: School,
  activeYear: KodeTahunAjaran,
  today = new Date(),
): ScannedStudent[] {
  const prices = priceList(categories);
  const cardsOf = groupBy(cards, ({ nis }) => nis);
  return students.map(student => {
    const own = cardsOf.get(student.nis) ?? [];
    const { arrears, months, others } = studentBills(prices, own, student, activeYear, today);
    return { ...student, owed: [...arrears, ...months, ...others].filter(isOwed) };
  });
}

export type ArrearsFilter = 'semua' | 'spp' | 'lainnya';

export interface ArrearsStudent extends Student {
  tunggakan: number;
  /** Line by line, as parents read it. */
  rincianTunggakan: string[];
  /** How many earlier years left something behind. */
  thnHistorisCount: number;
}

export interface ArrearsClassSummary {
  kelas: string;
  total: number;
  /** Debtors, of `totalSiswa` students. */
  count: number;
  totalSiswa: number;
  /** The debtors by name. */
  siswa: ArrearsStudent[];
}

function line({ thn, ...bill }: Owed): string {
  const month = bill.kind === 'spp' && BILL_MONTHS.find(({ key }) => key === bill.key);
  return `${month ? `SPP ${month.name}` : bill.key}${thn ? ` ${schoolYearOf(thn)}` : ''}: ${formatCurrency(restOf(bill))}`;
}

/** The scan by class, with the kind of bill that one looks for. */
export function arrearsByClass(
  students: readonly ScannedStudent[],
  filter: ArrearsFilter,
): ArrearsClassSummary[] {
  const classes = groupBy(students, ({ kelas }) => kelas || '-');
  return [...classes]
    .map(([kelas, inClass]) => {
      const siswa = inClass
        .flatMap(({ owed, ...student }): ArrearsStudent[] => {
          const wanted = owed.filter(
            ({ kind }) => filter === 'semua' || (kind === 'spp') === (filter === 'spp'),
          );
          if (wanted.length === 0) return [];
          return [
            {
              ...student,
              tunggakan: sumOfRests(wanted),
              rincianTunggakan: wanted.map(line),
              thnHistorisCount: new Set(wanted.flatMap(({ thn }) => thn ?? [])).size,
            },
          ];
        })
        .sort((a, b) => compareNatural(a.nama, b.nama));
      return {
        kelas,
        total: siswa.reduce((sum, { tunggakan }) => sum + tunggakan, 0),
        count: siswa.length,
        totalSiswa: inClass.length,
        siswa,
      };
    })
    .sort((a, b) => compareKelasOrder(a.kelas, b.kelas));
}

/** How urgent a class is. */
export function severityOf({ total, count }: Pick<ArrearsClassSummary, 'total' | 'count'>) {
  if (total > 2_000_000) return 'critical';
  if (total > 500_000) return 'warning';
  return count === 0 ? 'clear' : 'normal';
}
