import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { BUDGET, readSpending } from '../budget/queries';
import { type BudgetLine, realisationRows } from '../budget/realisation';
import type { BudgetRevision } from '../budget/revisions';
import { CASH_BOOK } from '../cashbook/queries';

/** A change of a ceiling with what became of it. */
export interface AuditedRevision extends BudgetRevision {
  kode_rekening: string;
  realisasi: number;
}

async function readRevisions(idSekolah: string): Promise<AuditedRevision[]> {
  const own = { id_sekolah: idSekolah };
  const [revisionReply, budgetReply] = await Promise.all([
    supabaseFetchAll(
      supabase
        .from('log_revisi_anggaran')
        .select('*')
        .match(own)
        .order('waktu', { ascending: false })
        .order('id'),
    ),
    supabaseFetchAll(supabase.from('rapbs').select('id,kode_rekening').match(own).order('id')),
  ]);
  const revisions = rowsOf(revisionReply);
  const codes = new Map(rowsOf(budgetReply).map(({ id, kode_rekening }) => [id, kode_rekening]));
  const years = [...new Set(revisions.map(({ tahun_ajaran }) => tahun_ajaran))];
  const spent = await Promise.all(
    years.map(async year => {
      const ofYear = revisions.filter(({ tahun_ajaran }) => tahun_ajaran === year);
      // A line that is gone has its names in the revision.
      const lines = ofYear.map(
        (row): BudgetLine => ({
          ...row,
          kategori_utama: row.kategori_utama ?? '',
          anggaran: row.nominal_baru,
          kode_rekening: null,
        }),
      );
      return realisationRows(lines, await readSpending(idSekolah, year));
    }),
  );
  const realisasi = new Map(spent.flat().map(row => [row.id, row.realisasi]));
  return revisions.map(revision => ({
    ...revision,
    kode_rekening: codes.get(revision.id_rapbs) ?? '',
    realisasi: realisasi.get(revision.id) ?? 0,
  }));
}

/** Every change of a ceiling in all years, newest first. */
export const allRevisions = (idSekolah: string) =>
  queryOptions({
    queryKey: [BUDGET, 'audit', idSekolah],
    queryFn: () => readRevisions(idSekolah),
    staleTime: 0,
  });

export type ExpenseRequest = Database['public']['Tables']['log_pengeluaran']['Row'];

/** Expenses of all years that were asked for and never paid, newest first. */
export const unpaidRequests = (idSekolah: string) =>
  queryOptions({
    queryKey: [CASH_BOOK, 'detektif', idSekolah],
    queryFn: async () => {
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
