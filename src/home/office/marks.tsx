import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';

/** A small count on the corner of an icon; nothing at zero. */
export function CountMark({
  count,
  title,
  className,
}: {
  count: number;
  title?: string;
  className?: string;
}) {
  if (count <= 0) return null;
  return (
    <span
      title={title}
      className={cx(
        'absolute -top-2 -right-2.5 grid h-4.5 min-w-4.5 place-items-center rounded-full border-2 border-card bg-trouble px-1 font-semibold text-[10px] text-white leading-none tabular-nums',
        className,
      )}
    >
      {count > 9 ? '9+' : count}
    </span>
  );
}

/** Parents' leave requests beside the homeroom room's name in a menu. */
export function LeavePill({ count }: { count: number }) {
  return count > 0 ? <Badge tone="trouble">{count} Izin</Badge> : null;
}
