import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { callFunction } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import type { Allocation, QrisInvoice } from './invoices';

const MOST_READ = 200;

export const qrisInvoices = (idSekolah: string) =>
  queryOptions({
    queryKey: ['qris-mandiri-invoices', idSekolah],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('qris_mandiri_invoices')
          .select('*')
          .eq('id_sekolah', idSekolah)
          .order('created_at', { ascending: false })
          .order('id')
          .limit(MOST_READ),
      ).map(
        (row): QrisInvoice => ({
          ...row,
          allocations: Array.isArray(row.allocations) ? (row.allocations as unknown as Allocation[]) : [],
        }),
      ),
    refetchInterval: 30_000,
    staleTime: 0,
  });

export interface Decision {
  idSekolah: string;
  invoiceId: string;
  decision: 'approve' | 'reject';
  petugas: string;
  /** Why it was rejected; the parents read it. */
  catatanBendahara?: string;
}

/** The server settles the bills, or sends the payment back. */
export async function verifyQrisInvoice(decision: Decision): Promise<void> {
  const { ok, error } = await callFunction('qris-mandiri', { action: 'verify_invoice', ...decision });
  if (!ok) throw new Error(error || 'Verifikasi gagal');
}
