import type { Database } from '@/core/backend/database.types';
import { sameBill } from '../bills/billLevels';
import { BILL_MONTHS, type BillMonthKey } from '../bills/billMonths';
import {
  type KodeTahunAjaran,
  kodeTahunAjaranOfDate,
  normalizeKodeTahunAjaran,
  wholeRupiah,
} from '../shared/keuanganUtils';

type Tables = Database['public']['Tables'];

/** What a student has paid in one school year: month by month, and by the names of the other bills. */
export type BillCard = Pick<
  Tables['kartu_tagihan']['Row'],
  'nis' | 'tahun_ajaran' | 'kelas' | 'nominal' | 'tagihan_lain' | 'harga_lain' | 'lunas' | BillMonthKey
>;

/** One line of income, as far as a card depends on it. */
export type PaymentTransaction = Pick<
  Tables['log_transaksi']['Row'],
  'kategori' | 'rincian' | 'tahun_ajaran'
> & { waktu?: string };

/** Amounts by the names of bills. Throws when they can't be read: nobody may be charged from half a card. */
export const billAmounts = (stored: unknown): Record<string, unknown> =>
  ((typeof stored === 'string' ? JSON.parse(stored || '{}') : stored) ?? {}) as Record<string, unknown>;

/** What was paid for a bill, under whatever spelling older cards know it. */
export const paidForBill = (paid: Record<string, unknown>, name: string): number =>
  Object.entries(paid).reduce(
    (sum, [other, amount]) => sum + (sameBill(other, name) ? wholeRupiah(amount) : 0),
    0,
  );

/** The same amounts with another one for a bill, which then has one name. */
export const withBill = (paid: Record<string, unknown>, name: string, amount: number) => ({
  ...Object.fromEntries(Object.entries(paid).filter(([other]) => !sameBill(other, name))),
  [name]: amount,
});

/** What a line pays for: "SPP (TA 2425)" is the fee of an earlier year, whenever it came in. */
export function paidFor({ kategori, tahun_ajaran, waktu }: Omit<PaymentTransaction, 'rincian'>): {
  bill: string;
  year: KodeTahunAjaran;
} {
  const [, bill, year] = /^(.*?)\s*(?:\(TA ([^()]*)\))?$/s.exec(kategori) ?? [];
  return {
    bill: bill ?? kategori,
    year: normalizeKodeTahunAjaran(year || tahun_ajaran) || kodeTahunAjaranOfDate(waktu),
  };
}

/**
 * What a card lacks of the student's payments, as the columns to raise; null when it tells them all. Months rise only while
 * they hold less together than came in: lines from elsewhere have guessed shares. The database keeps the same rule.
 */
export function healKartuTagihan(
  card: BillCard,
  lines: readonly PaymentTransaction[],
): Partial<BillCard> | null {
  const year = normalizeKodeTahunAjaran(card.tahun_ajaran);
  const received: Record<string, number> = {};
  for (const line of lines) {
    if (paidFor(line).year !== year) continue;
    for (const [name, amount] of Object.entries(billAmounts(line.rincian)))
      received[name] = (received[name] ?? 0) + wholeRupiah(amount);
  }

  const raised: Partial<BillCard> = {};
  let missing = BILL_MONTHS.reduce((sum, { key }) => sum + (received[key] ?? 0) - wholeRupiah(card[key]), 0);
  for (const { key } of BILL_MONTHS) {
    const held = wholeRupiah(card[key]);
    const rise = Math.min((received[key] ?? 0) - held, missing);
    delete received[key];
    if (rise <= 0) continue;
    raised[key] = held + rise;
    missing -= rise;
  }

  let others = billAmounts(card.tagihan_lain);
  for (const name of Object.keys(received)) {
    const total = paidForBill(received, name);
    if (total <= paidForBill(others, name)) continue;
    others = withBill(others, name, total);
    raised.tagihan_lain = JSON.stringify(others);
  }
  return Object.keys(raised).length > 0 ? raised : null;
}
