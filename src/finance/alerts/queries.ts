import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { quoted } from '@/core/backend/filters';
import { countOf, READING, rowsOf } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import { CORRECTION, TRANSFER_OUT } from '../cashbook/ledger';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import type { AlertFacts } from './alerts';

const LARGE_EXPENSE = 1_000_000;

async function readFacts(idSekolah: string): Promise<AlertFacts> {
  const expenses = () =>
    supabase.from('log_pengeluaran').select('id', { count: 'exact', head: true }).eq('id_sekolah', idSekolah);
  const [qris, pending, unproven, differences, book] = await Promise.allSettled([
    supabase
      .from('qris_mandiri_invoices')
      .select('id', { count: 'exact', head: true })
      .match({ id_sekolah: idSekolah, status: 'waiting_verification' })
      .then(countOf),
    expenses().eq('status_approval', 'PENDING').then(countOf),
    // A purchase that was paid has a receipt. Transfers and corrections have none, and need none.
    expenses()
      .match({ status_approval: 'CAIR', foto_nota: '-' })
      .gte('nominal_keluar', LARGE_EXPENSE)
      .not('kategori', 'in', `(${[TRANSFER_OUT, CORRECTION].map(quoted)})`)
      .is('dikembalikan', null)
      .then(countOf),
    supabase
      .from('log_tutup_kas')
      .select('selisih,waktu')
      .eq('id_sekolah', idSekolah)
      .neq('selisih', 0)
      .order('waktu', { ascending: false })
      .order('id')
      .limit(2)
      .then(rowsOf),
    // The running year's book, as its page shows it: each year opens with what the last one left.
    supabase
      .rpc('ringkas_bku', { p_id_sekolah: idSekolah, p_tahun_ajaran: getActiveKodeTahunAjaran() }, READING)
      .then(({ data, error }) => {
        if (error) throw error;
        return data.masuk - data.keluar;
      }),
  ]);
  // A matter that could not be looked up raises no alert; the others still do.
  const known = <T>(result: PromiseSettledResult<T>) =>
    result.status === 'fulfilled' ? result.value : undefined;
  const results = [qris, pending, unproven, differences, book];
  if (results.every(({ status }) => status === 'rejected')) throw (qris as PromiseRejectedResult).reason;
  return {
    qris: known(qris),
    pending: known(pending),
    unproven: known(unproven),
    differences: known(differences),
    balance: known(book),
  };
}

/** Urgent matters of the school's money, looked up every minute while the portal is open. */
export const alertFacts = (idSekolah: string) =>
  queryOptions({
    ...AROUND_THE_WORK,
    queryKey: ['keuangan', 'peringatan', idSekolah],
    queryFn: () => readFacts(idSekolah),
    refetchInterval: 60_000,
    staleTime: 0,
  });
