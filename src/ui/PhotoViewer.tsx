import { Dialog } from '@base-ui/react/dialog';
import { X } from 'lucide-react';
import { lazy, type ReactNode, Suspense } from 'react';
import { IconButton } from './IconButton';
import { useClosableLayer } from './layers';
import { Spinner } from './Spinner';

const PhotoSlides = lazy(() => import('./PhotoSlides'));

export interface Photo {
  src: string;
  /** What is on it; stands above the photo. */
  title: string;
}

interface PhotoViewerProps {
  photos: Photo[];
  /** The photo that is open, counted from 0; null closes the viewer. */
  at: number | null;
  onMove: (at: number | null) => void;
  /** In the head, beside the closing button. */
  tools?: ReactNode;
}

/** Photos as large as the screen, to zoom and to leaf through: a letter photographed at the kitchen table. */
export function PhotoViewer({ photos, at, onMove, tools }: PhotoViewerProps) {
  const isOpen = at !== null && at < photos.length;
  const close = () => onMove(null);
  useClosableLayer(isOpen, close);
  return (
    <Dialog.Root
      open={isOpen}
      onOpenChange={(next, details) => {
        if (details.reason === 'escape-key') {
          // The registry of layers closes the topmost.
          details.cancel();
          details.allowPropagation();
        } else if (!next) close();
      }}
    >
      <Dialog.Portal>
        <Dialog.Popup className="fixed inset-0 z-dialog flex flex-col bg-ink pt-safe-top pb-safe-bottom text-white outline-none transition-opacity data-ending-style:opacity-0 data-starting-style:opacity-0">
          <header className="flex min-h-14 shrink-0 items-center gap-3 pr-2 pl-4">
            <Dialog.Title className="line-clamp-2 min-w-0 flex-1 text-base">
              {photos[at ?? 0]?.title}
            </Dialog.Title>
            {photos.length > 1 && (
              <span className="text-sm text-white/80 tabular-nums">
                {(at ?? 0) + 1} / {photos.length}
              </span>
            )}
            {tools}
            <Dialog.Close render={<IconButton icon={X} label="Tutup" variant="light" />} />
          </header>
          <div className="min-h-0 flex-1">
            <Suspense
              fallback={
                <output aria-label="Memuat…" className="grid size-full place-items-center">
                  <Spinner className="size-7" />
                </output>
              }
            >
              <PhotoSlides photos={photos} at={at ?? 0} onMove={onMove} />
            </Suspense>
          </div>
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
