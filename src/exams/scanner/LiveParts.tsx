import { SmartphoneCharging, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { useMediaQuery } from '@/ui/useMediaQuery';
import type { SheetStudent } from '../engine/attribution';
import type { Scanner } from './useScanner';

interface CoverProps {
  label: string;
  onClose: () => void;
  /** Lets the upper half of the camera's picture be seen: what is changed here shows there. */
  isSeeThrough?: boolean;
  children: ReactNode;
}

/** Over the whole-screen camera. */
export function Cover({ label, onClose, isSeeThrough, children }: CoverProps) {
  return (
    <div className="fixed inset-0 z-bar flex flex-col justify-end">
      <button
        type="button"
        aria-label={`Tutup ${label}`}
        className={cx('flex-1', !isSeeThrough && 'bg-black/60')}
        onClick={onClose}
      />
      <section
        aria-label={label}
        className="max-h-[55%] overflow-y-auto rounded-t-panel bg-card p-4 pb-[calc(var(--safe-bottom)+1rem)] text-ink"
      >
        <header className="mb-3 flex items-center justify-between">
          <h2 className="text-base">{label}</h2>
          <IconButton icon={X} label="Tutup" onClick={onClose} />
        </header>
        {children}
      </section>
    </div>
  );
}

async function requestLandscape() {
  // Either step may be refused; the picture then stays as it is.
  if (!document.fullscreenElement)
    await document.documentElement.requestFullscreen?.().catch(() => undefined);
  // iPhones have had none for long.
  const orientation = screen.orientation as
    | (ScreenOrientation & { lock?: (to: string) => Promise<void> })
    | undefined;
  await orientation?.lock?.('landscape').catch(() => undefined);
}

export function LandscapeTipBanner() {
  const isUpright = useMediaQuery('(orientation: portrait) and (width < 64rem)');
  const [isDismissed, setDismissed] = useState(false);
  // Whoever turns the phone back may want to hear it again.
  if (!isUpright && isDismissed) setDismissed(false);
  if (!isUpright || isDismissed) return null;
  return (
    <Notice
      action={
        <span className="flex">
          <Button size="sm" icon={SmartphoneCharging} onClick={() => void requestLandscape()}>
            Putar
          </Button>
          <IconButton
            icon={X}
            size="sm"
            label="Sembunyikan saran orientasi"
            onClick={() => setDismissed(true)}
          />
        </span>
      }
    >
      Tips: Putar HP Landscape agar lebih tajam
    </Notice>
  );
}

interface WhoseSheetProps {
  scanner: Scanner;
  /** Whose sheet comes after the saved one; null where that isn't known before. */
  next: SheetStudent | null;
}

/** Two neighbours may have the same answers: then only a person sees whether the sheet was changed. */
export function WhoseSheet({ scanner: { savedStudent, settleDoubt }, next }: WhoseSheetProps) {
  const isOther = next && next.nis !== savedStudent?.nis;
  return (
    <Notice tone="attention" className="py-2! text-ink" title="Lembar siapa ini?">
      <span className="mt-1.5 flex flex-wrap gap-2">
        <Button size="sm" className="min-w-0 flex-1 basis-28" onClick={() => settleDoubt(true)}>
          Masih {savedStudent?.nama ?? 'yang tadi'}
        </Button>
        <Button size="sm" className="min-w-0 flex-1 basis-28" onClick={() => settleDoubt(false)}>
          {isOther ? next.nama : 'Lembar berikutnya'}
        </Button>
      </span>
    </Notice>
  );
}
