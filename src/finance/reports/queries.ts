/*
 * Reads the rows behind the revision audit and the list of unpaid expenses, for one school at a
 * time. The revisions are joined in memory from three reads, while the expenses come from a single
 * one. Both are offered as query options with the school in the key, so schools don't share cached
 * rows.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { BUDGET } from '../budget/queries';
import type { BudgetRevision } from '../budget/revisions';
import { CASH_BOOK } from '../cashbook/queries';

/** A change of a ceiling with what became of it. */
export interface AuditedRevision extends BudgetRevision {
  /**
   * Comes from the budget line the revision belongs to, not from the revision itself.
   */
  kode_rekening: string;
  realisasi: number;
}

async function readRevisions(idSekolah: string): Promise<AuditedRevision[]> {
  const own = { id_sekolah: idSekolah };
  // The reads don't depend on each other and run side by side; if one rejects, the whole read
  // does. The order by id settles ties between equal moments, so that rows keep one sequence when
  // read in pages.
  const [revisions, budget, spending] = await Promise.all([
    supabaseFetchAll(
      supabase
        .from('log_revisi_anggaran')
        .select('*')
        .match(own)
        .order('waktu', { ascending: false })
        .order('id'),
    ),
    supabaseFetchAll(supabase.from('rapbs').select('id,kode_rekening').match(own).order('id')),
    supabaseFetchAll(supabase.rpc('realisasi_revisi', { p_id_sekolah: idSekolah }, READING).order('id')),
  ]);
  // The two maps have different keys: codes by the id of the budget line, spent by the id of the
  // revision. Mixing them up would still compile if the ids have the same type.
  const codes = new Map(rowsOf(budget).map(({ id, kode_rekening }) => [id, kode_rekening]));
  const spent = new Map(rowsOf(spending).map(({ id, nominal }) => [id, nominal]));
  // Keeps the order of the revisions. One without a match isn't dropped: it gets a fallback code,
  // and 0 as its spending.
  return rowsOf(revisions).map(revision => ({
    ...revision,
    kode_rekening: codes.get(revision.id_rapbs) ?? '',
    realisasi: spent.get(revision.id) ?? 0,
  }));
}

/** Every change of a ceiling in all years, newest first. */
export const fetchRevisiAnggaran = (idSekolah: string) =>
  queryOptions({
    queryKey: [BUDGET, 'audit', idSekolah],
    // Staleness of 0 lets the query be read again on the next mount, though cached rows can be
    // shown meanwhile.
    queryFn: () => readRevisions(idSekolah),
    staleTime: 0,
  });

export type ExpenseEntry = Database['public']['Tables']['log_pengeluaran']['Row'];

/** Expenses of all years that were asked for and never paid, newest first. */
export const fetchDetektifKeuangan = (idSekolah: string) =>
  queryOptions({
    queryKey: [CASH_BOOK, 'detektif', idSekolah],
    queryFn: async () => {
      // Everything but 'CAIR' is asked for, so refused requests come along; the PDF total later
      // counts those as 0.
      const all = supabase
        .from('log_pengeluaran')
        .select('*')
        .eq('id_sekolah', idSekolah)
        .neq('status_approval', 'CAIR')
        .order('waktu', { ascending: false })
        .order('id');
      return rowsOf(await supabaseFetchAll(all));
    },
    staleTime: 0,
  });
