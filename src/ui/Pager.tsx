import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight } from 'lucide-react';
import type { ReactNode, RefObject } from 'react';
import { cx } from './cx';
import { IconButton } from './IconButton';
import type { Icon } from './icon';
import { lazily } from './lazily';

interface PagerProps {
  /** From 1. */
  page: number;
  pageSize: number;
  /** Number of all rows. */
  total: number;
  onChange: (page: number) => void;
  /** What is counted, such as "siswa". Then the line also stands under a list that fits one page. */
  unit?: string;
  /** The line in other words. */
  range?: (first: string, last: string, total: string) => ReactNode;
  /** Buttons for the first, the last and the neighbouring pages, where people jump rather than leaf; phones only step. */
  numbered?: boolean;
  /** How many rows a page may hold, for `onPageSize`. */
  sizes?: readonly number[];
  /** The first page follows by itself. */
  onPageSize?: (size: number) => void;
  /** The list, where a page is longer than the screen: the next one is read from its top. */
  list?: RefObject<HTMLElement | null>;
  className?: string;
}

const count = lazily(() => new Intl.NumberFormat('id-ID'));

const TOGGLE = 'h-8 min-w-8 rounded-control px-2 font-medium pointer-coarse:h-11 pointer-coarse:min-w-11';
const toggle = (on: boolean) => cx(TOGGLE, on ? 'bg-accent-soft text-accent-strong' : 'hover:bg-ink/6');

/** "21–40 dari 412" with a step back and forth; nothing when one page holds all. */
export function Pager({
  page: wanted,
  pageSize,
  total,
  onChange,
  unit,
  range,
  numbered,
  sizes,
  onPageSize,
  list,
  className,
}: PagerProps) {
  const pages = Math.max(1, Math.ceil(total / pageSize));
  // The page that was open goes with its only row.
  const page = Math.min(wanted, pages);
  if (pages === 1 && !unit && !range && !sizes) return null;
  const first = count().format(Math.min(total, (page - 1) * pageSize + 1));
  const last = count().format(Math.min(total, page * pageSize));
  const all = count().format(total);
  const open = (to: number) => {
    onChange(to);
    list?.current?.scrollIntoView({ block: 'start' });
  };
  const step = (icon: Icon, label: string, to: number, className?: string) => (
    <IconButton
      icon={icon}
      label={label}
      variant="quiet"
      disabled={to < 1 || to > pages || to === page}
      onClick={() => open(to)}
      className={className}
    />
  );
  return (
    <nav
      aria-label="Halaman"
      className={cx(
        'flex flex-wrap items-center justify-between gap-x-3 gap-y-2 text-muted text-sm tabular-nums',
        className,
      )}
    >
      <span>
        {range?.(first, last, all) ??
          (unit ? `Menampilkan ${first} - ${last} dari ${all} ${unit}` : `${first}–${last} dari ${all}`)}
      </span>
      {sizes && (
        <fieldset className="relative flex items-center gap-1 sm:mr-auto">
          <legend className="sr-only">Baris per halaman</legend>
          {sizes.map(size => (
            <button
              key={size}
              type="button"
              aria-pressed={size === pageSize}
              onClick={() => {
                onPageSize?.(size);
                onChange(1);
              }}
              className={toggle(size === pageSize)}
            >
              {size}
            </button>
          ))}
        </fieldset>
      )}
      {(pages > 1 || !sizes) && (
        <span className="ml-auto flex items-center gap-1">
          {numbered && step(ChevronsLeft, 'Halaman pertama', 1, 'max-sm:hidden')}
          {step(ChevronLeft, 'Halaman sebelumnya', page - 1)}
          <span className={cx('min-w-16 text-center', numbered && 'sm:sr-only')} aria-live="polite">
            {count().format(page)} / {count().format(pages)}
          </span>
          {numbered &&
            pagesNear(page, pages).map((to, at, near) => (
              <span key={to} className="flex items-center max-sm:hidden">
                {at > 0 && to > near[at - 1]! + 1 && <span className="px-1">…</span>}
                <button
                  type="button"
                  aria-label={`Halaman ${to}`}
                  aria-current={to === page ? 'page' : undefined}
                  onClick={() => open(to)}
                  className={toggle(to === page)}
                >
                  {count().format(to)}
                </button>
              </span>
            ))}
          {step(ChevronRight, 'Halaman berikutnya', page + 1)}
          {numbered && step(ChevronsRight, 'Halaman terakhir', pages, 'max-sm:hidden')}
        </span>
      )}
    </nav>
  );
}

const pagesNear = (page: number, pages: number) =>
  [...new Set([1, page - 1, page, page + 1, pages])]
    .filter(at => at >= 1 && at <= pages)
    .sort((a, b) => a - b);
