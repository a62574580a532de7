import type { Key } from 'react';
import { Checkbox } from './Checkbox';
import { cx } from './cx';

/** Rows that can be ticked. Ticks of rows that a filter or another page hides stay. */
export interface Ticks<Row> {
  ticked: ReadonlySet<Key>;
  onChange: (ticked: ReadonlySet<Key>) => void;
  canTick?: (row: Row) => boolean;
}

interface TickAllProps<Row> {
  ticks: Ticks<Row>;
  rows: readonly Row[];
  rowKey: (row: Row) => Key;
  className?: string;
}

/** The box in the head: ticks every row in the list, or none once all are ticked. */
export function TickAll<Row>({
  ticks: { ticked, onChange, canTick },
  rows,
  rowKey,
  className,
}: TickAllProps<Row>) {
  const keys = (canTick ? rows.filter(canTick) : rows).map(rowKey);
  const count = keys.filter(key => ticked.has(key)).length;
  const all = count > 0 && count === keys.length;
  return (
    <Checkbox
      aria-label="Pilih semua"
      checked={all}
      mixed={count > 0 && !all}
      disabled={keys.length === 0}
      onChange={() => {
        const next = new Set(ticked);
        for (const key of keys) {
          if (all) next.delete(key);
          else next.add(key);
        }
        onChange(next);
      }}
      className={cx('items-center! py-0!', className)}
    />
  );
}

export function toggled(ticked: ReadonlySet<Key>, key: Key): ReadonlySet<Key> {
  const next = new Set(ticked);
  if (!next.delete(key)) next.add(key);
  return next;
}
