import type { Database } from '@/core/backend/database.types';

export type BudgetLine = Database['public']['Tables']['rapbs']['Row'];

/** What the database has counted for a line of the budget. */
export interface Spending {
  id: string;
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

const percentageOf = (spent: number, ceiling: number) =>
  ceiling > 0 ? Math.round((spent / ceiling) * 100) : spent > 0 ? 100 : 0;

/** The budget against what was spent or asked for. */
export function realisationRows(
  budget: readonly BudgetLine[],
  spending: readonly Spending[],
): BudgetRealisationRow[] {
  const spent = new Map(spending.map(({ id, nominal }) => [id, nominal]));
  return budget.map(line => {
    const realisasi = spent.get(line.id) ?? 0;
    return {
      id: line.id,
      sumberDana: line.sumber_dana,
      unit_kerja: (line.unit_kerja || 'Umum').trim(),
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
