/*
 * Reads a school's QRIS invoices and sends the treasurer's decision on one of them. Open invoices
 * are fetched as a whole list, while settled ones are counted, searched and paged by the database.
 * The query keys share the beginning KEY and school id, so invalidating that pair refreshes lists
 * and counts together.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { callFunction } from '@/core/backend/functions';
import { countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { type Allocation, ENDED, OPEN, type QrisInvoice, type SettledTab } from './invoices';

/**
 * Anything but an array in allocations becomes an empty list, so readers can loop over it. The
 * entries themselves are not checked.
 */
const read = (row: Database['public']['Tables']['qris_mandiri_invoices']['Row']): QrisInvoice => ({
  ...row,
  allocations: Array.isArray(row.allocations) ? (row.allocations as unknown as Allocation[]) : [],
});

/**
 * VerifikasiQrisMandiri spells out the same text when it invalidates, so the two must change
 * together.
 */
const KEY = 'qris-mandiri-invoices';
/**
 * Asks again every 30 seconds, and treats an answer as stale at once so that a new mount refetches
 * too.
 */
const FRESH = { refetchInterval: 30_000, staleTime: 0 };

/** Everything that still waits for the parents or the treasurer, newest first. */
export const openInvoices = (idSekolah: string) =>
  queryOptions({
    queryKey: [KEY, idSekolah],
    queryFn: async () => {
      // The order by id settles ties in created_at, which keeps rows from repeating or going
      // missing between fetched pages.
      const all = supabase
        .from('qris_mandiri_invoices')
        .select('*')
        .eq('id_sekolah', idSekolah)
        .in('status', OPEN)
        .order('created_at', { ascending: false })
        .order('id');
      return rowsOf(await supabaseFetchAll(all)).map(read);
    },
    ...FRESH,
  });

/**
 * The one filter behind both counts and pages, so they agree on what a tab holds. With head set,
 * only the count comes back, without rows.
 */
const settled = (idSekolah: string, tab: SettledTab, head = false) => {
  const all = supabase
    .from('qris_mandiri_invoices')
    .select('*', { count: 'exact', head })
    .eq('id_sekolah', idSekolah);
  return tab === 'paid' ? all.eq('status', 'paid') : all.in('status', ENDED);
};

export const settledCounts = (idSekolah: string) =>
  queryOptions({
    queryKey: [KEY, idSekolah, 'jumlah'],
    queryFn: async () => {
      const [paid, lainnya] = await Promise.all([
        settled(idSekolah, 'paid', true),
        settled(idSekolah, 'lainnya', true),
      ]);
      return { paid: countOf(paid), lainnya: countOf(lainnya) };
    },
    ...FRESH,
  });

/**
 * The Pager gets this same number; a different one there would offer wrong pages.
 */
export const PAGE_SIZE = 20;

/** A page of what is over; a school gathers thousands. */
export const settledInvoices = (idSekolah: string, tab: SettledTab, search: string, page: number) =>
  queryOptions({
    queryKey: [KEY, idSekolah, tab, search, page],
    queryFn: async () => {
      let query = settled(idSekolah, tab);
      const text = search.trim();
      if (text) {
        const pattern = `%${escapePattern(text)}%`;
        // Up to 12 digits are also compared with the two amount columns, as whole numbers: 247
        // finds a kode_unik of 247 but not a total_bayar of 150247, unlike the partial match in
        // findInvoices.
        const isNumber = /^\d{1,12}$/.test(text);
        query = query.or(
          anyOf([
            ...['nama_siswa', 'nis', 'reference'].map(column => [column, 'ilike', pattern] as const),
            ...(isNumber ? ['kode_unik', 'total_bayar'] : []).map(column => [column, 'eq', text] as const),
          ]),
        );
      }
      // Both ends of the range are included: page 2 asks for rows 20 to 39.
      const reply = await query
        .order('created_at', { ascending: false })
        .order('id')
        .range((page - 1) * PAGE_SIZE, page * PAGE_SIZE - 1);
      return { rows: rowsOf(reply).map(read), total: countOf(reply) };
    },
    // The third part of the key is the tab. Old rows stay visible while page or search changes
    // within it, but never stand in for another tab's.
    placeholderData: (shown, query) => (query?.queryKey[2] === tab ? shown : undefined),
    ...FRESH,
  });

export interface Decision {
  idSekolah: string;
  invoiceId: string;
  decision: 'approve' | 'reject';
  petugas: string;
  /** Why it was rejected; the parents read it. */
  catatanBendahara?: string;
}

/**
 * The server settles the bills, or sends the payment back. Resolves to what went into the student's savings, because its
 * bills were paid meanwhile.
 */
export async function verifyQrisInvoice(decision: Decision): Promise<number> {
  const { ok, error, data } = await callFunction<{ tabungan?: number }>('qris-mandiri', {
    action: 'verify_invoice',
    ...decision,
  });
  // Turns a failed reply into an exception, which the mutation needs in order to count as failed.
  if (!ok) throw new Error(error || 'Verifikasi gagal');
  // A reply without tabungan counts as 0, meaning that nothing went into savings.
  return data?.tabungan ?? 0;
}
