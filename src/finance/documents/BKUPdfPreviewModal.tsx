import { Download, ExternalLink } from 'lucide-react';
import { useState } from 'react';
import { isStillTrue } from '@/core/app/dialogService';
import { look, type RestsOn } from '@/core/backend/readAnew';
import { hybridDownloadPdf, OLD_FILE, openIfTrue } from '@/core/documents/hybridDownload';
import { PdfView } from '@/core/documents/PdfView';
import { isNative } from '@/core/shell/nativeShell';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';

/** A finished document and the name under which it is kept. */
export interface FinishedPdf {
  file: Blob;
  name: string;
  restsOn?: RestsOn;
}

interface BKUPdfPreviewModalProps extends FinishedPdf {
  title?: string;
  onClose: () => void;
}

/** Long enough for a slow computer to load the new tab. */
const TAB_LOADED_MS = 60_000;

/** A document before it is printed or kept. */
export function BKUPdfPreviewModal({
  file,
  name,
  restsOn: madeOf,
  title = 'Preview Laporan BKU',
  onClose,
}: BKUPdfPreviewModalProps) {
  const [restsOn] = useState(() => look(madeOf));
  // A document that others have overtaken is closed: the screen behind it makes the next one.
  async function download() {
    if (!(await isStillTrue(OLD_FILE, restsOn))) return onClose();
    await hybridDownloadPdf(file, name, []);
  }

  async function openTab() {
    // The browser inside the phone's shell can't reach what only lies in memory; the share sheet offers to open it.
    if (isNative()) return download();
    const address = URL.createObjectURL(file);
    if (!(await openIfTrue(address, OLD_FILE, restsOn))) onClose();
    setTimeout(() => URL.revokeObjectURL(address), TAB_LOADED_MS);
  }

  return (
    <Panel
      open
      size="xl"
      onClose={onClose}
      title={title}
      note="Pratinjau dokumen PDF sebelum diunduh atau dicetak."
      footer={
        <>
          <Button onClick={onClose} className="max-sm:hidden">
            Tutup Preview
          </Button>
          <Button icon={ExternalLink} onClick={openTab}>
            Cetak / Buka Tab Baru
          </Button>
          <Button variant="primary" icon={Download} onClick={download}>
            Unduh PDF
          </Button>
        </>
      }
    >
      <PdfView file={file} name={name} />
    </Panel>
  );
}
