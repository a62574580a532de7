import { settingNames } from '@/core/lib/classNames';
import type { BillCategory } from '../bills/billCategories';
import { isMonthlyFee, reaches, readTargetKelas } from '../bills/billLevels';
import { BILL_MONTHS, type BillMonthKey, monthsBegun } from '../bills/billMonths';
import { type KodeTahunAjaran, normalizeKodeTahunAjaran, wholeRupiah } from '../shared/keuanganUtils';
import { type BillCard, otherBillsPaid } from './billCard';

/** The fee of a school that has set none. */
export const USUAL_FEE = 150_000;

/** One thing that a student pays for in one school year. */
export interface Bill {
  /** Unique within the student's bills. */
  id: string;
  /** A month of the fee, or another bill. Names are free text: what is paid is told by kind, key and year alone. */
  kind: 'spp' | 'other';
  /** The month's column or the bill's name. */
  key: string;
  year: KodeTahunAjaran;
  /** Its name in the cart. */
  name: string;
  /** Its name among its like. */
  label: string;
  amount: number;
  paid: number;
  /** Of a month or year that hasn't begun yet. */
  isLater?: boolean;
}

export const restOf = ({ amount, paid }: Pick<Bill, 'amount' | 'paid'>): number => Math.max(0, amount - paid);

export const sumOfRests = (bills: readonly Bill[]): number =>
  bills.reduce((sum, bill) => sum + restOf(bill), 0);

/** The monthly fee among the bills of a class: the oldest counts. */
export const monthlyRate = (categories: readonly BillCategory[]): number =>
  wholeRupiah(categories.find(isMonthlyFee)?.nominal_default) || USUAL_FEE;

/** The other bills that must be paid; of two with one name the older. */
export const compulsoryBills = (categories: readonly BillCategory[]): BillCategory[] =>
  categories.filter(
    (category, index) =>
      !isMonthlyFee(category) &&
      category.sifat === 'Wajib' &&
      categories.findIndex(({ nama_tagihan }) => nama_tagihan === category.nama_tagihan) === index,
  );

/** What a class pays in a year. */
interface Prices {
  rate: number;
  compulsory: readonly BillCategory[];
}

/** What each class of the school pays, worked out once however many students are judged by it. */
export function priceList(categories: readonly BillCategory[]): (kelas: string | null) => Prices {
  const levels = categories.map(category => readTargetKelas(category.target_kelas));
  const known = new Map<string | null, Prices>();
  return kelas => {
    let prices = known.get(kelas);
    if (!prices) {
      const names = settingNames(kelas);
      const own = categories.filter((_, index) => reaches(levels[index]!, names));
      prices = { rate: monthlyRate(own), compulsory: compulsoryBills(own) };
      known.set(kelas, prices);
    }
    return prices;
  };
}

/** Whether a bill was there before a school year ended: a new one is no debt of all the years before it. */
export function existedIn({ created_at }: Pick<BillCategory, 'created_at'>, year: KodeTahunAjaran): boolean {
  const code = normalizeKodeTahunAjaran(year);
  if (!/^\d{4}$/.test(code)) return true;
  return new Date(created_at) < new Date(`20${code.slice(2)}-07-01T00:00:00+07:00`);
}

const isJune = (day: Date): boolean => monthsBegun(day) === 12;

const isOf =
  (year: KodeTahunAjaran) =>
  ({ tahun_ajaran }: Pick<BillCard, 'tahun_ajaran'>): boolean =>
    normalizeKodeTahunAjaran(tahun_ajaran) === year;

/**
 * The year that a student pays for. Everybody who is there in June has a card of the running year: whoever has none is
 * entered for the next one, and pays his uniform before it begins.
 */
export function billedYear(
  cards: readonly Pick<BillCard, 'tahun_ajaran'>[],
  activeYear: KodeTahunAjaran,
  today = new Date(),
): KodeTahunAjaran {
  if (!isJune(today) || cards.some(isOf(activeYear))) return activeYear;
  const second = activeYear.slice(2);
  return second + String((Number(second) + 1) % 100).padStart(2, '0');
}

const months = (card: BillCard | null, rate: number, year: KodeTahunAjaran, begun: number): Bill[] =>
  BILL_MONTHS.map(({ key, name }, index) => ({
    id: `${year} ${key}`,
    kind: 'spp',
    key,
    year,
    name: `SPP Bulan ${name}`,
    label: name,
    amount: rate,
    paid: wholeRupiah(card?.[key as BillMonthKey]),
    isLater: index >= begun,
  }));

function others(card: BillCard | null, categories: readonly BillCategory[], year: KodeTahunAjaran): Bill[] {
  const paid = card ? otherBillsPaid(card) : {};
  return categories.map(({ nama_tagihan, nominal_default }) => ({
    id: `${year} ${nama_tagihan}`,
    kind: 'other',
    key: nama_tagihan,
    year,
    name: nama_tagihan,
    label: nama_tagihan,
    amount: wholeRupiah(nominal_default),
    paid: wholeRupiah(paid[nama_tagihan] ?? paid[nama_tagihan.toUpperCase()]),
  }));
}

/** An unpaid item of an earlier year. */
export interface PastYearArrear extends Bill {
  /** The year as the card has it. */
  thn: string;
  kls: string;
}

export interface StudentBills {
  /** The running one, or the next one of whoever comes then. */
  year: KodeTahunAjaran;
  rate: number;
  /** Of this year, paid ones included. */
  months: Bill[];
  others: Bill[];
  /** What earlier years left behind, oldest first. */
  arrears: PastYearArrear[];
}

/**
 * All that can be taken from a student, from the cards of all years. A year is judged by its card: the class in which it
 * was spent, and its own fee. While a year runs, both are today's; in June students are promoted and new fees entered,
 * and from then on the card alone knows what the year has cost.
 */
export function studentBills(
  pricesOf: ReturnType<typeof priceList>,
  cards: readonly BillCard[],
  kelas: string | null,
  activeYear: KodeTahunAjaran,
  today = new Date(),
): StudentBills {
  const year = billedYear(cards, activeYear, today);
  const isCurrent = isOf(year);
  const isLater = year !== activeYear;
  const current = cards.find(isCurrent) ?? null;
  const judged = (card: BillCard): Prices => {
    const prices = pricesOf(card.kelas);
    return { ...prices, rate: wholeRupiah(card.nominal) || prices.rate };
  };
  const { rate, compulsory } =
    current && !isLater && isJune(today)
      ? judged({ ...current, kelas: current.kelas ?? kelas })
      : pricesOf(kelas);

  const arrears = cards
    .filter(card => !isCurrent(card))
    .flatMap(card => {
      const year = normalizeKodeTahunAjaran(card.tahun_ajaran);
      const own = judged(card);
      const owed = own.compulsory.filter(category => existedIn(category, year));
      return [
        ...months(card, own.rate, year, 12).map(month => ({ ...month, label: `SPP ${month.label}` })),
        ...others(card, owed, year),
      ]
        .filter(bill => restOf(bill) > 0)
        .map(bill => ({
          ...bill,
          name: `${bill.name} [${card.tahun_ajaran}]`,
          thn: card.tahun_ajaran,
          kls: card.kelas || '?',
        }));
    })
    .sort((a, b) => (a.thn < b.thn ? -1 : Number(a.thn > b.thn)));

  return {
    year,
    rate,
    months: months(current, rate, year, isLater ? 0 : monthsBegun(today)),
    others: others(current, compulsory, year).map(bill => ({ ...bill, isLater })),
    arrears,
  };
}
