/*
 * Shows a label, a figure and an optional line about it, as a button when `onClick` is given and
 * as a plain box otherwise. Both forms share the same frame and content, so they can't drift apart
 * in looks.
 */
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Tone } from './Badge';
import { cx } from './cx';
import type { Icon } from './icon';
import { Skeleton } from './Skeleton';
import { TEXT_TONE } from './tones';

interface StatTileProps {
  label: string;
  /**
   * Not drawn while `loading` is set; a placeholder stands in its row, whose minimum height keeps
   * the tile from jumping.
   */
  value: ReactNode;
  /** What the figure means or how it moved: "12 lebih banyak dari kemarin". */
  change?: ReactNode;
  /**
   * Colours the `change` line only, not the figure.
   */
  tone?: Tone;
  icon?: Icon;
  /** Opens the detail behind the figure. */
  onClick?: () => void;
  /** The figure is on its way; its room is kept. */
  loading?: boolean;
  className?: string;
}

/** One figure that matters. */
export function StatTile({
  label,
  value,
  change,
  tone = 'neutral',
  icon: IconPart,
  onClick,
  loading,
  className,
}: StatTileProps) {
  const frame = cx('flex min-w-0 flex-col rounded-card border border-line bg-card p-4 text-left', className);
  // Built from spans because it may end up inside a button, where block elements such as `div`
  // aren't valid. A `change` passed during loading is invisible but still takes its line; left
  // undefined, it reserves none.
  const content = (
    <>
      <span className="flex items-center gap-2 text-muted text-sm leading-snug">
        {IconPart && <IconPart className="size-4.5 shrink-0 text-accent max-sm:hidden" />}
        {label}
      </span>
      <span className="mt-1 flex min-h-9 w-full items-center justify-between gap-2">
        <span className="min-w-0 font-semibold text-2xl tabular-nums leading-tight tracking-tight">
          {loading ? <Skeleton className="h-6 w-20" /> : value}
        </span>
        {onClick && (
          <ChevronRight className="-mr-1 size-4.5 shrink-0 text-faint transition-transform group-hover:translate-x-0.5" />
        )}
      </span>
      {change !== undefined && (
        <span className={cx('mt-0.5 min-h-[1.4em] text-xs', TEXT_TONE[tone], loading && 'invisible')}>
          {change}
        </span>
      )}
    </>
  );
  // The `group` class on the button is what lets the arrow in `content` move on hover.
  return onClick ? (
    <button
      type="button"
      onClick={onClick}
      className={cx(frame, 'group transition-colors hover:border-edge')}
    >
      {content}
    </button>
  ) : (
    <div className={frame}>{content}</div>
  );
}
