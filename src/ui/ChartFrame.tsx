import type { ReactNode } from 'react';
import { Suspense } from 'react';
import { cx } from './cx';
import { Skeleton } from './Skeleton';

/** Colours for series, told apart also by people who see fewer colours; the first follows the look of all modules. */
export const chartColors = [1, 2, 3, 4, 5, 6].map(series => `var(--color-chart-${series})`);

interface ChartFrameProps {
  title: ReactNode;
  note?: ReactNode;
  /** What the chart says, in one sentence, for those who can't see it. */
  summary: string;
  legend?: readonly { label: string; color: string; value?: ReactNode }[];
  /** Height of the drawing in pixels, kept from the start. */
  height?: number;
  loading?: boolean;
  /** Segments or a menu beside the title. */
  actions?: ReactNode;
  className?: string;
  /** The chart, loaded lazily. */
  children: ReactNode;
}

/** Title, legend and reserved room around a chart. */
export function ChartFrame({
  title,
  note,
  summary,
  legend,
  height = 240,
  loading,
  actions,
  className,
  children,
}: ChartFrameProps) {
  const waiting = <Skeleton className="size-full" />;
  return (
    <figure className={cx('min-w-0 rounded-card border border-line bg-card p-4 lg:p-5', className)}>
      <figcaption className="mb-4 flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-0">
          <h2 className="text-base">{title}</h2>
          {note && <p className="text-muted text-sm">{note}</p>}
        </div>
        {actions}
      </figcaption>
      <div role="img" aria-label={summary} style={{ height }} className="text-xs">
        {loading ? waiting : <Suspense fallback={waiting}>{children}</Suspense>}
      </div>
      {legend && (
        <ul className="mt-3 flex flex-wrap gap-x-4 gap-y-1 text-sm">
          {legend.map(series => (
            <li key={series.label} className="flex items-center gap-2">
              <span className="size-2.5 rounded-[3px]" style={{ background: series.color }} />
              <span className="text-muted">{series.label}</span>
              {series.value !== undefined && <span className="font-medium tabular-nums">{series.value}</span>}
            </li>
          ))}
        </ul>
      )}
    </figure>
  );
}
