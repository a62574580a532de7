/*
 * Opens the camera in a panel and hands over what it reads. `isOpen` belongs to the opener and
 * drives both panel and camera, so `onClose` has to set it to false.
 */
import { CameraView } from '@/core/scanner/CameraView';
import { Panel } from '@/ui/Panel';

interface QRScannerModalProps {
  isOpen: boolean;
  onClose: () => void;
  /**
   * Gets the text as scanned, not yet matched with an asset.
   */
  onScanSuccess: (text: string) => void;
}

/** Reads one asset label and closes. */
export function QRScannerModal({ isOpen, onClose, onScanSuccess }: QRScannerModalProps) {
  return (
    <Panel
      open={isOpen}
      onClose={onClose}
      size="sm"
      title="Scan Label Aset"
      note="Arahkan kamera ke QR atau barcode barang"
    >
      <CameraView
        viewId="qr-reader"
        mode="single"
        active={isOpen}
        showsName={false}
        onScan={text => {
          onScanSuccess(text);
          onClose();
          return { tone: 'good' };
        }}
      />
      <p className="mt-4 text-center text-muted text-sm">Posisikan kode di dalam kotak</p>
    </Panel>
  );
}
