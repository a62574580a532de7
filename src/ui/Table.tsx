import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import type { Key, ReactNode } from 'react';
import { useState } from 'react';
import { cx } from './cx';
import { useIsPhone } from './useMediaQuery';

export interface Column<Row> {
  key: string;
  title: ReactNode;
  cell: (row: Row, index: number) => ReactNode;
  /** What the column sorts by; without it the column doesn't sort. */
  sortBy?: (row: Row) => string | number | null | undefined;
  /** For figures that are compared: right-aligned, all digits equally wide. */
  numeric?: boolean;
  /** On phones: `title` heads the card (the first column does by default), `side` stands beside it, `hide` leaves it out. */
  phone?: 'title' | 'side' | 'hide';
  className?: string;
}

export interface Sort {
  key: string;
  down: boolean;
}

interface TableProps<Row> {
  /** What the table shows; read aloud. */
  label: string;
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  rowKey: (row: Row) => Key;
  onRowClick?: (row: Row) => void;
  /** `cards` (default) turns rows into cards on phones; `scroll` keeps the table, with its first column held. */
  phone?: 'cards' | 'scroll';
  /** What a phone's card says under its title, in place of the columns with their names. */
  card?: (row: Row) => ReactNode;
  /** Give both when the server sorts; otherwise the table sorts the rows it has. */
  sort?: Sort | null;
  onSort?: (sort: Sort) => void;
  /** For the frame, such as a `max-h-…` that lets rows scroll under the header. */
  className?: string;
}

/** An edge for the held column once other columns slide under it. */
const HELD = 'group-data-scrolled/table:shadow-[1px_0_0_var(--color-edge)]';

const order = new Intl.Collator('id', { numeric: true, sensitivity: 'base' });

function sorted<Row>(
  rows: readonly Row[],
  columns: readonly Column<Row>[],
  sort: Sort | null,
): readonly Row[] {
  const by = sort && columns.find(column => column.key === sort.key)?.sortBy;
  if (!by) return rows;
  const way = sort.down ? -1 : 1;
  return rows.toSorted((a, b) => {
    const [x, y] = [by(a), by(b)];
    // Rows without a value come last, whichever way the others run.
    if (x == null || y == null) return Number(x == null) - Number(y == null);
    return way * (typeof x === 'number' && typeof y === 'number' ? x - y : order.compare(`${x}`, `${y}`));
  });
}

/** Rows of like things. The first column names the row, stays in place sideways and opens the row when it can be opened. */
export function Table<Row>(props: TableProps<Row>) {
  const { columns, rows, phone = 'cards', sort: givenSort, onSort } = props;
  const [ownSort, setOwnSort] = useState<Sort | null>(null);
  const isPhone = useIsPhone();
  const sort = givenSort === undefined ? ownSort : givenSort;
  const shown = onSort ? rows : sorted(rows, columns, sort);
  return isPhone && phone === 'cards' ? (
    <Cards {...props} rows={shown} />
  ) : (
    <Grid {...props} rows={shown} sort={sort} onSort={onSort ?? setOwnSort} />
  );
}

/** The row's name; when the row can be opened, a button. */
function Opener<Row>({
  row,
  onRowClick,
  className,
  children,
}: {
  className?: string;
  row: Row;
  onRowClick?: (row: Row) => void;
  children: ReactNode;
}) {
  if (!onRowClick) return children;
  return (
    <button type="button" onClick={() => onRowClick(row)} className={cx('text-left', className)}>
      {children}
    </button>
  );
}

