import { compareKelasOrder, settingNames } from '@/core/lib/classNames';
import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import type { BillCategory } from '../../shared/billCategories';
import { isMonthlyFee, reaches, readTargetKelas } from '../../shared/billLevels';
import { BILL_MONTHS, monthsBegun } from '../../shared/billMonths';
import {
  formatCurrency,
  type KodeTahunAjaran,
  normalizeKodeTahunAjaran,
  wholeRupiah,
} from '../../shared/keuanganUtils';
import { type BillCard, otherBillsPaid } from '../billCard';
import { existedIn, USUAL_FEE } from '../bills';

export interface Student {
  nis: string;
  nama: string;
  kelas: string | null;
  wa_ortu: string | null;
  no_telp: string | null;
  no_hp: string | null;
}

/** One thing that a student still owes. */
interface Shortfall {
  kind: 'spp' | 'lainnya';
  /** The month's column in capitals, or the bill's name. */
  name: string;
  amount: number;
  /** The earlier year that left it behind, as its card names it. */
  thn?: string;
}

/** A student and all that is owed; nothing for whoever has paid. */
export interface ScannedStudent extends Student {
  owed: Shortfall[];
}

interface School {
  students: readonly Student[];
  cards: readonly BillCard[];
  categories: readonly BillCategory[];
}

/**
 * What each student owes today: this year's months up to now, all twelve of the earlier years that have a card, and the
 * compulsory bills. The counter's cart asks for more: it offers the months to come as well.
 */
export function scanTunggakan(
  { students, cards, categories }: School,
  activeYear: KodeTahunAjaran,
  today = new Date(),
): ScannedStudent[] {
  const bills = categories.map(category => ({
    ...category,
    levels: readTargetKelas(
      category.target_kelas,
      isMonthlyFee(category) ? 'parseTargetKelas:spp' : 'parseTargetKelas:wajib',
    ),
    due: wholeRupiah(category.nominal_default),
  }));
  const fees = bills.filter(isMonthlyFee);
  const compulsory = bills.filter(bill => !isMonthlyFee(bill) && bill.sifat === 'Wajib');
  const usual = fees.find(({ nama_tagihan }) => nama_tagihan.toUpperCase().includes('SPP'));
  const window = monthsBegun(today);

  const cardsOf = groupBy(cards, ({ nis }) => nis);
  const empty = { tahun_ajaran: activeYear } as BillCard;

  function shortfalls(card: BillCard, classNames: string[]): Shortfall[] {
    const year = normalizeKodeTahunAjaran(card.tahun_ajaran);
    const isCurrent = year === activeYear;
    const thn = isCurrent ? undefined : card.tahun_ajaran;
    const rate = isCurrent
      ? (fees.find(({ levels }) => reaches(levels, classNames)) ?? usual)?.due || USUAL_FEE
      : wholeRupiah(card.nominal) || usual?.due || USUAL_FEE;
    const paid = otherBillsPaid(card);
    return [
      ...BILL_MONTHS.slice(0, isCurrent ? window : 12).map(({ key }) => ({
        kind: 'spp' as const,
        name: key.toUpperCase(),
        amount: rate - wholeRupiah(card[key]),
        thn,
      })),
      ...compulsory
        .filter(
          bill => reaches(bill.levels, isCurrent ? classNames : []) && (isCurrent || existedIn(bill, year)),
        )
        .map(({ nama_tagihan: name, due }) => ({
          kind: 'lainnya' as const,
          name,
          amount: due - wholeRupiah(paid[name.toUpperCase()] ?? paid[name]),
          thn,
        })),
    ].filter(({ amount }) => amount > 0);
  }

  return students.map(student => {
    const own = cardsOf.get(student.nis) ?? [];
    const hasCurrent = own.some(card => normalizeKodeTahunAjaran(card.tahun_ajaran) === activeYear);
    const classNames = settingNames(student.kelas);
    const owed = (hasCurrent ? own : [...own, empty]).flatMap(card => shortfalls(card, classNames));
    return { ...student, owed };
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

const line = ({ kind, name, amount, thn }: Shortfall) =>
  `${kind === 'spp' ? `SPP ${name}` : name}${thn ? ` [TA ${thn}]` : ''}: ${formatCurrency(amount)}`;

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
          const wanted = owed.filter(({ kind }) => filter === 'semua' || kind === filter);
          if (wanted.length === 0) return [];
          return [
            {
              ...student,
              tunggakan: wanted.reduce((sum, { amount }) => sum + amount, 0),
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
