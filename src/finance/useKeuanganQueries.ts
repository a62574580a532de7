import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { isNetworkError } from '@/core/backend/filters';
import { failureOf, rowsOf } from '@/core/backend/paged';
import { type NewEntry, storeOnce } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { referenceOf } from './cashier/posting';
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
  const reply = await supabase.rpc('proses_pembayaran_kasir_atomik', {
    p_id_sekolah: idSekolah,
    p_transaksi_list: transaksiList as Json,
    p_tagihan_updates: tagihanUpdates as Json,
    p_tabungan_list: tabunganList as Json,
  });
  if (reply.error) throw failureOf(reply);
  if ((reply.data as { success?: unknown } | null)?.success !== true)
    throw new Error('Status transaksi kasir belum terkonfirmasi. Periksa riwayat sebelum mencoba kembali.');
}

/** What the books hold of a posting; null when it never arrived. */
async function amountBooked(idSekolah: string, nis: string, entry: NewEntry): Promise<number | null> {
  const own = { id_sekolah: idSekolah, nis };
  const [paid, saved] = await Promise.all([
    supabase
      .from('log_transaksi')
      .select('nominal_masuk')
      .match({ ...own, waktu: entry.at.toISOString() }),
    supabase
      .from('log_tabungan')
      .select('nominal,keterangan')
      .match(own)
      .like('keterangan', `%(Ref: ${referenceOf(entry)}%`),
  ]);
  const lines = [
    ...rowsOf(paid).map(row => row.nominal_masuk),
    // A withdrawal that pays bills is the same money.
    ...rowsOf(saved).map(row => (row.keterangan?.startsWith('Pembayaran Tagihan') ? 0 : row.nominal)),
  ];
  return lines.length > 0 ? lines.reduce((sum, amount) => sum + amount, 0) : null;
}

interface Confirmed {
  entry: NewEntry;
  nis: string;
  /** What the cashier can change between two presses. */
  cart: object;
  posting: CashierPosting;
}

/**
 * Books a cart in one transaction: all of it or nothing. After an answer that got lost the next press first looks whether
 * the cart is booked. Resolves to the amount of that first cart when it was changed since: a posting can't be.
 */
async function confirm(idSekolah: string, { entry, nis, cart, posting }: Confirmed): Promise<number | null> {
  let booked: number | null = null;
  let isOther = false;
  try {
    await storeOnce(entry.id, cart, {
      isThere: async () => {
        booked = await amountBooked(idSekolah, nis, entry);
        return booked !== null;
      },
      send: () => post(idSekolah, posting),
      correct: async () => {
        isOther = true;
        booked ??= await amountBooked(idSekolah, nis, entry);
      },
    });
  } catch (error) {
    const isUnsure = isNetworkError(error);
    const reason = isUnsure
      ? 'pembayaran belum pasti tersimpan, karena server tidak menjawab'
      : messageOf(error).replace(/\.$/, '');
    const message = `Transaksi tidak dapat dikonfirmasi: ${reason}. Periksa riwayat pembayaran sebelum mencoba kembali.`;
    throw isUnsure ? new Error(message) : new PostingRefused(message);
  }
  return isOther ? booked : null;
}

export function useProsesPembayaranKasirMutation(idSekolah: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (confirmed: Confirmed) => confirm(idSekolah, confirmed),
    // A cashier who presses the button without a connection must hear of it, not pay later.
    networkMode: 'always',
    onSuccess: () => refreshAfterPayment(client),
    onError: error => reportFinanceError('useProsesPembayaranKasirMutation', error),
  });
}
