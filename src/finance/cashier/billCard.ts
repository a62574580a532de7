import type { Database } from '@/core/backend/database.types';
import type { BillCategory } from '../bills/billCategories';
import { isMonthlyFee } from '../bills/billLevels';
import { BILL_MONTHS, type BillMonthKey, monthNamed } from '../bills/billMonths';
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
  'nis' | 'tahun_ajaran' | 'kelas' | 'nominal' | 'tagihan_lain' | BillMonthKey
>;

/** One line of income, as far as a card depends on it. */
export type PaymentTransaction = Pick<
  Tables['log_transaksi']['Row'],
  'kategori' | 'nominal_masuk' | 'bulan_keterangan' | 'tahun_ajaran'
> & { waktu?: string };

/** The other bills of a card by name. Throws when they can't be read: nobody may be charged from half a card. */
export function otherBillsPaid({ tagihan_lain }: Pick<BillCard, 'tagihan_lain'>): Record<string, unknown> {
  const stored: unknown = typeof tagihan_lain === 'string' ? JSON.parse(tagihan_lain || '{}') : tagihan_lain;
  return (stored ?? {}) as Record<string, unknown>;
}

/** What a line pays for: "SPP (TA 2425)" is the fee of an earlier year, whenever it came in. */
export function paidFor({ kategori, tahun_ajaran, waktu }: Omit<PaymentTransaction, 'nominal_masuk'>): {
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
 * What a card lacks of the student's payments, as the columns to raise; null when it tells them all.
 *
 * A line names its months but not their shares, so each counts for an equal one. One full and one part-paid month would
 * then be "raised" above what came in: the months grow only while they hold less together than the lines add up to.
 */
export function healKartuTagihan(
  card: BillCard,
  lines: readonly PaymentTransaction[],
  categories: readonly BillCategory[] = [],
): Partial<BillCard> | null {
  const year = normalizeKodeTahunAjaran(card.tahun_ajaran);
  const months = new Map<BillMonthKey, number>();
  const bills = new Map<string, number>();
  let received = 0;
  for (const line of lines) {
    const amount = wholeRupiah(line.nominal_masuk);
    const paid = paidFor(line);
    if (amount <= 0 || paid.year !== year) continue;
    const bill = paid.bill.toUpperCase();
    if (bill !== 'SPP' || !line.bulan_keterangan) {
      bills.set(bill, (bills.get(bill) ?? 0) + amount);
      continue;
    }
    received += amount;
    const pieces = line.bulan_keterangan.replace(/bulan:/gi, '').split(',');
    for (const piece of pieces) {
      const month = monthNamed(piece)?.key;
      if (month) months.set(month, (months.get(month) ?? 0) + amount / pieces.length);
    }
  }

  const raised: Partial<BillCard> = {};
  let missing = received - [...months.keys()].reduce((sum, key) => sum + wholeRupiah(card[key]), 0);
  for (const { key } of BILL_MONTHS) {
    const held = wholeRupiah(card[key]);
    const rise = Math.min(Math.ceil(months.get(key) ?? 0) - held, missing);
    if (rise <= 0) continue;
    raised[key] = held + rise;
    missing -= rise;
  }

  const others = otherBillsPaid(card);
  for (const category of categories) {
    const name = category.nama_tagihan;
    const total = bills.get(name.toUpperCase()) ?? 0;
    if (isMonthlyFee(category) || total <= wholeRupiah(others[name])) continue;
    others[name] = total;
    raised.tagihan_lain = JSON.stringify(others);
  }
  return Object.keys(raised).length > 0 ? raised : null;
}
