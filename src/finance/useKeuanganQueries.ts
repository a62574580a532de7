import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { isNetworkError } from '@/core/backend/filters';
import { failureOf, rowsOf } from '@/core/backend/paged';
import { type NewEntry, storeOnce } from '@/core/backend/writes';
import { isSameValue } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import { isDeposit, paysBills } from './cashier/history';
import { type CartLine, type PaymentMode, referenceOf, type Sums, sumsOf } from './cashier/posting';
import { forgetCart, rememberCart, type SentCart, sentCart } from './cashier/sentCarts';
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
async function sumsBooked(idSekolah: string, nis: string, entry: NewEntry): Promise<Sums | null> {
  const own = { id_sekolah: idSekolah, nis };
  const [paid, saved] = await Promise.all([
    supabase
      .from('log_transaksi')
      .select('nominal_masuk')
      .match({ ...own, waktu: entry.at.toISOString() }),
    supabase
      .from('log_tabungan')
      .select('nominal,jenis,keterangan')
      .match(own)
      .like('keterangan', `%(Ref: ${referenceOf(entry)}%`),
  ]);
  const lines = [
    ...rowsOf(paid).map(row => ({ nominal: row.nominal_masuk })),
    ...rowsOf(saved).map(({ nominal, jenis, keterangan }) => ({
      // A withdrawal that pays bills is the same money.
      nominal: paysBills(keterangan) ? 0 : nominal,
      savings: isDeposit({ jenis }) ? ('SETOR' as const) : ('TARIK' as const),
    })),
  ];
  return lines.length > 0 ? sumsOf(lines) : null;
}

/** A cart whose answer was lost, and what became of it. */
export interface UnansweredCart extends SentCart {
  isBooked: boolean;
  /** It was sent just now. */
  mayArrive: boolean;
}

const LONGEST_WAY_MS = 5 * 60_000;

export async function unansweredCart(idSekolah: string, nis: string): Promise<UnansweredCart | null> {
  const cart = sentCart(idSekolah, nis);
  if (!cart) return null;
  const booked = await sumsBooked(idSekolah, nis, cart);
  return {
    ...cart,
    sums: booked ?? cart.sums,
    isBooked: booked !== null,
    mayArrive: booked === null && Date.now() - cart.at.getTime() < LONGEST_WAY_MS,
  };
}

interface Confirmed {
  entry: NewEntry;
  nis: string;
  /** What the cashier can change between two presses. */
  cart: { mode: PaymentMode; lines: readonly CartLine[] };
  posting: CashierPosting;
}

/**
 * Books a cart in one transaction: all of it or nothing. After an answer that got lost the next press first looks whether
 * the cart is booked. Resolves to the sums of that first cart when it was changed since: a posting can't be.
 */
async function confirm(
  idSekolah: string,
  { entry, nis, cart: { mode, lines }, posting }: Confirmed,
): Promise<Sums | null> {
  let booked: Sums | null = null;
  let isOther = false;
  const content = { mode, lines: lines.map(({ id, nominal }) => [id, nominal]) };
  rememberCart(idSekolah, nis, { ...entry, sums: sumsOf(lines) });
  try {
    await storeOnce(entry.id, content, {
      isThere: async () => {
        booked = await sumsBooked(idSekolah, nis, entry);
        // What was sent before the page was loaded anew is known by its sums alone.
        isOther = booked !== null && !isSameValue(booked, sumsOf(lines));
        return booked !== null;
      },
      send: () => post(idSekolah, posting),
      correct: async () => {
        isOther = true;
        booked ??= await sumsBooked(idSekolah, nis, entry);
      },
    });
    forgetCart(idSekolah, nis);
  } catch (error) {
    const isUnsure = isNetworkError(error);
    if (!isUnsure) forgetCart(idSekolah, nis);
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
    // Without an answer, too: the history is where people look for it.
    onSettled: () => refreshAfterPayment(client),
    onError: error => reportFinanceError('useProsesPembayaranKasirMutation', error),
  });
}
