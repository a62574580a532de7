import type { NewEntry } from '@/core/backend/writes';
import { BILL_MONTHS } from '../bills/billMonths';
import {
  formatRupiah,
  type KodeTahunAjaran,
  normalizeKodeTahunAjaran,
  wholeRupiah,
} from '../shared/keuanganUtils';
import type { CashierPosting } from '../useKeuanganQueries';
import { type BillCard, billAmounts, paidForBill, withBill } from './billCard';
import type { Bill } from './bills';

/** One line of the cart: a bill, or money that goes into the student's savings or out of them. */
export interface CartLine {
  id: string;
  name: string;
  /** What is paid now. */
  nominal: number;
  max: number;
  bill?: Pick<Bill, 'kind' | 'key' | 'year'>;
  savings?: 'SETOR' | 'TARIK';
}

export type PaymentMode = 'Tunai' | 'Transfer' | 'Tabungan' | 'Online';

/** What a family pays and what it gets out of its savings: nobody ever sees the two as one amount. */
export interface Sums {
  paid: number;
  handedOut: number;
}

export const sumsOf = (lines: readonly Pick<CartLine, 'nominal' | 'savings'>[]): Sums => {
  const sum = (isOut: boolean) =>
    lines.reduce((all, { nominal, savings }) => all + ((savings === 'TARIK') === isOut ? nominal : 0), 0);
  return { paid: sum(false), handedOut: sum(true) };
};

/** "Pembayaran senilai Rp 350.000 dan penarikan tabungan senilai Rp 20.000". */
export function spokenSums({ paid, handedOut }: Sums): string {
  const out = handedOut > 0 ? [`penarikan tabungan senilai ${formatRupiah(handedOut)}`] : [];
  const text = [...(paid > 0 ? [`pembayaran senilai ${formatRupiah(paid)}`] : []), ...out].join(' dan ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** Why a cart can't be posted, in the user's words. */
export function refusalOf(lines: readonly CartLine[], mode: PaymentMode, balance: number): string | null {
  const { paid, handedOut } = sumsOf(lines);
  if (lines.length === 0) return 'Pilih minimal satu tagihan untuk dibayar!';
  if (paid + handedOut === 0) return 'Total nominal harus lebih dari 0!';
  if (mode === 'Tabungan' && paid + handedOut > balance) return 'Saldo tabungan tidak cukup!';
  return null;
}

export interface Customer {
  nis: string;
  nama: string;
  kelas: string | null;
}

interface Cart {
  lines: readonly CartLine[];
  mode: PaymentMode;
  siswa: Customer;
  idSekolah: string;
  namaPetugas: string;
  activeYear: KodeTahunAjaran;
  /** The student's cards as the cart shows them. */
  cards: readonly BillCard[];
  /** Of the first confirming: sent again, the cart is the same posting. */
  entry: NewEntry;
}

const monthName = (key: string) => BILL_MONTHS.find(month => month.key === key)?.name ?? key;

/** How savings entries name the posting that they belong to. */
export const referenceOf = ({ at }: Pick<NewEntry, 'at'>): string => `TRX-${at.getTime()}-`;

/** A confirmed cart as the three lists that the database books together. */
export function buildPosting(cart: Cart): CashierPosting {
  const { mode, siswa, idSekolah, namaPetugas, activeYear, cards, entry } = cart;
  const lines = cart.lines.filter(({ nominal }) => nominal > 0);
  const bills = lines.flatMap(({ bill, nominal }) => (bill ? [{ ...bill, nominal }] : []));
  const years = [...new Set(bills.map(({ year }) => year))].sort();
  const student = { nis: siswa.nis, nama_siswa: siswa.nama, kelas: siswa.kelas };

  const income = (name: string, year: KodeTahunAjaran, nominal_masuk: number) => ({
    id_sekolah: idSekolah,
    tahun_ajaran: activeYear,
    waktu: entry.at.toISOString(),
    ...student,
    kategori: year === activeYear ? name : `${name} (TA ${year})`,
    nominal_masuk,
    petugas_tu: namaPetugas,
    asal: mode,
  });
  const others = bills
    .filter(({ kind }) => kind === 'other')
    .map(({ key, year, nominal }) => income(key, year, nominal));
  const fees = years.flatMap(year => {
    const months = bills.filter(bill => bill.kind === 'spp' && bill.year === year);
    if (months.length === 0) return [];
    const sum = months.reduce((all, { nominal }) => all + nominal, 0);
    const names = months.map(({ key }) => monthName(key)).join(', ');
    return { ...income('SPP', year, sum), bulan_keterangan: `Bulan: ${names}` };
  });

  const tagihanUpdates = years.map(year => {
    const card = cards.find(({ tahun_ajaran }) => normalizeKodeTahunAjaran(tahun_ajaran) === year);
    const paid: Record<string, number> = {};
    let tagihan_lain: Record<string, unknown> | undefined;
    for (const { kind, key, nominal } of bills.filter(bill => bill.year === year)) {
      if (kind === 'spp') paid[key] = wholeRupiah(card?.[key as keyof BillCard]) + nominal;
      else {
        tagihan_lain ??= billAmounts(card?.tagihan_lain);
        tagihan_lain = withBill(tagihan_lain, key, paidForBill(tagihan_lain, key) + nominal);
      }
    }
    return { nis: siswa.nis, tahun_ajaran: year, ...paid, ...(tagihan_lain && { tagihan_lain }) };
  });

  const reference = `${referenceOf(entry)}${Number.parseInt(entry.id.slice(0, 8), 16) % 1000}`;
  const saved = (jenis: 'SETOR' | 'TARIK', nominal: number, what: string) => ({
    ...student,
    jenis,
    nominal,
    keterangan: `${what} (Ref: ${reference})`,
    petugas: namaPetugas,
  });
  const moved = (way: CartLine['savings'], what: string) =>
    lines.filter(({ savings }) => savings === way).map(({ nominal }) => saved(way!, nominal, what));
  const billed = bills.reduce((sum, { nominal }) => sum + nominal, 0);

  return {
    transaksiList: [...others, ...fees],
    tagihanUpdates,
    tabunganList: [
      ...moved('SETOR', 'Setor Tunai'),
      ...moved('TARIK', 'Tarik Tunai'),
      ...(mode === 'Tabungan' && billed > 0 ? [saved('TARIK', billed, 'Pembayaran Tagihan')] : []),
    ],
  };
}
