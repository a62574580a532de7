/*
 * Shows the camera in a panel, hands a code that was read to the caller and then asks to be
 * closed. The caller owns the open state: isOpen opens the panel and also decides whether the hook
 * gets the id of an element to start in. Without a camera, a message replaces that element.
 */
import { CameraOff } from 'lucide-react';
import { Panel } from '@/ui/Panel';
import { useTaviScanner } from './useTaviScanner';

/**
 * Must be the id of the div below; two of these panels open at once would share it.
 */
const VIEW = 'qr-reader';

interface QRScannerModalProps {
  isOpen: boolean;
  onClose: () => void;
  onScanSuccess: (text: string) => void;
}

/** Reads one asset label and closes. */
export function QRScannerModal({ isOpen, onClose, onScanSuccess }: QRScannerModalProps) {
  const scanner = useTaviScanner({
    mode: 'single',
    autoStartElementId: isOpen ? VIEW : undefined,
    // Reads `scanner` only when a code arrives, long after the assignment. The caller gets the
    // text before onClose, so nothing that closing resets is gone yet.
    onScan: text => {
      scanner.playSuccessChime();
      scanner.triggerHaptic('success');
      onScanSuccess(text);
      onClose();
    },
  });
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="sm"
      title="Scan Label Aset"
      note="Arahkan kamera ke QR atau barcode barang"
    >
      {scanner.hasCamera ? (
        <div className="relative mx-auto aspect-square w-full max-w-70 overflow-hidden rounded-card bg-ink">
          <div id={VIEW} className="size-full" />
          <span
            className="pointer-events-none absolute inset-4 rounded-card border-2 border-white/80"
            aria-hidden
          />
        </div>
      ) : (
        <div
          role="alert"
          className="rounded-card border border-attention-line bg-attention-soft p-4 text-attention"
        >
          <h3 className="flex items-center gap-2">
            <CameraOff className="size-5" aria-hidden />
            Kamera Tidak Tersedia
          </h3>
          <p className="mt-1 text-sm">{scanner.errorMessage ?? 'Pastikan izin kamera telah diberikan.'}</p>
        </div>
      )}
      <p className="mt-4 text-center text-muted text-sm">Posisikan kode di dalam kotak</p>
    </Panel>
  );
}
