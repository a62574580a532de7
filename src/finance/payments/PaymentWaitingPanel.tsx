/*
 * Shows how to pay and asks the gateway's plugin for the status until it is no longer pending. The
 * query holds that status, and everything else follows from it: pending shows `Waiting` with the
 * code, QR or link, and any other status shows its outcome. An outcome stays for a moment, then a
 * timer reports it to the caller, unless the user closes the panel first. The clock is for show
 * and has no say in this.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleCheck, CircleX, Copy, type LucideIcon } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { isSafeUrl } from '@/core/lib/html';
import { Button } from '@/ui/Button';
import { Money } from '@/ui/Money';
import { Panel } from '@/ui/Panel';
import { Spinner } from '@/ui/Spinner';
import { useCopy } from '@/ui/useCopy';
import type { PendingOnlinePayment } from '../slots';
import { countdown } from './countdown';
import { type PaymentStatus, paymentGatewayRegistry } from './payment';

/**
 * Counts while the status is pending or still unknown; any other answer ends the asking.
 */
const POLL_MS = 5000;
/** Long enough to be read across the desk. */
const SHOWN_MS = 2000;

/**
 * Leaving out 'pending' makes the type demand an entry for each status that can end the wait.
 */
const OUTCOMES: Record<
  Exclude<PaymentStatus, 'pending'>,
  [title: string, text: string, icon: LucideIcon, tone: string]
> = {
  paid: [
    'Pembayaran Berhasil!',
    'Terima kasih, transaksi telah dikonfirmasi',
    CircleCheck,
    'bg-good-soft text-good',
  ],
  expired: [
    'Pembayaran Kedaluwarsa',
    'Silakan buat pembayaran baru',
    CircleX,
    'bg-trouble-soft text-trouble',
  ],
  failed: ['Pembayaran Gagal', 'Silakan buat pembayaran baru', CircleX, 'bg-trouble-soft text-trouble'],
};

interface PaymentWaitingPanelProps extends PendingOnlinePayment {
  idSekolah: string;
  onPaid: () => void;
  onExpired: () => void;
  onClose: () => void;
}

/** What the payer needs, read by the parent from across the desk, until the server says how it ended. */
export function PaymentWaitingPanel({
  idSekolah,
  onPaid,
  onExpired,
  onClose,
  ...payment
}: PaymentWaitingPanelProps) {
  const { reference, provider, paymentName } = payment;
  const answer = useQuery({
    queryKey: ['payment-status', idSekolah, provider, reference],
    queryFn: async () => {
      const reply = await paymentGatewayRegistry.getPlugin(provider)!.checkStatus(reference, idSekolah);
      // Turns a refused reply into a failed query. The data stays as it was, so the panel goes on
      // waiting and does not report a failed payment.
      if (!reply.success) throw new Error(reply.error);
      return reply.data.status;
    },
    // The countdown ends nothing: only the server's answer does. A failed question is asked again.
    refetchInterval: ({ state }) => (!state.data || state.data === 'pending' ? POLL_MS : false),
    refetchIntervalInBackground: true,
    retry: false,
    staleTime: 0,
    gcTime: 0,
  });
  const status = answer.data ?? 'pending';

  // An effect event sees the latest callbacks without being a dependency. If they were
  // dependencies, a caller passing new functions on each render would restart the two seconds each
  // time. Everything but 'paid' goes to `onExpired`, 'failed' included.
  const finish = useEffectEvent(() => (status === 'paid' ? onPaid() : onExpired()));
  useEffect(() => {
    if (status === 'pending') return;
    const timer = setTimeout(() => finish(), SHOWN_MS);
    // Also runs when the panel is removed, so closing it early does not report the outcome a
    // second time.
    return () => clearTimeout(timer);
  }, [status]);

  if (status === 'pending')
    return (
      <Panel
        open
        onClose={onClose}
        closesByButton
        size="sm"
        title={
          <span className="flex items-center gap-2">
            <Spinner className="size-5 text-info" /> Menunggu Pembayaran
          </span>
        }
        note={paymentName}
      >
        <Waiting {...payment} />
      </Panel>
    );
  // The status comes from a server and may be one the type does not know; it is then shown as a
  // failure.
  const [title, text, Icon, tone] = OUTCOMES[status] ?? OUTCOMES.failed;
  // Once paid, each way of closing leads to `onPaid`, so the success cannot be lost by dismissing
  // the panel.
  const isPaid = status === 'paid';
  return (
    <Panel
      open
      onClose={isPaid ? onPaid : onClose}
      size="sm"
      title={title}
      footer={
        <Button variant="primary" size="lg" wide onClick={isPaid ? onPaid : onClose}>
          {isPaid ? 'Selesai' : 'Tutup'}
        </Button>
      }
    >
      <div className={`flex flex-col items-center gap-3 rounded-card px-4 py-8 text-center ${tone}`}>
        <Icon className="size-14" strokeWidth={1.5} aria-hidden />
        <p role="status" className="font-medium text-ink">
          {text}
        </p>
      </div>
    </Panel>
  );
}

function Waiting({
  reference,
  amount,
  vaNumber,
  qrCodeUrl,
  payCode,
  paymentUrl,
  expiresAt,
}: PendingOnlinePayment) {
  // The account number wins if both are present, and the label below makes the same choice. A QR
  // can appear beside the code; the link button is the last resort, shown when there is neither.
  const code = vaNumber || payCode;
  const hasQr = isSafeUrl(qrCodeUrl, true);
  return (
    <div className="flex flex-col items-center gap-4 text-center">
      <p className="text-muted text-sm">
        Total Pembayaran
        <Money value={amount} className="block font-semibold text-[1.75rem] text-ink leading-tight" />
      </p>
      {hasQr && (
        <figure>
          <img src={qrCodeUrl} alt="QR Code" className="size-70 max-w-full rounded-card bg-white" />
          <figcaption className="text-muted text-sm">Scan QR Code untuk membayar</figcaption>
        </figure>
      )}
      {code && <PayCode label={vaNumber ? 'Nomor Virtual Account' : 'Kode Pembayaran'} code={code} />}
      {paymentUrl && !hasQr && !code && (
        <Button variant="primary" size="lg" wide onClick={() => void hybridOpenUrl(paymentUrl)}>
          Bayar Sekarang
        </Button>
      )}
      <p className="text-sm">
        Batas waktu: <Countdown expiresAt={expiresAt} />
        <span className="block break-all text-muted text-xs">Ref: {reference}</span>
      </p>
    </div>
  );
}

/**
 * Groups the code by four for reading aloud: '1234567890' shows as '1234 5678 90'. The pattern
 * wants a character after each group, so '12345678' gets no space at its end. Copying takes the
 * code without the added spaces.
 */
function PayCode({ label, code }: { label: string; code: string }) {
  const [isCopied, copy] = useCopy();
  return (
    <div className="w-full rounded-card bg-sunken px-4 py-3">
      <p className="text-muted text-sm">{label}</p>
      <p className="my-1 font-semibold text-xl tabular-nums tracking-wide">
        {code.replace(/.{4}(?=.)/g, '$& ')}
      </p>
      <Button size="sm" icon={Copy} onClick={() => copy(code)}>
        {isCopied ? 'Tersalin!' : 'Salin'}
      </Button>
    </div>
  );
}

/**
 * Keeps the ticking in a component of its own, so that each second redraws only this text and not
 * the QR and buttons.
 */
function Countdown({ expiresAt }: { expiresAt: string }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  return (
    <span role="timer" aria-live="off" className="font-semibold tabular-nums">
      {countdown(expiresAt, now)}
    </span>
  );
}
