import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from './cx';

interface RowOpenerProps {
  onClick?: () => void;
  /** Given when the row opens in place. */
  isOpen?: boolean;
  className?: string;
  children: ReactNode;
}

/** The row's name; when the row can be opened, a button. */
export function RowOpener({ onClick, isOpen, className, children }: RowOpenerProps) {
  if (!onClick) return children;
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      onClick={onClick}
      className={cx('max-w-full text-left', isOpen !== undefined && 'flex items-start gap-1.5', className)}
    >
      {isOpen !== undefined && (
        <ChevronRight
          aria-hidden="true"
          className={cx(
            'mt-[0.2em] -ml-1 size-4 shrink-0 text-muted transition-transform',
            isOpen && 'rotate-90',
          )}
        />
      )}
      {children}
    </button>
  );
}
