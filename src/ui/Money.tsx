import type { Tone } from './Badge';
import { cx } from './cx';
import { showAmount, showShortAmount } from './numbers';
import { TEXT_TONE } from './tones';

interface MoneyProps {
  /** Whole Rupiah. Null, and 0 where a direction is given, stand as a faint dash. */
  value: number | null | undefined;
  /** Where income and expenses meet: a sign before the amount, and its colour. */
  way?: 'in' | 'out';
  /** For balances and totals that say something by themselves, such as a shortfall. */
  tone?: Tone;
  /** A balance or a total. */
  strong?: boolean;
  /** "Rp 12.35 Jt", for tiles and charts; never where somebody decides. */
  short?: boolean;
  className?: string;
}

/** An amount in Rupiah, never broken over two lines. In a column, right-aligned, the last digits stand under each other. */
export function Money({ value, way, tone, strong, short, className }: MoneyProps) {
  const isEmpty = value === null || value === undefined || (value === 0 && way !== undefined);
  const look = cx('whitespace-nowrap tabular-nums', strong && 'font-semibold', className);
  if (isEmpty) return <span className={cx(look, 'text-faint')}>-</span>;
  const text = short ? showShortAmount(value) : showAmount(value);
  const color = way ? TEXT_TONE[way === 'in' ? 'good' : 'trouble'] : tone && TEXT_TONE[tone];
  return (
    <span className={cx(look, color)}>
      {way && (way === 'in' ? '+ ' : '- ')}
      {text.startsWith('-') && '-'}
      <span className={cx('font-normal', !color && 'text-muted')}>Rp </span>
      {text.replace('-', '')}
    </span>
  );
}
