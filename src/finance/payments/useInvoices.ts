import { useQuery } from '@tanstack/react-query';
import { openInvoices, settledCounts, settledInvoices } from './invoiceQueries';
import { findInvoices, type InvoiceTab } from './invoices';

/** The invoices of a tab that a search finds. Open ones are all there; of the others one page is read. */
export function useInvoices(idSekolah: string, tab: InvoiceTab, search: string, page: number) {
  const open = useQuery(openInvoices(idSekolah));
  const { data: over } = useQuery(settledCounts(idSekolah));
  const isSettled = tab === 'paid' || tab === 'lainnya';
  const settled = useQuery({
    ...settledInvoices(idSekolah, isSettled ? tab : 'paid', search, page),
    enabled: isSettled,
  });
  const countIn = (status: string) => findInvoices(open.data ?? [], status, '').length;
  return {
    invoices: {
      ...(isSettled ? settled : open),
      data: isSettled ? settled.data?.rows : open.data && findInvoices(open.data, tab, search),
    },
    /** Rows on all pages. */
    total: isSettled ? (settled.data?.total ?? 0) : 0,
    counts: {
      waiting_verification: countIn('waiting_verification'),
      pending: countIn('pending'),
      paid: over?.paid ?? 0,
      lainnya: over?.lainnya ?? 0,
    },
  };
}