function Grid<Row>({ label, columns, rows, rowKey, onRowClick, sort, onSort, className }: TableProps<Row>) {
  return (
    <div
      className={cx('group/table relative isolate overflow-auto overscroll-x-contain', className)}
      onScroll={event =>
        event.currentTarget.toggleAttribute('data-scrolled', event.currentTarget.scrollLeft > 0)
      }
    >
      <table className="w-full border-separate border-spacing-0 text-sm" aria-label={label}>
        <thead>
          <tr>
            {columns.map((column, at) => {
              const active = sort?.key === column.key;
              const Arrow = !active ? ChevronsUpDown : sort.down ? ArrowDown : ArrowUp;
              return (
                <th
                  key={column.key}
                  scope="col"
                  aria-sort={active ? (sort.down ? 'descending' : 'ascending') : undefined}
                  className={cx(
                    'sticky top-0 whitespace-nowrap border-line border-b bg-card px-3 py-2 text-left font-medium text-muted text-xs first:pl-4 last:pr-4 lg:first:pl-5 lg:last:pr-5',
                    at === 0 ? cx('left-0 z-2', HELD) : 'z-1',
                    column.numeric && 'text-right',
                    column.className,
                  )}
                >
                  {column.sortBy ? (
                    <button
                      type="button"
                      onClick={() => onSort?.({ key: column.key, down: active ? !sort.down : false })}
                      className={cx(
                        '-my-1 inline-flex min-h-7 items-center gap-1 rounded hover:text-ink',
                        active && 'text-ink',
                      )}
                    >
                      {column.title}
                      <Arrow aria-hidden="true" className={cx('size-3.5', !active && 'opacity-45')} />
                    </button>
                  ) : (
                    column.title
                  )}
                </th>
              );
            })}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            // A larger target for the mouse; the keyboard has the button in the first cell.
            <tr
              key={rowKey(row)}
              onClick={
                onRowClick &&
                (event => {
                  if (!(event.target as Element).closest('a, button, input, label')) onRowClick(row);
                })
              }
              className={cx('group', !!onRowClick && 'cursor-pointer hover:*:bg-sunken')}
            >
              {columns.map((column, at) => (
                <td
                  key={column.key}
                  className={cx(
                    'border-line border-b bg-card px-3 py-2.5 align-middle transition-colors first:pl-4 last:pr-4 group-last:border-b-0 lg:first:pl-5 lg:last:pr-5',
                    at === 0 && cx('sticky left-0 z-1 font-medium', HELD),
                    column.numeric && 'text-right tabular-nums',
                    column.className,
                  )}
                >
                  {at === 0 ? (
                    <Opener row={row} onRowClick={onRowClick}>
                      {column.cell(row, index)}
                    </Opener>
                  ) : (
                    column.cell(row, index)
                  )}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

function Cards<Row>({ label, columns, rows, rowKey, onRowClick, card, className }: TableProps<Row>) {
  const title = columns.find(column => column.phone === 'title') ?? columns[0];
  const side = columns.filter(column => column.phone === 'side');
  const rest = columns.filter(column => column !== title && !column.phone);
  return (
    <ul aria-label={label} className={cx('divide-y divide-line', className)}>
      {rows.map((row, index) => (
        <li key={rowKey(row)} className={cx('relative px-4 py-3', !!onRowClick && 'active:bg-sunken')}>
          <div className="flex items-start justify-between gap-3">
            <div className="min-w-0 font-medium">
              <Opener
                row={row}
                onRowClick={onRowClick}
                className="after:absolute after:inset-0 focus-visible:outline-none focus-visible:after:outline-2 focus-visible:after:outline-accent focus-visible:after:-outline-offset-2"
              >
                {title?.cell(row, index)}
              </Opener>
            </div>
            {side.length > 0 && (
              <div className="relative -my-1.5 -mr-2 flex min-h-control shrink-0 items-center gap-1 last:*:has-[[role=img]]:mr-0">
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
                  <dt className="text-muted">{column.title}</dt>
                  <dd className={cx('min-w-0', column.numeric && 'tabular-nums')}>
                    {column.cell(row, index)}
                  </dd>
                </div>
              ))}
            </dl>
          )}
        </li>
      ))}
    </ul>
  );
}
