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
  /** What is counted, such as "siswa". Then the line also stands under a list that fits one page. */
  unit?: string;
  className?: string;
}

const count = new Intl.NumberFormat('id-ID');

/** "21–40 dari 412" with a step back and forth; nothing when one page holds all. */
export function Pager({ page, pageSize, total, onChange, unit, className }: PagerProps) {
  const pages = Math.max(1, Math.ceil(total / pageSize));
  if (pages === 1 && !unit) return null;
  const first = count.format((page - 1) * pageSize + 1);
  const last = count.format(Math.min(total, page * pageSize));
  const all = count.format(total);
  return (
    <nav
      aria-label="Halaman"
      className={cx('flex items-center justify-between gap-3 text-muted text-sm tabular-nums', className)}
    >
      <span>
        {unit ? `Menampilkan ${first} - ${last} dari ${all} ${unit}` : `${first}–${last} dari ${all}`}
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
