import { cx } from './cx';

interface CountMarkProps {
  count: number;
  /** The largest number written out; beyond it stands "9+". */
  most?: number;
  /** Where it stands in its `relative` parent: "top-2 right-2". */
  className?: string;
}

/** A small red count on the corner of an icon or card; nothing at zero. */
export function CountMark({ count, most = 9, className }: CountMarkProps) {
  if (count <= 0) return null;
  return (
    <span
      className={cx(
        'absolute grid h-4.5 min-w-4.5 place-items-center rounded-full border-2 border-card bg-trouble px-1 font-semibold text-[10px] text-white leading-none tabular-nums',
        className,
      )}
    >
      {count > most ? `${most}+` : count}
    </span>
  );
}

/** A red dot on the corner of an icon: something is there, whatever its number. */
export const Dot = () => (
  <span className="absolute -top-0.5 -right-0.5 size-2.5 rounded-full border-2 border-card bg-trouble" />
);
