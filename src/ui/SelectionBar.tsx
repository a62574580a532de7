import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';

interface SelectionBarProps {
  /** How many are ticked, also of those that a filter hides. */
  count: number;
  /** What is counted, such as "aset". */
  unit?: string;
  /** How many of them the list doesn't show at the moment. */
  hidden?: number;
  onClear: () => void;
  /** What can be done with them. */
  actions: ReactNode;
  /** Stands in the bar's room on desktops while nothing is ticked, such as the list's count. */
  idle?: ReactNode;
  className?: string;
  /** The list. */
  children: ReactNode;
}

/** What is ticked, and what to do with it: above the list on desktops, at the lower edge on phones. Its room is kept, so that no row moves. */
export function SelectionBar({
  count,
  unit,
  hidden = 0,
  onClear,
  actions,
  idle,
  className,
  children,
}: SelectionBarProps) {
  return (
    <div className={cx('flex flex-col', className)}>
      <div className="pointer-events-none flex min-h-13 shrink-0 items-center *:pointer-events-auto max-sm:sticky max-sm:bottom-2 max-sm:z-sticky max-sm:order-last max-sm:mt-2">
        {count > 0 ? (
          <section
            aria-label="Yang dipilih"
            className="flex w-full animate-fade items-center gap-x-3 gap-y-1 rounded-card border border-accent-line bg-accent-soft py-1 pr-2 pl-1 max-sm:flex-wrap max-sm:shadow-float"
          >
            <IconButton icon={X} label="Lepas semua pilihan" onClick={onClear} />
            <p role="status" className="min-w-0 flex-1 text-sm">
              <b className="font-semibold tabular-nums">{count}</b> {unit} dipilih
              {hidden > 0 && <span className="text-muted">, {hidden} di antaranya tidak tampil</span>}
            </p>
            <div className="flex flex-wrap gap-2 max-sm:w-full max-sm:*:flex-1">{actions}</div>
          </section>
        ) : (
          <div className="w-full max-sm:hidden">{idle}</div>
        )}
      </div>
      {children}
    </div>
  );
}
