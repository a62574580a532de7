import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';

/** How a school keeps its money. */
export interface FinanceSettings {
  /** The school's word for the monthly fee. */
  sebutanSpp: string;
  /** Wallets: where money comes from and lies. */
  dompet: string[];
  /** Work units among which the budget is divided. */
  unitKerja: string[];
  /** Whether expenses above the budget are refused. */
  budgetLock: boolean;
}

export const DEFAULT_FINANCE_SETTINGS: FinanceSettings = {
  sebutanSpp: 'SPP',
  dompet: ['Yayasan / Komite', 'Dana BOS'],
  unitKerja: ['Umum', 'Kesiswaan', 'Kurikulum', 'Sarpras'],
  budgetLock: false,
};

/** Complete settings from whatever a school has stored. */
export function readFinanceSettings(stored: unknown): FinanceSettings {
  const value = typeof stored === 'string' ? JSON.parse(stored) : stored;
  const { sebutanSpp, dompet, unitKerja, budgetLock } = (value ?? {}) as Partial<FinanceSettings>;
  return {
    sebutanSpp: sebutanSpp || DEFAULT_FINANCE_SETTINGS.sebutanSpp,
    dompet: Array.isArray(dompet) ? dompet : DEFAULT_FINANCE_SETTINGS.dompet,
    unitKerja: Array.isArray(unitKerja) ? unitKerja : DEFAULT_FINANCE_SETTINGS.unitKerja,
    budgetLock: Boolean(budgetLock),
  };
}

export const financeSettings = (idSekolah: string) =>
  queryOptions({
    queryKey: ['pengaturan_keuangan', idSekolah],
    queryFn: async () => {
      const stored = await supabase.from('config').select('pengaturan_keuangan').eq('id_sekolah', idSekolah);
      return readFinanceSettings(rowsOf(stored)[0]?.pengaturan_keuangan);
    },
  });
