import { SlidersHorizontal } from 'lucide-react';
import type { ReactNode } from 'react';
import { useId, useState } from 'react';
import { Button } from './Button';
import { cx } from './cx';

interface FilterBarProps {
  /** The SearchField, if the list has one; always in sight. */
  search?: ReactNode;
  /** How many filters differ from their usual value. */
  active?: number;
  onReset?: () => void;
  /** What the list holds, at the bar's right end: "412 siswa". */
  count?: ReactNode;
  className?: string;
  /** Selects and date fields, with `aria-label` in place of labels. */
  children?: ReactNode;
}

/** Search and filters above a list. On phones the filters wait behind one button. */
export function FilterBar({ search, active = 0, onReset, count, className, children }: FilterBarProps) {
  const [open, setOpen] = useState(false);
  const id = useId();
  return (
    <div className={cx('flex flex-wrap items-center gap-2', open && 'max-sm:basis-full', className)}>
      {search && <div className="min-w-0 flex-1 basis-44 sm:max-w-80 sm:flex-auto">{search}</div>}
      {children && (
        <>
          <Button
            icon={SlidersHorizontal}
            aria-expanded={open}
            aria-controls={id}
            onClick={() => setOpen(!open)}
            className={cx('sm:hidden', active > 0 && 'border-accent text-accent-strong')}
          >
            Filter{active > 0 && ` (${active})`}
          </Button>
          <div
            id={id}
            className={cx(
              'grid w-full grid-cols-2 gap-2 *:only:col-span-2 sm:flex sm:w-auto sm:flex-wrap sm:*:w-44',
              !open && 'max-sm:hidden',
            )}
          >
            {children}
          </div>
        </>
      )}
      {onReset && active > 0 && (
        <Button variant="ghost" onClick={onReset} className={open ? undefined : 'max-sm:hidden'}>
          Atur ulang
        </Button>
      )}
      {count !== undefined && (
        <span role="status" className="ml-auto text-muted text-sm tabular-nums">
          {count}
        </span>
      )}
    </div>
  );
}
