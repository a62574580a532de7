import { settingNames } from '@/core/lib/classNames';
import { isEnrolled, wasAtSchool } from '@/core/lib/students';
import type { BillCategory } from '../bills/billCategories';
import { isMonthlyFee, reaches, readTargetKelas, sameBill } from '../bills/billLevels';
import { BILL_MONTHS, monthsBegun } from '../bills/billMonths';
import { type KodeTahunAjaran, normalizeKodeTahunAjaran, wholeRupiah } from '../shared/keuanganUtils';
import { type BillCard, billAmounts, paidForBill } from './billCard';

/** What the counter offers to take where a school has set no fee. */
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
  /**
   * Can be paid, and isn't owed:
   * - later: the month, the year or the school hasn't begun yet, or the school asks for no monthly fee
   * - before: the month was over when the school's fee began here
   */
  notOwed?: 'later' | 'before' | undefined;
}

export const restOf = ({ amount, paid }: Pick<Bill, 'amount' | 'paid'>): number => Math.max(0, amount - paid);

export const isOwed = (bill: Bill): boolean => !bill.notOwed && restOf(bill) > 0;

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
      categories.findIndex(({ nama_tagihan }) => sameBill(nama_tagihan, category.nama_tagihan)) === index,
  );

/** What a class pays in a year. */
interface Prices<Other = BillCategory> {
  rate: number;
  /** Whether the school asks for a monthly fee at all. */
  isCharged: boolean;
  compulsory: readonly Other[];
}

type Priced = Pick<BillCategory, 'nama_tagihan' | 'nominal_default'>;

