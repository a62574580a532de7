import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { messageOf } from '@/core/lib/text';
import { reportFinanceError } from './shared/keuanganUtils';

/** One confirmed cart: income lines, new totals of the bill cards, savings entries. */
export interface CashierPosting {
  transaksiList: object[];
  tagihanUpdates: object[];
  tabunganList?: object[];
}

/** The database has said no: nothing was booked. After any other failure nobody knows. */
export class PostingRefused extends Error {}

/** Answers that a posting makes outdated. */
const CHANGED = [
  ['keuangan', 'transaksi'],
  ['keuangan', 'tagihan'],
  ['keuangan', 'saldo_tabungan'],
  ['keuangan', 'analytics'],
  ['v_bku'],
  // The months of the cash book, which stay off the device.
  ['v_bku_audit'],
];

/** Has all screens read anew what money that came in has changed, also when the server itself has booked it. */
export function refreshAfterPayment(client: QueryClient): void {
  for (const queryKey of CHANGED) void client.invalidateQueries({ queryKey });
}

async function post(idSekolah: string, { transaksiList, tagihanUpdates, tabunganList = [] }: CashierPosting) {
  const { data, error } = await supabase.rpc('proses_pembayaran_kasir_atomik', {
    p_id_sekolah: idSekolah,
    p_transaksi_list: transaksiList as Json,
    p_tagihan_updates: tagihanUpdates as Json,
    p_tabungan_list: tabunganList as Json,
  });
  if (error) {
    const message = `Transaksi tidak dapat dikonfirmasi: ${messageOf(error.message).replace(/\.$/, '')}. Periksa riwayat pembayaran sebelum mencoba kembali.`;
    throw error.code ? new PostingRefused(message) : new Error(message);
  }
  if ((data as { success?: unknown } | null)?.success !== true) {
    throw new Error('Status transaksi kasir belum terkonfirmasi. Periksa riwayat sebelum mencoba kembali.');
  }
  return data;
}

/**
 * Books a cart in one transaction: all of it or nothing. Sending the very same posting again, after an answer that got
 * lost, books nothing twice.
 */
export function useProsesPembayaranKasirMutation(idSekolah: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (posting: CashierPosting) => post(idSekolah, posting),
    // A cashier who presses the button without a connection must hear of it, not pay later.
    networkMode: 'always',
    onSuccess: () => refreshAfterPayment(client),
    onError: error => reportFinanceError('useProsesPembayaranKasirMutation', error),
  });
}
