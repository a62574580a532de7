/*
 * Draws values as coloured pieces of one bar, with a legend below unless `bare` is set. The bar
 * carries the whole message for screen readers, so the legend is hidden from them.
 */
import type { Tone } from './Badge';
import { cx } from './cx';
import { FILL_TONE } from './tones';

export interface Share {
  /**
   * Also the React key in bar and legend, so it has to be unique within `shares`.
   */
  label: string;
  value: number;
  tone: Tone;
}

interface SplitBarProps {
  /** What is divided; read aloud. */
  label: string;
  shares: readonly Share[];
  /** Only the bar. */
  bare?: boolean;
  className?: string;
}

/** The shares of a whole: how many came, how many were ill. */
export function SplitBar({ label, shares, bare, className }: SplitBarProps) {
  // Only tells whether there is anything to draw; the widths come from `flexGrow`. Values 18, 2
  // and 0 give two pieces at 9 to 1, and the zero leaves no stray gap.
  const total = shares.reduce((sum, { value }) => sum + value, 0);
  // Zeros are read out too, as the legend shows them.
  const told = shares.map(share => `${share.label} ${share.value}`).join(', ');
  return (
    <div className={className}>
      <div
        role="img"
        aria-label={`${label}: ${told}`}
        className="flex h-2.5 gap-px overflow-hidden rounded-full bg-ink/8"
      >
        {total > 0 &&
          shares
            .filter(({ value }) => value > 0)
            .map(share => (
              <span key={share.label} className={FILL_TONE[share.tone]} style={{ flexGrow: share.value }} />
            ))}
      </div>
      {!bare && (
        <ul aria-hidden="true" className="mt-2 flex flex-wrap gap-x-4 gap-y-1 text-sm">
          {shares.map(share => (
            <li key={share.label} className="flex items-center gap-1.5">
              <span className={cx('size-2.5 rounded-full', FILL_TONE[share.tone])} />
              <span className="text-muted">{share.label}</span>
              <span className="font-medium tabular-nums">{share.value}</span>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
