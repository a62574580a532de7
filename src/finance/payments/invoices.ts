import type { Database } from '@/core/backend/database.types';
import { plain } from '@/core/lib/text';

type Row = Database['public']['Tables']['qris_mandiri_invoices']['Row'];

export interface Allocation {
  key: string;
  year: string;
  name: string;
  amount: number;
}

/** A payment by the school's own QRIS code, as a parent has announced it. */
export type QrisInvoice = Omit<Row, 'allocations'> & { allocations: Allocation[] };

type OpenTab = 'waiting_verification' | 'pending';
export type SettledTab = 'paid' | 'lainnya';
export type InvoiceTab = OpenTab | SettledTab;

export const OPEN: OpenTab[] = ['waiting_verification', 'pending'];
export const ENDED = ['rejected', 'expired', 'cancelled'];

export const isOpen = ({ status }: { status: string }): boolean => OPEN.some(open => open === status);

type Searched = Pick<
  QrisInvoice,
  'status' | 'nama_siswa' | 'nis' | 'reference' | 'kode_unik' | 'total_bayar'
>;

/** The open invoices of a tab that a search finds: by name, number or reference, or by the digits on the bank's statement. */
export function findInvoices<T extends Searched>(invoices: readonly T[], tab: string, search: string): T[] {
  const text = plain(search);
  return invoices.filter(invoice => {
    const { status, nama_siswa, nis, reference, kode_unik, total_bayar } = invoice;
    if (status !== tab) return false;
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
