/*
 * Builds the list of categories that the cash book's forms offer, from fixed names, the school's
 * bills and the budget. Each source is brought into the same shape and the three are joined and
 * sorted by name. Names may repeat across sources or units, so the forms filter the list first and
 * then reduce it with categoryNames.
 */
import { paidName, paidNames } from '../bills/billLevels';
import { categoryName } from './ledger';

export interface CashBookCategory {
  id: string;
  id_sekolah: string;
  nama_kategori: string;
  tipe: 'Umum' | 'Pemasukan' | 'Pengeluaran';
  /** Only what the budget names belongs to a work unit. */
  unit_kerja?: string;
  is_default: boolean;
}

/**
 * The keys become the front of the ids and the position the end: 'Kasbon' is UMUM_0 and 'Bunga
 * Bank' is IN_4. A name put in the middle shifts the ids after it.
 */
const BUILT_IN = {
  UMUM: ['Umum', ['Kasbon', 'Pelunasan Kasbon', 'Jurnal Penyesuaian', 'Lain-lain']],
  IN: ['Pemasukan', ['Dana BOS Pusat', 'Dana BOS Daerah', 'BOP', 'Hibah', 'Bunga Bank']],
} as const;

interface BudgetName {
  id: string;
  kategori_utama: string;
  sub_kategori: string | null;
  unit_kerja: string | null;
}

/** Built-in names, the school's bills and the year's budget, by name; a budget name stands once for each unit. */
export function categoryList(
  id_sekolah: string,
  bills: readonly { id: string; nama_tagihan: string }[],
  budget: readonly BudgetName[],
): CashBookCategory[] {
  const builtIn = Object.entries(BUILT_IN).flatMap(([prefix, [tipe, names]]) =>
    names.map(
      (nama_kategori, index): CashBookCategory => ({
        id: `${prefix}_${index}`,
        id_sekolah,
        nama_kategori,
        tipe,
        is_default: true,
      }),
    ),
  );
  // Several bills can share one paid name; the category then takes the id of the first. The
  // assertion relies on paidNames giving only names that paidName gives for one of these bills.
  const fromBills = paidNames(bills).map(
    (nama_kategori): CashBookCategory => ({
      id: bills.find(bill => paidName(bill) === nama_kategori)!.id,
      id_sekolah,
      nama_kategori,
      tipe: 'Pemasukan',
      is_default: false,
    }),
  );
  const fromBudget = new Map<string, CashBookCategory>();
  for (const { id, kategori_utama, sub_kategori, unit_kerja } of budget) {
    const nama_kategori = categoryName(kategori_utama, sub_kategori);
    const unit = unit_kerja || 'Umum';
    // The pair is written as JSON so that name and unit cannot run into each other. A missing unit
    // has become 'Umum' by now and meets a line that says so; the first one keeps its id.
    const key = JSON.stringify([nama_kategori, unit]);
    if (!fromBudget.has(key))
      fromBudget.set(key, {
        id,
        id_sekolah,
        nama_kategori,
        tipe: 'Pengeluaran',
        unit_kerja: unit,
        is_default: false,
      });
  }
  return [...builtIn, ...fromBills, ...fromBudget.values()].sort((a, b) =>
    a.nama_kategori.localeCompare(b.nama_kategori),
  );
}

/** The distinct names among them: a choice holds each once. */
export const categoryNames = (categories: readonly CashBookCategory[]): string[] => [
  ...new Set(categories.map(({ nama_kategori }) => nama_kategori)),
];
