import { Printer, SlidersHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { ActionBar } from '@/ui/ActionBar';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';

interface PrintDeskProps {
  /** The choice that is made first and stays in sight on phones, such as which report. */
  first?: ReactNode;
  /** All others. On phones they unfold on demand. */
  choices?: ReactNode;
  /** The words on the button that prints. */
  action: string;
  icon?: Icon;
  onPrint: () => void;
  disabled?: boolean;
  busy?: boolean;
  /** Further ways to take the document along, quieter than printing. */
  extras?: ReactNode;
  /** A `PaperView`, or what stands in its place while there is nothing to print. */
  children: ReactNode;
}

/** A document beside the choices that shape it; on phones the choices stand above and the button at the thumb. */
export function PrintDesk({
  first,
  choices,
  action,
  icon = Printer,
  onPrint,
  disabled,
  busy,
  extras,
  children,
}: PrintDeskProps) {
  const [isOpen, setOpen] = useState(false);
  const print = (
    <Button variant="primary" size="lg" icon={icon} wide disabled={disabled} busy={busy} onClick={onPrint}>
      {action}
    </Button>
  );
  return (
    <div className="grid gap-4 lg:grid-cols-[20rem_minmax(0,1fr)] lg:items-start lg:gap-6">
      <div className="space-y-4 rounded-card lg:sticky lg:top-4 lg:border lg:border-line lg:bg-card lg:p-5">
        {first}
        {choices && (
          <>
            <Button
              icon={SlidersHorizontal}
              wide
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
              className="lg:hidden"
            >
              Pengaturan Cetak
            </Button>
            <div className={cx('space-y-4', !isOpen && 'max-lg:hidden')}>{choices}</div>
          </>
        )}
        {extras && <div className={cx('space-y-2', !isOpen && !!choices && 'max-lg:hidden')}>{extras}</div>}
        <div className="max-lg:hidden">{print}</div>
      </div>
      <div className="min-w-0">{children}</div>
      <div className="contents lg:hidden">
        <ActionBar>{print}</ActionBar>
      </div>
    </div>
  );
}
