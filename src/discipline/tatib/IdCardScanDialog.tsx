/*
 * Shows the camera in a small panel and passes the first text it reads to onScanSuccess.
 */
import { useRef } from 'react';
import { CameraView } from '@/core/scanner/CameraView';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';

interface IdCardScanDialogProps {
  onClose: () => void;
  onScanSuccess: (text: string) => void;
}

/** Reads one student's card; whoever opened it closes it. */
export function IdCardScanDialog({ onClose, onScanSuccess }: IdCardScanDialogProps) {
  // A ref, not state, because it changes at once: a second read that arrives before the next
  // render is already ignored. It is never reset, so another card needs a new mount.
  const isRead = useRef(false);
  return (
    <Panel open onClose={onClose} size="sm" title="Scan ID Card">
      <CameraView
        viewId="reader"
        mode="single"
        showsName={false}
        codeLabel="Ketik NIS"
        onScan={text => {
          if (isRead.current) return undefined;
          isRead.current = true;
          onScanSuccess(text);
          return { tone: 'good' };
        }}
        refusal={{
          title: 'Kamera tidak tersedia atau akses ditolak.',
          action: <Button onClick={onClose}>Kembali</Button>,
        }}
      />
      <p className="mt-4 text-center text-muted text-sm">Arahkan Barcode / QR</p>
    </Panel>
  );
}
