/*
 * Shows the image at an invoice's bukti_url in a panel, with the student's name and the amount
 * above it and a button that opens the same address by hybridOpenUrl.
 */
import { ExternalLink } from 'lucide-react';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { IconButton } from '@/ui/IconButton';
import { Panel } from '@/ui/Panel';
import { useLast } from '@/ui/useLast';
import type { QrisInvoice } from './invoices';
import { NominalKodeUnik } from './NominalKodeUnik';

/** The parent's proof, below the amount that it has to show. */
export function ProofPanel({ invoice, onClose }: { invoice: QrisInvoice | null; onClose: () => void }) {
  // The content reads shown, but open reads the prop itself, so passing null closes the panel
  // whatever shown still holds.
  const shown = useLast(invoice);
  // A string even without an invoice, since the tools button is built outside the check on shown.
  const url = shown?.bukti_url ?? '';
  return (
    <Panel
      open={invoice !== null}
      onClose={onClose}
      title={shown?.reference}
      tools={
        <IconButton icon={ExternalLink} label="Buka di tab baru" onClick={() => void hybridOpenUrl(url)} />
      }
    >
      {shown && (
        <>
          <p className="mb-3 text-lg">
            {shown.nama_siswa} • <NominalKodeUnik amount={shown.total_bayar} kodeUnik={shown.kode_unik} />
          </p>
          <img
            src={url}
            alt="Bukti Pembayaran QRIS"
            className="mx-auto max-h-[70vh] rounded-card bg-sunken"
          />
        </>
      )}
    </Panel>
  );
}
