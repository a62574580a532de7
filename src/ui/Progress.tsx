import type { ReactNode } from 'react';
import type { Tone } from './Badge';
import { cx } from './cx';
import { FILL_TONE } from './tones';

interface ProgressProps {
  label: string;
  value: number;
  max?: number;
  /** At the right of the label; the percentage by default. */
  figure?: ReactNode;
  tone?: Tone;
  /** Only the bar; the label is still read aloud. */
  bare?: boolean;
  className?: string;
}

/** How far something has come, or a share of a whole. */
export function Progress({
  label,
  value,
  max = 100,
  figure,
  tone = 'accent',
  bare,
  className,
}: ProgressProps) {
  const share = max > 0 ? Math.min(1, Math.max(0, value / max)) : 0;
  return (
    <div className={className}>
      {!bare && (
        <div className="mb-1.5 flex justify-between gap-3 text-sm">
          <span className="min-w-0 truncate">{label}</span>
          <span className="shrink-0 text-muted tabular-nums">{figure ?? `${Math.round(share * 100)}%`}</span>
        </div>
      )}
      <div
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={max}
        aria-valuenow={value}
        className="h-2 overflow-hidden rounded-full bg-ink/8"
      >
        <div
          className={cx('h-full origin-left rounded-full transition-transform duration-200', FILL_TONE[tone])}
          style={{ transform: `translateX(${(share - 1) * 100}%)` }}
        />
      </div>
    </div>
  );
}
