import type { Database } from '@/core/backend/database.types';

type Row = Database['public']['Tables']['qris_mandiri_invoices']['Row'];

export interface Allocation {
  key: string;
  year: string;
  name: string;
  amount: number;
}

/** A payment by the school's own QRIS code, as a parent has announced it. */
export type QrisInvoice = Omit<Row, 'allocations'> & { allocations: Allocation[] };

export type InvoiceTab = 'waiting_verification' | 'pending' | 'paid' | 'lainnya';

const OWN_TABS = ['waiting_verification', 'pending', 'paid'];
const ENDED = ['rejected', 'expired', 'cancelled'];

export const isOpen = ({ status }: { status: string }): boolean =>
  status === 'pending' || status === 'waiting_verification';

/** How many invoices each tab counts. */
export function tabCounts(invoices: readonly { status: string }[]): Record<InvoiceTab, number> {
  const counts = { waiting_verification: 0, pending: 0, paid: 0, lainnya: 0 };
  for (const { status } of invoices) counts[OWN_TABS.includes(status) ? (status as InvoiceTab) : 'lainnya']++;
  return counts;
}

type Searched = Pick<
  QrisInvoice,
  'status' | 'nama_siswa' | 'nis' | 'reference' | 'kode_unik' | 'total_bayar'
>;

/** The invoices of a tab that a search finds: by name, number or reference, or by the digits on the bank's statement. */
export function findInvoices<T extends Searched>(
  invoices: readonly T[],
  tab: InvoiceTab,
  search: string,
): T[] {
  const text = search.trim().toLowerCase();
  return invoices.filter(invoice => {
    const { status, nama_siswa, nis, reference, kode_unik, total_bayar } = invoice;
    if (tab === 'lainnya' ? !ENDED.includes(status) : status !== tab) return false;
    return [nama_siswa, nis, reference, kode_unik, total_bayar].some(value =>
      String(value ?? '')
        .toLowerCase()
        .includes(text),
    );
  });
}

/** Rows that arrive while somebody points at the list go to its end: nothing moves under the pointer. */
export function steadyOrder<T extends { id: string }>(rows: readonly T[], shown: readonly string[]): T[] {
  const place = (row: T) => (shown.includes(row.id) ? shown.indexOf(row.id) : shown.length);
  return rows.toSorted((a, b) => place(a) - place(b));
}
