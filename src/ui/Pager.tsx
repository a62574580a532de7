import { ChevronLeft, ChevronRight } from 'lucide-react';
import { cx } from './cx';
import { IconButton } from './IconButton';

interface PagerProps {
  /** From 1. */
  page: number;
  pageSize: number;
  /** Number of all rows. */
  total: number;
  onChange: (page: number) => void;
  className?: string;
}

const count = new Intl.NumberFormat('id-ID');

/** "21–40 dari 412" with a step back and forth; nothing when one page holds all. */
export function Pager({ page, pageSize, total, onChange, className }: PagerProps) {
  const pages = Math.max(1, Math.ceil(total / pageSize));
  if (pages === 1) return null;
  const first = (page - 1) * pageSize + 1;
  return (
    <nav
      aria-label="Halaman"
      className={cx('flex items-center justify-between gap-3 text-muted text-sm tabular-nums', className)}
    >
      <span>
        {count.format(first)}–{count.format(Math.min(total, first + pageSize - 1))} dari {count.format(total)}
      </span>
      <span className="flex items-center gap-1">
        <IconButton
          icon={ChevronLeft}
          label="Halaman sebelumnya"
          variant="quiet"
          disabled={page <= 1}
          onClick={() => onChange(page - 1)}
        />
        <span className="min-w-16 text-center" aria-live="polite">
          {count.format(page)} / {count.format(pages)}
        </span>
        <IconButton
          icon={ChevronRight}
          label="Halaman berikutnya"
          variant="quiet"
          disabled={page >= pages}
          onClick={() => onChange(page + 1)}
        />
      </span>
    </nav>
  );
}
