import { Download, ExternalLink, FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { Skeleton } from '@/ui/Skeleton';
import { isSafeUrl } from '../lib/html';
import { hybridDownloadBlob, hybridOpenUrl } from './hybridDownload';

type Pages = typeof import('./PdfPages').default;

interface PdfViewProps {
  /** The document itself, or its address. */
  file: Blob | string;
  /** Its name, also for the device. */
  name: string;
  /** Height of the view; the whole of a dialog, for example. */
  className?: string;
}

/**
 * A PDF in the page: in the browser's own viewer, else drawn page by page, since most phones leave an embedded PDF
 * blank. What can't be drawn is named, with the buttons that open it elsewhere.
 */
export function PdfView({ file, name, className = 'h-[70dvh]' }: PdfViewProps) {
  const address = useAddress(file);
  const [failed, setFailed] = useState<Blob | string | null>(null);
  const [Pages, setPages] = useState<Pages | null>(null);

  useEffect(() => {
    if (navigator.pdfViewerEnabled) return;
    // Too large to lie on every device: without a connection there may be nothing to draw with.
    import('./PdfPages').then(
      ({ default: loaded }) => setPages(() => loaded),
      () => setFailed(file),
    );
  }, [file]);

  const loading = <Skeleton className="size-full rounded-none" />;

  let view = loading;
  // Addresses come from stored records.
  if (failed === file || (typeof file === 'string' && !file.startsWith('blob:') && !isSafeUrl(file)))
    view = <Unshown file={file} name={name} />;
  else if (navigator.pdfViewerEnabled)
    view = address ? <iframe title={name} src={address} className="size-full border-0" /> : loading;
  else if (Pages) view = <Pages file={file} name={name} onFailure={() => setFailed(file)} />;
  return (
    <div className={cx('overflow-hidden rounded-control border border-line bg-sunken', className)}>
      {view}
    </div>
  );
}

/** An address for the browser's viewer, which takes nothing else. */
function useAddress(file: Blob | string): string | null {
  const [made, setMade] = useState<{ file: Blob; address: string } | null>(null);
  useEffect(() => {
    if (typeof file === 'string') return;
    const address = URL.createObjectURL(file);
    setMade({ file, address });
    return () => URL.revokeObjectURL(address);
  }, [file]);
  if (typeof file === 'string') return file;
  return made?.file === file ? made.address : null;
}

function Unshown({ file, name }: Pick<PdfViewProps, 'file' | 'name'>) {
  return (
    <div className="flex size-full flex-col items-center justify-center gap-3 p-6 text-center">
      <FileText className="size-10 text-muted" strokeWidth={1.5} aria-hidden />
      <p className="max-w-full break-words font-semibold">{name}</p>
      <p className="max-w-sm text-balance text-muted text-sm">Dokumen ini tidak dapat ditampilkan di sini.</p>
      {typeof file === 'string' ? (
        <Button icon={ExternalLink} onClick={() => hybridOpenUrl(file)}>
          Buka
        </Button>
      ) : (
        <Button icon={Download} onClick={() => hybridDownloadBlob(file, name)}>
          Unduh
        </Button>
      )}
    </div>
  );
}
