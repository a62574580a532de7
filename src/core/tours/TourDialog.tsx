import { Dialog } from '@base-ui/react/dialog';
import type { CSSProperties, ReactNode } from 'react';
import { cx } from '@/ui/cx';

interface TourDialogProps {
  /** Read aloud as the card's name. */
  label?: string;
  /** What lies between the page and the card. */
  backdrop?: ReactNode;
  layerClass?: string;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** A card above everything else. It keeps the focus, but the page below may scroll and switch tabs for the tour. */
export function TourDialog({ label, backdrop, layerClass, className, style, children }: TourDialogProps) {
  return (
    <Dialog.Root
      open
      modal="trap-focus"
      disablePointerDismissal
      onOpenChange={(_, details) => {
        details.cancel();
        details.allowPropagation();
      }}
    >
      <Dialog.Portal>
        <div className={cx('fixed inset-0 z-tour', layerClass)}>
          {backdrop}
          <Dialog.Popup aria-label={label} style={style} className={cx('outline-none', className)}>
            {children}
          </Dialog.Popup>
        </div>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
