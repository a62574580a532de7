/*
 * Draws rows as a stack of cards, followed by a list of the columns that carry a foot. The row
 * count decides between a plain list and VirtualList; both hand the whole set of table props on to
 * RowCard, adding the row and its place. RowCard then sorts the columns into a title, a side part
 * and the rest by their phone mark. Nothing is kept here: ticks, open rows and clicks are read
 * from the props and reported back through them.
 */
import { Checkbox } from './Checkbox';
import { cx } from './cx';
import { RowOpener } from './RowOpener';
import type { TableForm } from './Table';
import { toggled } from './ticks';
import { VirtualList } from './VirtualList';

/**
 * Exactly 100 rows still make a plain list; the 101st moves them all into VirtualList.
 */
const MANY = 100;

/** A table on a phone: a card for each row. */
export function TableCards<Row>(props: TableForm<Row>) {
  const { label, columns, rows, rowKey, className } = props;
  // Compared with undefined, so that a foot of 0 or an empty text still gets its line.
  const sums = columns.filter(column => column.foot !== undefined);
  return (
    // Cards scroll with the page: a frame that scrolls within it would catch every other swipe.
    <div className={cx(className, 'max-h-none!')}>
      {rows.length > MANY ? (
        <VirtualList label={label} items={rows} itemKey={rowKey} estimate={84}>
          {row => <RowCard {...props} row={row} index={rows.indexOf(row)} isFar />}
        </VirtualList>
      ) : (
        <ul aria-label={label} className="divide-y divide-line">
          {rows.map((row, index) => (
            <li key={rowKey(row)}>
              <RowCard {...props} row={row} index={index} />
            </li>
          ))}
        </ul>
      )}
      {sums.length > 0 && (
        <dl className="grid gap-1 border-line border-t bg-sunken px-4 py-3 font-semibold text-sm">
          {sums.map(column => (
            <div key={column.key} className="flex justify-between gap-3">
              <dt className="font-normal text-muted">{column.title}</dt>
              <dd className="tabular-nums">{column.foot}</dd>
            </div>
          ))}
        </dl>
      )}
    </div>
  );
}

interface RowCardProps<Row> extends TableForm<Row> {
  row: Row;
  /**
   * Place in rows, from 0. A checkbox without a rowName shows it from 1, so index 0 reads "Pilih
   * 1".
   */
  index: number;
  /** Brings its own line below. */
  isFar?: boolean;
}

function RowCard<Row>({
  columns,
  rowKey,
  rowName,
  rowClass,
  onRowClick,
  isOpen,
  detail,
  ticks,
  card,
  row,
  index,
  isFar,
}: RowCardProps<Row>) {
  // Without a marked column the first one becomes the title. With no columns at all this is
  // undefined, hence the optional call further down.
  const title = columns.find(column => column.phone === 'title') ?? columns[0];
  const side = columns.filter(column => column.phone === 'side');
  // Any phone mark keeps a column out of here, also a second 'title'. Of A, B marked title, C
  // marked side and D, the title is B, the side holds C and the rest is A and D. These are drawn
  // just when no card function is given.
  const rest = columns.filter(column => column !== title && !column.phone);
  // The opener's after layer stretches over the nearest relative box, so a tap anywhere on the
  // card's upper part reaches it. Whatever must stay tappable by itself has to be positioned above
  // that layer: the checkbox comes earlier in the markup and needs z-1, while the side part and
  // links in the rest come later and manage with relative.
  return (
    <div className={cx(isFar && 'border-line border-b', rowClass?.(row, index))}>
      <div className={cx('relative px-4 py-3', !!onRowClick && 'active:bg-sunken')}>
        <div className="flex flex-wrap items-start justify-between gap-x-3">
          {ticks && (
            <Checkbox
              aria-label={`Pilih ${rowName?.(row) ?? index + 1}`}
              checked={ticks.ticked.has(rowKey(row))}
              disabled={ticks.canTick?.(row) === false}
              onChange={() => ticks.onChange(toggled(ticks.ticked, rowKey(row)))}
              className="relative z-1 -my-2.5"
            />
          )}
          <div className="min-w-min max-w-full flex-1 font-medium">
            <RowOpener
              onClick={onRowClick && (() => onRowClick(row))}
              isOpen={isOpen?.(row)}
              className="w-full after:absolute after:inset-0 focus-visible:outline-none focus-visible:after:outline-2 focus-visible:after:outline-accent focus-visible:after:-outline-offset-2"
            >
              {title?.cell(row, index)}
            </RowOpener>
          </div>
          {side.length > 0 && (
            <div className="relative -my-1.5 ml-auto has-[a,button]:-mr-2 flex min-h-control shrink-0 items-center gap-1">
              {side.map(column => (
                <div key={column.key}>{column.cell(row, index)}</div>
              ))}
            </div>
          )}
        </div>
        {card?.(row)}
        {!card && rest.length > 0 && (
          <dl className="mt-1.5 flex flex-wrap gap-x-4 gap-y-0.5 text-sm [&_:is(a,button,label)]:relative">
            {rest.map(column => (
              <div key={column.key} className="flex min-w-0 gap-1.5">
                <dt className="shrink-0 text-muted">{column.title}</dt>
                <dd className={cx('min-w-0', column.numeric && 'tabular-nums')}>{column.cell(row, index)}</dd>
              </div>
            ))}
          </dl>
        )}
      </div>
      {isOpen?.(row) && <div className="px-4 pb-4">{detail?.(row)}</div>}
    </div>
  );
}
