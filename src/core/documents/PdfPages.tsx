import { ZoomIn, ZoomOut } from 'lucide-react';
import {
  GlobalWorkerOptions,
  getDocument,
  type PDFDocumentProxy,
  type PDFPageProxy,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { IconButton } from '@/ui/IconButton';
import { Skeleton } from '@/ui/Skeleton';

interface PdfPagesProps {
  file: Blob | string;
  name: string;
  onFailure: () => void;
}

/** Draws a PDF itself. Heavy, so it is loaded only where the browser has no viewer. */
export default function PdfPages({ file, name, onFailure }: PdfPagesProps) {
  const [pages, setPages] = useState<PDFPageProxy[] | null>(null);
  const [isLarge, setLarge] = useState(false);
  const fail = useEffectEvent((error: unknown) => {
    console.error('A PDF could not be drawn', error);
    onFailure();
  });

  useEffect(() => {
    let isShown = true;
    const opened = open(file);
    opened
      .then(async document => {
        const all = Array.from({ length: document.numPages }, (_, index) => document.getPage(index + 1));
        const ready = await Promise.all(all);
        if (isShown) setPages(ready);
      })
      .catch(error => isShown && fail(error));
    return () => {
      isShown = false;
      setPages(null);
      opened.then(document => document.destroy()).catch(() => {});
    };
  }, [file]);

  if (!pages) return <Skeleton className="size-full rounded-none" />;
  return (
    <div className="relative size-full">
      <div role="document" aria-label={name} className="size-full overflow-auto overscroll-contain">
        <div className={isLarge ? 'w-[220%]' : 'w-full'}>
          {pages.map(page => (
            <Page key={page.pageNumber} page={page} isLarge={isLarge} />
          ))}
        </div>
      </div>
      <IconButton
        icon={isLarge ? ZoomOut : ZoomIn}
        label={isLarge ? 'Perkecil' : 'Perbesar'}
        variant="quiet"
        className="absolute right-3 bottom-3 shadow-float"
        onClick={() => setLarge(!isLarge)}
      />
    </div>
  );
}

let worker: Worker | null = null;

async function open(file: Blob | string): Promise<PDFDocumentProxy> {
  worker ??= new Worker(new URL('./pdf.worker.ts', import.meta.url), { type: 'module' });
  const current = worker;
  GlobalWorkerOptions.workerPort = current;
  // One that could not be loaded answers nothing at all; the next document tries a new one.
  const broken = new Promise<never>((_, reject) => {
    current.addEventListener('error', () => {
      worker = null;
      reject(new Error('The PDF worker could not be started'));
    });
  });
  // Documents come from outside: nothing in them may run.
  const options = { isEvalSupported: false, enableXfa: false };
  const opening = getDocument(
    typeof file === 'string' ? { ...options, url: file } : { ...options, data: await file.arrayBuffer() },
  );
  return Promise.race([opening.promise, broken]);
}

/** One page, drawn once it comes near: a year's cash book has a hundred. */
function Page({ page, isLarge }: { page: PDFPageProxy; isLarge: boolean }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [isNear, setNear] = useState(false);
  const size = page.getViewport({ scale: 1 });

  useEffect(() => {
    const watcher = new IntersectionObserver(([entry]) => setNear(entry!.isIntersecting), {
      rootMargin: '100%',
    });
    watcher.observe(canvas.current!);
    return () => watcher.disconnect();
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: an enlarged page is drawn anew, as sharp as before
  useEffect(() => {
    const surface = canvas.current!;
    if (!isNear) return;
    const viewport = page.getViewport({
      scale: (surface.clientWidth / size.width) * Math.min(devicePixelRatio, 2),
    });
    surface.width = viewport.width;
    surface.height = viewport.height;
    const task = page.render({ canvasContext: surface.getContext('2d')!, viewport });
    task.promise.catch(() => {});
    return () => {
      task.cancel();
      // Phones run out of memory long before the last page.
      surface.width = surface.height = 0;
    };
  }, [page, isNear, isLarge]);

  return (
    <canvas
      ref={canvas}
      className="mb-2 block w-full bg-white last:mb-0"
      style={{ aspectRatio: size.width / size.height }}
    />
  );
}
