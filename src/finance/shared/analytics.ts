/*
 * Turns the summed groups of the cash book into the figures of a finance dashboard. One pass over
 * the groups fills an income and an expense tally together with twelve month slots; balances,
 * percentage and largest categories are then derived from these. The burn rate can be handed to
 * healthBand, which picks a verdict with advice. All of it is computed from the arguments, without
 * requests or stored state.
 */
import { MONTHS } from '@/core/lib/dates';

/** The cash book of a span by month, direction, category, wallet and state, as the database sums it. */
export interface FlowGroup {
  /** YYYY-MM. */
  bulan: string;
  /**
   * "MASUK" is income; any other value is counted as an expense.
   */
  jenis_transaksi: string;
  kategori: string | null;
  sumber_dana: string | null;
  /**
   * Just "REJECTED" is left out of the sums. A group in any other state counts in full.
   */
  status_approval: string;
  jumlah: number;
  /**
   * The summed amount of the group, whereas jumlah is its number of lines. It is added without a
   * sign; the direction decides the side.
   */
  nominal: number;
}

export interface MonthlyCashFlow {
  month: string;
  masuk: number;
  keluar: number;
}

export interface CategoryTotal {
  name: string;
  value: number;
  color: string;
}

export interface CommandCenterAnalytics {
  totalKasMasuk: number;
  totalKasKeluar: number;
  /**
   * Income less expenses, and negative when more was spent. The two balances below stop at 0, so
   * they need not add up to it.
   */
  saldoAktif: number;
  /** Expenses in percent of income, 0 to 100. */
  persentaseBurnRate: number;
  saldoTunai: number;
  saldoBank: number;
  monthlyData: MonthlyCashFlow[];
  kategoriMasukData: CategoryTotal[];
  kategoriKeluarData: CategoryTotal[];
  /** Lines behind the two totals. */
  jumlahMasuk: number;
  jumlahKeluar: number;
}

/**
 * The length is also the limit of categories shown: a ninth colour would let a ninth category in.
 */
const COLORS = ['#6366f1', '#06b6d4', '#10b981', '#f59e0b', '#ec4899', '#8b5cf6', '#14b8a6', '#f97316'];

/** The wallet's name, or at the counter the way of paying, tells where money lies. */
const isBank = (sumberDana: string | null) => /transfer|bank|bos/i.test(sumberDana ?? '');

/**
 * One direction's tally. The bank amount is a part of the total, and what is left of it counts as
 * cash.
 */
interface Flow {
  total: number;
  lines: number;
  bank: number;
  categories: Map<string, number>;
}

/**
 * Sorts a copy, largest first, and colours by rank. Categories after the eighth are dropped, so
 * the values may add up to less than the total.
 */
const largest = ({ categories }: Flow): CategoryTotal[] =>
  [...categories]
    .sort(([, a], [, b]) => b - a)
    .slice(0, COLORS.length)
    .map(([name, value], rank) => ({ name, value, color: COLORS[rank]! }));

/** What the year's cash book says about the school. Refused requests have never cost anything. */
export function analyse(groups: readonly FlowGroup[]): CommandCenterAnalytics {
  // A function, so that each direction gets its own Map; a shared object would mix income with
  // expenses.
  const flow = (): Flow => ({ total: 0, lines: 0, bank: 0, categories: new Map() });
  const masuk = flow();
  const keluar = flow();
  // All twelve months are present from the start, so a month without transactions shows 0.
  const monthlyData = MONTHS.map(name => ({ month: name.slice(0, 3), masuk: 0, keluar: 0 }));
  for (const { bulan, jenis_transaksi, kategori, sumber_dana, status_approval, jumlah, nominal } of groups) {
    if (status_approval === 'REJECTED') continue;
    const way = jenis_transaksi === 'MASUK' ? 'masuk' : 'keluar';
    const side = way === 'masuk' ? masuk : keluar;
    side.total += nominal;
    side.lines += jumlah;
    if (isBank(sumber_dana)) side.bank += nominal;
    // A missing or blank category gets a fallback name for its direction. Names are trimmed, so "
    // Buku" and "Buku" are summed together.
    const name = kategori?.trim() || (way === 'masuk' ? 'Pemasukan Lainnya' : 'Pengeluaran Lainnya');
    side.categories.set(name, (side.categories.get(name) ?? 0) + nominal);
    // "2026-07" gives "07", so slot 6. The year is dropped: July of two years would land in one
    // slot, so the groups should span no more than twelve months.
    monthlyData[Number(bulan.slice(5)) - 1]![way] += nominal;
  }
  // With income of 500, 300 of it by bank, and expenses of 400, 350 by bank, cash is 200 - 50 =
  // 150. The bank's -50 is shown as 0, while the active balance is 100.
  const cash = (side: Flow) => side.total - side.bank;
  return {
    totalKasMasuk: masuk.total,
    totalKasKeluar: keluar.total,
    saldoAktif: masuk.total - keluar.total,
    persentaseBurnRate: masuk.total > 0 ? Math.min(100, Math.round((keluar.total / masuk.total) * 100)) : 0,
    saldoTunai: Math.max(0, cash(masuk) - cash(keluar)),
    saldoBank: Math.max(0, masuk.bank - keluar.bank),
    monthlyData,
    kategoriMasukData: largest(masuk),
    kategoriKeluarData: largest(keluar),
    jumlahMasuk: masuk.lines,
    jumlahKeluar: keluar.lines,
  };
}

