/*
 * Builds the reading queries of the budget: ceilings alone, ceilings with spending, the expenses
 * of one line and the log of revisions. Each reads its full result through supabaseFetchAll and
 * unwraps it with rowsOf, and a staleTime of 0 makes it outdated as soon as it arrives. The first
 * part of the key decides what refreshes a query: lineSpending stands under CASH_BOOK, the others
 * under BUDGET.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { CASH_BOOK } from '../cashbook/queries';
import { getActiveKodeTahunAjaran, type KodeTahunAjaran } from '../shared/keuanganUtils';
import { realisationRows } from './realisation';

/** All that is read of the budget; expenses make it outdated too. */
export const BUDGET = 'rapbs';

/** The year's ceilings, by wallet and category. */
export async function readBudget(idSekolah: string, tahun: KodeTahunAjaran) {
  // The id comes last to settle ties: lines with the same wallet and category need a fixed order,
  // or one could be repeated or skipped between pages.
  const all = supabase
    .from('rapbs')
    .select('*')
    .match({ id_sekolah: idSekolah, tahun_ajaran: tahun })
    .order('sumber_dana')
    .order('kategori_utama')
    .order('id');
  return rowsOf(await supabaseFetchAll(all));
}

export const fetchRapbsRealisasi = (idSekolah: string) => {
  // Read once, so the key and both requests agree on the year even if the active one changes
  // later.
  const tahun = getActiveKodeTahunAjaran();
  return queryOptions({
    queryKey: [BUDGET, 'realisasi', idSekolah, tahun],
    // Neither request needs the other, so they run side by side and are joined by line id
    // afterwards. A line without counted spending gets 0.
    queryFn: async () => {
      const [budget, spending] = await Promise.all([
        readBudget(idSekolah, tahun),
        supabaseFetchAll(
          supabase.rpc('realisasi_rapbs', { p_id_sekolah: idSekolah, p_tahun_ajaran: tahun }, READING),
        ),
      ]);
      return realisationRows(budget, rowsOf(spending));
    },
    staleTime: 0,
  });
};

/** The expenses behind one line of the budget, newest first. */
export const lineSpending = (idSekolah: string, id: string) =>
  queryOptions({
    queryKey: [CASH_BOOK, 'realisasi', idSekolah, id],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(supabase.rpc('rincian_rapbs', { p_id_sekolah: idSekolah, p_id: id }, READING)),
      ),
    staleTime: 0,
  });

/** Every change of the year's ceilings, newest first. */
export const budgetRevisions = (idSekolah: string) => {
  const tahun = getActiveKodeTahunAjaran();
  return queryOptions({
    queryKey: [BUDGET, 'histori', idSekolah, tahun],
    queryFn: async () => {
      // Revisions stored at the same moment are kept in a steady order by their id.
      const all = supabase
        .from('log_revisi_anggaran')
        .select('*')
        .match({ id_sekolah: idSekolah, tahun_ajaran: tahun })
        .order('waktu', { ascending: false })
        .order('id');
      return rowsOf(await supabaseFetchAll(all));
    },
    staleTime: 0,
  });
};

/** The ceilings alone, for the editor. */
export const fetchItemAnggaran = (idSekolah: string) => {
  const tahun = getActiveKodeTahunAjaran();
  return queryOptions({
    queryKey: [BUDGET, 'plafon', idSekolah, tahun],
    queryFn: () => readBudget(idSekolah, tahun),
    staleTime: 0,
  });
};
