import { cx } from '@/ui/cx';

/** Marks and scores as tables compare them. */
export const showMark = (value: number | null): string => (value ? value.toFixed(2) : '-');

/** How far marks have come: "+1.25". */
export function showSlope(slope: number, decimals = 2): string {
  const shown = slope.toFixed(decimals);
  if (Number(shown) === 0) return shown.replace('-', '');
  return slope > 0 ? `+${shown}` : shown;
}

/** The same in the colour of its direction; a hyphen while there is only one semester. */
export function Slope({ value, decimals = 2 }: { value: number | null; decimals?: number }) {
  if (value === null) return '-';
  // As it is shown: a red "0.0" would puzzle everybody.
  const isFalling = Number(value.toFixed(decimals)) < 0;
  return (
    <span className={cx('tabular-nums', isFalling ? 'text-trouble' : 'text-good')}>
      {showSlope(value, decimals)}
    </span>
  );
}
