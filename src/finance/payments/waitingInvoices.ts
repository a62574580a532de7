import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { countOf } from '@/core/backend/paged';
import { AROUND_THE_WORK } from '@/core/backend/queryClient';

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
