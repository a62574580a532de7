/*
 * Shows the address of a school's public loan form as a QR code and as text, with buttons to open
 * and to copy it. The address is worked out once per render and serves all three, so they can't
 * differ.
 */
import { Check, Copy, ExternalLink } from 'lucide-react';
import { useEffect, useState } from 'react';
import { hybridOpenUrl } from '@/core/documents/hybridDownload';
import { publicAddress } from '@/core/lib/publicAddress';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { QrCode } from '@/ui/QrCode';

const COPIED_MS = 2000;

interface BagikanFormPublikModalProps {
  idSekolah: string;
  onClose: () => void;
}

/** The address of the school's public form, to hold up, print or send. */
export function BagikanFormPublikModal({ idSekolah, onClose }: BagikanFormPublikModalProps) {
  // Encoding keeps an id with a slash or question mark within one segment of the path.
  const address = publicAddress(`/public/peminjaman/${encodeURIComponent(idSekolah)}`);
  const [isCopied, setCopied] = useState(false);
  // Puts the button back after two seconds. The cleanup stops the timer if the panel closes
  // sooner.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copy = async () => {
    // Clipboard access can be refused, or be absent outside a secure page. Both end in the catch,
    // the button keeps its label, and the text beside it can still be selected by hand.
    try {
      await navigator.clipboard.writeText(address);
      setCopied(true);
    } catch (error) {
      console.error('Failed to copy', error);
    }
  };
  return (
    <Panel
      open
      onClose={onClose}
      size="sm"
      title="Bagikan Form Publik"
      note="Pengajuan peminjaman mandiri"
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          <Button icon={ExternalLink} onClick={() => void hybridOpenUrl(address)}>
            Buka Formulir
          </Button>
        </>
      }
    >
      <p className="text-muted text-sm">
        Pindai QR Code atau bagikan tautan di bawah agar guru, siswa, atau staf dapat mengajukan peminjaman.
      </p>
      <QrCode
        text={address}
        label="QR Code formulir peminjaman"
        className="mx-auto my-4 w-60 rounded-card border border-line"
      />
      <p className="mb-1.5 font-medium text-sm">Tautan Formulir</p>
      <div className="flex items-center gap-2 rounded-control border border-line bg-sunken py-1.5 pr-1.5 pl-3">
        <span className="min-w-0 flex-1 select-all break-all text-sm">{address}</span>
        <Button variant="primary" icon={isCopied ? Check : Copy} onClick={() => void copy()}>
          {isCopied ? 'Tersalin' : 'Salin'}
        </Button>
      </div>
    </Panel>
  );
}
