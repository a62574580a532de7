import { cx } from '@/ui/cx';

const digits = new Intl.NumberFormat('id-ID', { maximumFractionDigits: 0 });

interface MoneyProps {
  amount: number | null | undefined;
  /** Where money comes and goes side by side: its sign, and the digits in the direction's colour. */
  way?: 'in' | 'out';
  className?: string;
}

/** An amount in Rupiah, as all finance screens show it; nothing shows as "-". */
export function Money({ amount, way, className }: MoneyProps) {
  if (amount === null || amount === undefined) return <span className="text-faint">-</span>;
  const sign = way === 'in' ? '+ ' : way === 'out' || amount < 0 ? '- ' : '';
  return (
    <span
      className={cx(
        'whitespace-nowrap tabular-nums',
        way === 'in' && 'text-good',
        way === 'out' && 'text-trouble',
        className,
      )}
    >
      {sign}
      <span className={cx('font-normal', !way && 'text-muted')}>Rp</span> {digits.format(Math.abs(amount))}
    </span>
  );
}
