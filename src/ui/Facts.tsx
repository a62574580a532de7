import type { ReactNode } from 'react';
import { cx } from './cx';

export type Fact = readonly [label: ReactNode, value: ReactNode];

interface FactsProps {
  /** Falsy entries are left out; an empty value shows as "-". */
  facts: readonly (Fact | false | null | undefined)[];
  /** `rows` (default) sets label and value side by side, `grid` the label above its value, two or three a line. */
  layout?: 'rows' | 'grid';
  className?: string;
}

/** What is known of one thing: labels and their values. */
export function Facts({ facts, layout = 'rows', className }: FactsProps) {
  const shown = facts.filter(fact => !!fact);
  return (
    <dl
      className={cx(
        'text-sm',
        layout === 'grid' ? 'grid grid-cols-2 gap-x-4 gap-y-3 lg:grid-cols-3' : 'divide-y divide-line',
        className,
      )}
    >
      {shown.map(([label, value], index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: the facts of one thing keep their order
          key={index}
          className={cx('min-w-0', layout === 'rows' && 'flex flex-wrap items-baseline gap-x-4 py-2')}
        >
          <dt className={cx('text-muted', layout === 'rows' ? 'shrink-0' : 'text-xs')}>{label}</dt>
          {/* Beside its label as long as its longest word fits there. */}
          <dd
            className={cx(
              'min-w-0 break-words tabular-nums',
              layout === 'rows' && 'w-min flex-auto text-right font-medium',
            )}
          >
            {value === null || value === undefined || value === '' ? '-' : value}
          </dd>
        </div>
      ))}
    </dl>
  );
}