/** What each class of the school pays, worked out once however many students are judged by it. */
export function priceList(categories: readonly BillCategory[]): (kelas: string | null) => Prices {
  const levels = categories.map(category => readTargetKelas(category.target_kelas));
  const known = new Map<string | null, Prices>();
  const isCharged = categories.some(each => isMonthlyFee(each) && wholeRupiah(each.nominal_default) > 0);
  return kelas => {
    let prices = known.get(kelas);
    if (!prices) {
      const names = settingNames(kelas);
      const own = categories.filter((_, index) => reaches(levels[index]!, names));
      prices = { rate: monthlyRate(own), isCharged, compulsory: compulsoryBills(own) };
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

/** A student as bills depend on it. */
export interface Payer {
  kelas: string | null;
  status: string;
  /** The months at this school, as "2026-07/2026-11". */
  masa: readonly string[];
  /** The first month of which the school's fee is owed. */
  spp_sejak: string;
}

/**
 * The year that a student pays for. Everybody who is there in June has a card of the running year: whoever has none is
 * entered for the next one, and pays his uniform before it begins. So does everybody where the school itself begins then.
 */
export function billedYear(
  cards: readonly Pick<BillCard, 'tahun_ajaran'>[],
  { status, spp_sejak }: Pick<Payer, 'status' | 'spp_sejak'>,
  activeYear: KodeTahunAjaran,
  today = new Date(),
): KodeTahunAjaran {
  const second = activeYear.slice(2);
  const next = second + String((Number(second) + 1) % 100).padStart(2, '0');
  const paysAhead = isJune(today) || spp_sejak === monthAt(next, 0);
  return paysAhead && isEnrolled(status) && !cards.some(isOf(activeYear)) ? next : activeYear;
}

/** A month of a school year as "2027-01"; 0 is July. */
const monthAt = (year: KodeTahunAjaran, index: number): string =>
  `20${index < 6 ? year.slice(0, 2) : year.slice(2)}-${String(((index + 6) % 12) + 1).padStart(2, '0')}`;

/** Whether a student was at the school at any time between two months. */
const wasThere = ({ masa }: Payer, first: string, last = first): boolean => wasAtSchool(masa, first, last);

/** Of a time when the student isn't there only what was paid all the same. */
const within = (isThere: boolean, bill: Bill): Bill[] => {
  if (isThere) return [bill];
  return bill.paid > 0 ? [{ ...bill, amount: bill.paid }] : [];
};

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
  isCharged: boolean;
  /** Of this year, paid ones included. */
  months: Bill[];
  others: Bill[];
  /** What earlier years left behind, oldest first. */
  arrears: PastYearArrear[];
}

/**
 * All that can be taken from a student, from the cards of all years. Class, fee and prices of a year are
 * - while it runs: today's
 * - from its June on, when students are promoted and new fees entered: those on its card
 * - for whoever has left: those on its card
 *
 * Nobody owes the time elsewhere, or before the school's fee began here.
 */
export function studentBills(
  pricesOf: ReturnType<typeof priceList>,
  cards: readonly BillCard[],
  payer: Payer,
  activeYear: KodeTahunAjaran,
  today = new Date(),
): StudentBills {
  const year = billedYear(cards, payer, activeYear, today);
  const isCurrent = isOf(year);
  const isLater = year !== activeYear;
  // A first month that is still to come in this year is that in which the school itself begins.
  const hasBegun =
    payer.spp_sejak <= monthAt(activeYear, monthsBegun(today) - 1) || payer.spp_sejak > monthAt(year, 11);
  const current = cards.find(isCurrent) ?? null;

  const judged = (card: BillCard, kelas = card.kelas): Prices<Priced> => {
    const prices = pricesOf(kelas);
    const kept = Object.entries(billAmounts(card.harga_lain));
    const ownRate = wholeRupiah(card.nominal);
    return {
      rate: ownRate || prices.rate,
      isCharged: ownRate > 0 || prices.isCharged,
      compulsory: card.harga_lain
        ? kept.map(([nama_tagihan, price]) => ({ nama_tagihan, nominal_default: wholeRupiah(price) }))
        : prices.compulsory.filter(category =>
            existedIn(category, normalizeKodeTahunAjaran(card.tahun_ajaran)),
          ),
    };
  };
  const months = (card: BillCard | null, rate: number, of: KodeTahunAjaran, begun: number): Bill[] =>
    BILL_MONTHS.flatMap(({ key, name }, index) => {
      const month = monthAt(of, index);
      const paid = wholeRupiah(card?.[key]);
      return within(wasThere(payer, month), {
        id: `${of} ${key}`,
        kind: 'spp',
        key,
        year: of,
        name: `SPP Bulan ${name}`,
        label: name,
        amount: card?.lunas.includes(key) ? Math.min(rate, paid) : rate,
        paid,
        notOwed: index >= begun ? 'later' : month < payer.spp_sejak ? 'before' : undefined,
      });
    });
  const others = (card: BillCard | null, bills: readonly Priced[], of: KodeTahunAjaran): Bill[] => {
    const amounts = billAmounts(card?.tagihan_lain);
    return bills.flatMap(({ nama_tagihan, nominal_default }) => {
      const price = wholeRupiah(nominal_default);
      const paid = paidForBill(amounts, nama_tagihan);
      return within(wasThere(payer, monthAt(of, 0), monthAt(of, 11)), {
        id: `${of} ${nama_tagihan}`,
        kind: 'other',
        key: nama_tagihan,
        year: of,
        name: nama_tagihan,
        label: nama_tagihan,
        amount: card?.lunas.some(name => sameBill(name, nama_tagihan)) ? Math.min(price, paid) : price,
        paid,
      });
    });
  };

  const isClosed = (!isLater && isJune(today)) || !isEnrolled(payer.status);
  const { rate, isCharged, compulsory } =
    current && isClosed ? judged(current, current.kelas ?? payer.kelas) : pricesOf(payer.kelas);

  const arrears = cards
    .filter(card => !isCurrent(card))
    .flatMap(card => {
      const past = normalizeKodeTahunAjaran(card.tahun_ajaran);
      const own = judged(card);
      return [
        ...(own.isCharged ? months(card, own.rate, past, 12) : []).map(month => ({
          ...month,
          label: `SPP ${month.label}`,
        })),
        ...others(card, own.compulsory, past),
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
    isCharged,
    months: months(current, rate, year, isLater || !isCharged ? 0 : monthsBegun(today)),
    others: others(current, compulsory, year).map(bill => ({
      ...bill,
      notOwed: isLater || !hasBegun ? 'later' : undefined,
    })),
    arrears,
  };
}