/** One decimal with a point: "42.0%". */
export const percent = (value: number): string => `${value.toFixed(1)}%`;

/** The part of a whole in percent; of nothing it is 0. */
export const shareOf = (part: number, whole: number): number => (whole > 0 ? (part / whole) * 100 : 0);

/**
 * The limit upTo is inclusive and in percent. A band begins where the one before it ends.
 */
interface CashHealthBand {
  upTo: number;
  label: string;
  tone: 'good' | 'accent' | 'attention' | 'trouble';
  desc: string;
  rekomendasi: string;
}

/**
 * Must stay in ascending order, because the first band that reaches the rate is taken.
 */
const BANDS: CashHealthBand[] = [
  {
    upTo: 30,
    label: 'Sangat Sehat / Surplus Kuat',
    tone: 'good',
    desc: 'Pengeluaran sangat terkendali, cadangan kas sekolah bertambah signifikan.',
    rekomendasi:
      'Pertahankan disiplin alokasi belanja operasional dan manfaatkan kelebihan saldo untuk dana cadangan darurat atau peningkatan fasilitas sekolah.',
  },
  {
    upTo: 60,
    label: 'Optimal & Produktif',
    tone: 'accent',
    desc: 'Belanja proporsional terhadap dana masuk, operasional sekolah berjalan lancar dan stabil.',
    rekomendasi:
      'Rasio belanja ideal. Tetap pantau realisasi belanja agar konsisten sesuai dengan pagu yang ditetapkan di RAPBS/RKAS.',
  },
  {
    upTo: 85,
    label: 'Perhatian / Menengah',
    tone: 'attention',
    desc: 'Laju pengeluaran mulai mendekati batas pemasukan tahun berjalan.',
    rekomendasi:
      'Evaluasi pos belanja non-mendesak dan dorong percepatan pembayaran tunggakan siswa di modul Radar Tunggakan.',
  },
  {
    upTo: 100,
    label: 'Kritis / Defisit Kas',
    tone: 'trouble',
    desc: 'Pengeluaran mendekati atau telah melampaui kas masuk tahun ini.',
    rekomendasi:
      'Hentikan segera pencairan anggaran belanja opsional dan laksanakan rapat evaluasi darurat bersama pimpinan yayasan/komite.',
  },
];

/** A year's first days: nothing has come in or gone out that could be judged. */
export const UNTOUCHED: Omit<CashHealthBand, 'upTo'> = {
  label: 'Belum Ada Transaksi',
  tone: 'accent',
  desc: 'Belum ada uang masuk maupun keluar pada tahun ini.',
  rekomendasi: 'Catat transaksi di Kasir Utama atau Buku Kas Umum. Rasio belanja dihitung dari sana.',
};

/**
 * A rate of 30 is still in the first band and 30.5 in the second. Above 100 no band matches and
 * the last one is used.
 */
export const healthBand = (burnRate: number): CashHealthBand =>
  BANDS.find(({ upTo }) => burnRate <= upTo) ?? BANDS.at(-1)!;
