import { cx } from './cx';

/** A grey shape that keeps the room of what is loading; its size comes from `className`. */
export function Skeleton({ className }: { className?: string }) {
  return (
    <span aria-hidden="true" className={cx('block animate-pulse rounded-control bg-ink/8', className)} />
  );
}

/** Rows of a list that is loading: a round picture, a name, a line below. */
export function SkeletonRows({ rows = 6, picture = true }: { rows?: number; picture?: boolean }) {
  return (
    <div role="status" aria-label="Memuat…" className="divide-y divide-line">
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are all alike
        <div key={row} className="flex items-center gap-3 px-4 py-3">
          {picture && <Skeleton className="size-9 shrink-0 rounded-full" />}
          <div className="flex-1 space-y-2">
            <Skeleton className={cx('h-3.5', ['w-2/5', 'w-1/2', 'w-1/3'][row % 3])} />
            <Skeleton className={cx('h-3', ['w-3/5', 'w-2/5', 'w-1/2'][row % 3])} />
          </div>
        </div>
      ))}
    </div>
  );
}

/** Bars as high as a control, for a short list of plain lines. */
export function SkeletonList({ rows = 3, className }: { rows?: number; className?: string }) {
  return (
    <div className="space-y-3">
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars are all alike
        <Skeleton key={row} className={cx('h-12', className)} />
      ))}
    </div>
  );
}

/** A card with a picture, a name and a few lines of text. */
export function SkeletonCard({ className }: { className?: string }) {
  return (
    <div className={cx('rounded-card border border-line bg-card p-4', className)}>
      <div className="flex items-center gap-3">
        <Skeleton className="size-12 rounded-full" />
        <div className="flex-1 space-y-2">
          <Skeleton className="h-4 w-1/3" />
          <Skeleton className="h-3 w-1/4" />
        </div>
      </div>
      <div className="mt-4 space-y-2">
        <Skeleton className="h-3" />
        <Skeleton className="h-3 w-5/6" />
        <Skeleton className="h-3 w-4/6" />
      </div>
    </div>
  );
}
