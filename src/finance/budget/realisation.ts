import type { Database } from '@/core/backend/database.types';

export type BudgetLine = Database['public']['Tables']['rapbs']['Row'];

/** Expenses of one kind that take from the budget, as the database sums them. */
export interface Spending {
  sumber_dana: string | null;
  unit_kerja: string | null;
  kategori: string | null;
  sub_kategori: string | null;
  nominal: number;
}

/** One line of the budget with what has been spent of it. */
export interface BudgetRealisationRow {
  id: string;
  sumberDana: string | null;
  unit_kerja: string;
  kategoriUtama: string;
  subKategori: string;
  anggaran: number;
  realisasi: number;
  sisa: number;
  /** May pass 100. */
  persentase: number;
  kode_rekening: string;
}

/** People write one name in several ways: blanks and letter case tell nothing apart. */
export const fold = (text: string | null | undefined): string =>
  (text ?? '').replace(/\s+/g, ' ').trim().toUpperCase();

const unitOf = (unit: string | null) => (unit || 'Umum').trim();

/** A missing part and one of blanks alone both mean "none". */
export const foldSub = (sub: string | null | undefined): string => fold(sub) || '-';

const keyOf = (wallet: string | null, unit: string | null, main: string | null, sub: string | null) =>
  JSON.stringify([fold(wallet), unitOf(unit), fold(main), foldSub(sub)]);

const percentageOf = (spent: number, ceiling: number) =>
  ceiling > 0 ? Math.round((spent / ceiling) * 100) : spent > 0 ? 100 : 0;

/** The budget against what was spent or asked for. Lines that are alike each count the same expenses. */
export function realisationRows(
  budget: readonly BudgetLine[],
  spending: readonly Spending[],
): BudgetRealisationRow[] {
  const spent = new Map<string, number>();
  for (const { sumber_dana, unit_kerja, kategori, sub_kategori, nominal } of spending) {
    const key = keyOf(sumber_dana, unit_kerja, kategori, sub_kategori);
    spent.set(key, (spent.get(key) ?? 0) + nominal);
  }
  return budget.map(line => {
    const realisasi =
      spent.get(keyOf(line.sumber_dana, line.unit_kerja, line.kategori_utama, line.sub_kategori)) ?? 0;
    return {
      id: line.id,
      sumberDana: line.sumber_dana,
      unit_kerja: unitOf(line.unit_kerja),
      kategoriUtama: line.kategori_utama,
      subKategori: line.sub_kategori || '-',
      anggaran: line.anggaran,
      realisasi,
      sisa: line.anggaran - realisasi,
      persentase: percentageOf(realisasi, line.anggaran),
      kode_rekening: line.kode_rekening ?? '',
    };
  });
}

export const ALL_UNITS = 'Semua Unit';

/** The rows of one wallet, and of one unit unless all are asked for. */
export const filterRows = (
  rows: readonly BudgetRealisationRow[],
  wallet: string,
  unit: string,
  unnamedWallet: string,
): BudgetRealisationRow[] =>
  rows.filter(
    ({ sumberDana, unit_kerja }) =>
      (sumberDana || unnamedWallet) === wallet && (unit === ALL_UNITS || unit_kerja === unit),
  );

/** 2526 reads "2025/2026" on paper. */
export const schoolYearOf = (kode: string): string => `20${kode.slice(0, 2)}/20${kode.slice(2)}`;
