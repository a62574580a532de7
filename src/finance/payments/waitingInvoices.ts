import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { countOf, rowsOf } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';
import type { Allocation } from './invoices';

/** The bills that a family says it has paid by QRIS, as long as nobody has found the money. */
export async function announcedBills(id_sekolah: string, nis: string): Promise<string[]> {
  const waiting = supabase.from('qris_mandiri_invoices').select('allocations').match({ id_sekolah, nis });
  const bills = rowsOf(await waiting.eq('status', 'waiting_verification')).flatMap(({ allocations }) =>
    Array.isArray(allocations) ? (allocations as unknown as Allocation[]) : [],
  );
  return [...new Set(bills.map(({ name }) => name))];
}

/** QRIS payments that wait for the treasurer: the mark on the cashier's tab, its mode button, the urgent alerts. */
export const waitingInvoices = (idSekolah: string) =>
  queryOptions({
    queryKey: ['qris-mandiri-waiting-count', idSekolah],
    ...AROUND_THE_WORK,
    queryFn: async () =>
      countOf(
        await supabase
          .from('qris_mandiri_invoices')
          .select('id', { count: 'exact', head: true })
          .eq('id_sekolah', idSekolah)
          .eq('status', 'waiting_verification'),
      ),
    enabled: Boolean(idSekolah),
    refetchInterval: 30_000,
    staleTime: 0,
  });
