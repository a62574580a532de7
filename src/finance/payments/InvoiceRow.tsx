/*
 * Draws one payment as a list row and hands each decision about it back to the caller. The invoice
 * alone determines the text: `stateOf` turns its status into a badge, and `NominalKodeUnik` marks
 * the digits to compare with the bank. The row keeps no state of its own, so marking and busyness
 * come in as props. The proof button depends on a usable address, the two decision buttons on
 * `isOpen`.
 */
import { ImageIcon } from 'lucide-react';
import { isSafeUrl } from '@/core/lib/html';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { formatRupiah } from '../shared/keuanganUtils';
import { isOpen, type QrisInvoice } from './invoices';
import { NominalKodeUnik } from './NominalKodeUnik';

const moment = new Intl.DateTimeFormat('id-ID', {
  day: '2-digit',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});

/**
 * Returns the badge's text and tone together, so that they cannot drift apart.
 */
function stateOf({ status, verified_by }: QrisInvoice): [text: string, tone: Tone] {
  if (status === 'pending') return ['Menunggu Pembayaran', 'neutral'];
  if (status === 'waiting_verification') return ['Menunggu Verifikasi', 'neutral'];
  // Without a name in `verified_by`, null or empty, the badge reads 'Lunas • Bendahara'.
  if (status === 'paid') return [`Lunas • ${verified_by || 'Bendahara'}`, 'good'];
  // Any other status is shown as it came, in capitals and in the tone of trouble: 'expired'
  // becomes 'EXPIRED'. A new status that is good news needs its own line above.
  return [status.toUpperCase(), 'trouble'];
}

interface InvoiceRowProps {
  invoice: QrisInvoice;
  /** A question about it is open. */
  isMarked: boolean;
  /**
   * Blocks both decisions at once, so a payment cannot be rejected from this row while its
   * approval is running.
   */
  isBusy: boolean;
  onProof: () => void;
  onApprove: () => void;
  onReject: () => void;
}

/** One payment: on phones the total on top and the buttons below, on desktops all totals in one column. */
export function InvoiceRow({ invoice, isMarked, isBusy, onProof, onApprove, onReject }: InvoiceRowProps) {
  const { nama_siswa, nis, kelas, reference, allocations, kode_unik, catatan_ortu, catatan_bendahara } =
    invoice;
  const [state, tone] = stateOf(invoice);
  // The time of submitting wins over the time of creation. If both are empty the row shows '-',
  // since formatting an invalid date would throw.
  const at = invoice.submitted_at || invoice.created_at;
  return (
    <li
      className={cx(
        'grid gap-x-5 gap-y-2 px-4 py-3 text-sm sm:grid-cols-[minmax(0,1fr)_9.5rem] lg:grid-cols-[minmax(0,1fr)_9.5rem_25.5rem] lg:px-5',
        isMarked && 'bg-accent-soft',
      )}
    >
      <div className="min-w-0 max-sm:order-2">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-semibold text-base">{nama_siswa}</span>
          <Badge tone={tone}>{state}</Badge>
        </p>
        <p className="text-muted tabular-nums">
          NIS {nis} • Kelas {kelas || '-'} • {at ? moment.format(new Date(at)) : '-'}
          <span className="break-all text-xs max-sm:block sm:ml-2">{reference}</span>
        </p>
        <p className="mt-1.5 flex flex-wrap gap-1.5">
          {allocations.map(({ key, year, name, amount }) => (
            <Badge key={`${year} ${key}`}>
              {name} ({formatRupiah(amount)})
            </Badge>
          ))}
          {!!kode_unik && <Badge tone="attention">Kode Unik +{formatRupiah(kode_unik)} (Infaq BKU)</Badge>}
        </p>
        {catatan_ortu && <p className="mt-1.5">Catatan Ortu: “{catatan_ortu}”</p>}
        {catatan_bendahara && <p className="mt-1.5">Catatan Bendahara: {catatan_bendahara}</p>}
      </div>
      <p className="text-muted text-xs max-sm:order-1 sm:text-right">
        Total Mutasi Bank
        <span className="block text-ink text-lg leading-snug">
          <NominalKodeUnik amount={invoice.total_bayar} kodeUnik={kode_unik} />
        </span>
        <span className="tabular-nums">Pokok: {formatRupiah(invoice.amount_pokok)}</span>
      </p>
      <div className="flex flex-wrap items-center gap-x-6 gap-y-2 max-sm:order-3 sm:max-lg:col-span-2 lg:justify-end">
        {isSafeUrl(invoice.bukti_url, true) && (
          <Button icon={ImageIcon} variant="ghost" onClick={onProof} className="max-sm:w-full">
            Lihat Bukti
          </Button>
        )}
        {isOpen(invoice) && (
          <>
            <Button disabled={isBusy} onClick={onReject} className="max-sm:flex-1">
              Tolak
            </Button>
            <Button disabled={isBusy} onClick={onApprove} className="max-sm:flex-1">
              {isBusy ? 'Memproses...' : 'Setujui & Lunasi'}
            </Button>
          </>
        )}
      </div>
    </li>
  );
}
