/*
 * Draws rows as a real table with a sticky head and foot, columns held at the left, and optional
 * ticks, sorting and opened details. Rows are first flattened into lines, one for the row and one
 * more for its open detail, and from then on drawing and measuring count in lines. Beyond a limit
 * just the lines that useVisibleItems returns are drawn, with gaps above and below for the others
 * and column widths frozen. Sorting isn't done here: a click on a head goes to onSort, and rows
 * are drawn in the order they come.
 */
import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import type { CSSProperties } from 'react';
import { useLayoutEffect, useRef, useState } from 'react';
import { Checkbox } from './Checkbox';
import { cx } from './cx';
import { RowOpener } from './RowOpener';
import type { Column, Sort, TableForm } from './Table';
import { TickAll, toggled } from './ticks';
import { useVisibleItems } from './useVisibleItems';

interface TableGridProps<Row> extends TableForm<Row> {
  isPhone: boolean;
  sort: Sort | null;
  onSort: (sort: Sort) => void;
}

/** An edge for the last held column once others slide under it. */
const EDGE = 'group-data-scrolled/table:shadow-[1px_0_0_var(--color-edge)]';
const SIDES = 'first:pl-4 last:pr-4 lg:first:pl-5 lg:last:pr-5';
/**
 * Also the left offset at which the first column is held when there are ticks, so the tick cell
 * must really be this wide or the two would overlap or gape.
 */
const TICK_WIDTH = 48;
const TICK = { width: TICK_WIDTH, minWidth: TICK_WIDTH };
/**
 * Counted in lines, not rows: 100 rows with one detail open make 101 lines and count as long.
 */
const MANY = 100;

/** Where held columns stand, and which of them is the last. */
function holdColumns<Row>(columns: readonly Column<Row>[], start: number, isPhone: boolean) {
  // Grows by the width of each held column passed. With a start of 48 and held columns of 200 and
  // 120 pixels, the first sticks at 48 and the second at 248, whatever unheld columns lie between.
  let left = start;
  // The first column counts as held even without the mark, so this is at least 0 once there are
  // columns.
  const last = columns.findLastIndex((column, at) => at === 0 || column.held);
  return columns.map((column, at) => {
    // A phoneWidth of 0 or none falls back to the usual width.
    const width = (isPhone && column.phoneWidth) || column.width;
    // All three are set so that the automatic table layout neither squeezes nor stretches the
    // cell; the held offsets are sums of these numbers.
    const style: CSSProperties = width ? { width, minWidth: width, maxWidth: width } : {};
    const isHeld = at === 0 || !!column.held;
    if (isHeld) {
      style.left = left;
      // A held column without a width adds nothing, so a held column after it gets the same
      // offset. Give held columns a width when others are held behind them.
      left += width ?? 0;
    }
    const tight = isPhone && !!column.phoneWidth && 'px-1.5! text-xs leading-tight';
    return { style, held: isHeld && cx('sticky', at === last && EDGE), tight };
  });
}

/** Keeps columns as wide as they were first drawn: rows that come into view must not push them about. */
function useFixedWidths(isLong: boolean, columns: number) {
  const head = useRef<HTMLTableRowElement>(null);
  const [widths, setWidths] = useState<number[]>();
  // A layout effect measures after the rows are in the document but before the browser paints, so
  // the change to fixed widths isn't seen as a jump. It runs again when the table becomes long or
  // short or the number of columns changes, not when other rows scroll in.
  useLayoutEffect(() => {
    // Reads every cell of the head row, the tick cell included: four columns with ticks give five
    // widths, matching the col elements one to one. The ref must therefore stay on the row with
    // one cell per column, not on the row of groups.
    setWidths(isLong && columns > 0 ? [...head.current!.cells].map(cell => cell.offsetWidth) : undefined);
  }, [isLong, columns]);
  // Checked again here because the state still holds the old widths during the render in which a
  // table turns short.
  return { head, widths: isLong ? widths : undefined };
}

export function TableGrid<Row>({
  label,
  columns,
  rows,
  rowKey,
  rowName,
  rowClass,
  onRowClick,
  isOpen,
  detail,
  ticks,
  sort,
  onSort,
  isPhone,
  className,
}: TableGridProps<Row>) {
  const places = holdColumns(columns, ticks ? TICK_WIDTH : 0, isPhone);
  // Both lines of an open row keep the same index. With the second of three rows open, the lines
  // carry 0, 1, 1 and 2, so rowClass and labels don't shift when a detail opens.
  const lines = rows.flatMap((row, index) => {
    const line = { row, index, isDetail: false };
    return isOpen?.(row) ? [line, { ...line, isDetail: true }] : [line];
  });
  const body = useRef<HTMLTableSectionElement>(null);
  const isLong = lines.length > MANY;
  // Called for short tables too, with a count of 0, since hooks must run on every render. A row
  // and its detail need different keys, or their heights would be mixed up.
  const view = useVisibleItems({
    list: body,
    count: isLong ? lines.length : 0,
    keyOf: at => `${rowKey(lines[at]!.row)}${lines[at]!.isDetail ? ' detail' : ''}`,
    estimate: at => (lines[at]!.isDetail ? 160 : 44),
  });
  // A short table draws every line; the zeros merely fill the shape and go unread, because both
  // gaps are 0 then.
  const drawn = isLong ? view.getVirtualItems() : lines.map((_, index) => ({ index, start: 0, end: 0 }));
  // Positions include the scroll margin while the total size doesn't, so it is taken off first.
  // With a margin of 200, a first start of 1080 leaves 880 above; with a total of 6600 and a last
  // end of 2000, 4800 remain below.
  const above = isLong ? (drawn[0]?.start ?? 0) - view.options.scrollMargin : 0;
  const below = isLong ? view.getTotalSize() - ((drawn.at(-1)?.end ?? 0) - view.options.scrollMargin) : 0;
  const { head, widths } = useFixedWidths(isLong, columns.length);
  // A detail cell has to reach across the tick column as well.
  const span = columns.length + (ticks ? 1 : 0);
  const grouped = columns.some(column => column.group);
  const headClass = `border-line border-b bg-card px-3 py-2 text-left font-medium text-muted text-xs ${SIDES}`;

  return (
    <div
      className={cx('group/table relative isolate overflow-auto overscroll-x-contain', className)}
      onScroll={event =>
        event.currentTarget.toggleAttribute('data-scrolled', event.currentTarget.scrollLeft > 0)
      }
    >
      <table
        className={cx('w-full border-separate border-spacing-0 text-sm', !!widths && 'table-fixed')}
        aria-label={label}
        aria-rowcount={isLong ? rows.length : undefined}
      >
        {widths && (
          <colgroup>
            {widths.map((width, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place
              <col key={at} style={{ width }} />
            ))}
          </colgroup>
        )}
        <thead className="sticky top-0 z-2">
          {grouped && (
            <tr>
              {ticks && <td className={cx(headClass, 'sticky left-0 z-1 border-b-0')} />}
              {groupsOf(columns).map(({ from, count, group }) => (
                <th
                  key={from}
                  colSpan={count}
                  scope={group ? 'colgroup' : undefined}
                  style={count === 1 ? places[from]!.style : undefined}
                  className={cx(
                    headClass,
                    'pb-1',
                    group ? 'border-l text-center' : 'border-b-0',
                    count === 1 && places[from]!.held,
                  )}
                >
                  {group}
                </th>
              ))}
            </tr>
          )}
          <tr ref={head}>
            {ticks && (
              <td className={cx(headClass, 'sticky left-0 z-1 py-0! pr-0!')} style={TICK}>
                <TickAll ticks={ticks} rows={rows} rowKey={rowKey} />
              </td>
            )}
            {columns.map((column, at) => {
              // With sort null no column is active. A click on the active column turns its
              // direction round; any other column starts ascending.
              const active = sort?.key === column.key;
              const Arrow = !active ? ChevronsUpDown : sort.down ? ArrowDown : ArrowUp;
              return (
                <th
                  key={column.key}
                  scope="col"
                  aria-sort={active ? (sort.down ? 'descending' : 'ascending') : undefined}
                  style={places[at]!.style}
                  className={cx(
                    headClass,
                    !column.width && 'whitespace-nowrap',
                    places[at]!.held && cx(places[at]!.held, 'z-1'),
                    column.numeric && 'text-right',
                    places[at]!.tight,
                    column.className,
                  )}
                >
                  {column.sortBy ? (
                    <button
                      type="button"
                      onClick={() => onSort({ key: column.key, down: active ? !sort.down : false })}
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
        <tbody ref={body}>
          {above > 0 && <Gap height={above} />}
          {drawn.map(({ index: at }) => {
            // The place drawn counts lines, while index counts rows; mixing them goes wrong as
            // soon as a detail is open above.
            const { row, index, isDetail } = lines[at]!;
            const key = rowKey(row);
            // The virtualizer reads data-index from the element to know whose height it measured,
            // so it must be the line's place, not the row's.
            const measure = isLong ? { ref: view.measureElement, 'data-index': at } : undefined;
            if (isDetail)
              return (
                <tr key={`${key} detail`} {...measure}>
                  <td colSpan={span} className="border-line border-b bg-sunken px-4 py-3 lg:px-5">
                    {detail?.(row)}
                  </td>
                </tr>
              );
            // In a long table aria-rowindex tells the row's true place, which can't be counted
            // from the few rows present; it goes by rows, as aria-rowcount does.
            return (
              // A larger target for the mouse; the keyboard has the button in the first cell.
              <tr
                key={key}
                {...measure}
                aria-rowindex={isLong ? index + 1 : undefined}
                onClick={
                  onRowClick &&
                  (event => {
                    // Clicks on controls inside the row bubble up to here. Without this check
                    // ticking a row would also open it, and the button in the first cell would
                    // call onRowClick twice.
                    if (!(event.target as Element).closest('a, button, input, label')) onRowClick(row);
                  })
                }
                className={cx(
                  'group',
                  !!onRowClick && 'cursor-pointer hover:*:bg-sunken',
                  rowClass?.(row, index),
                )}
              >
                {ticks && (
                  <td className="sticky left-0 z-1 border-line border-b bg-card py-0 pl-4 group-last:border-b-0 lg:pl-5">
                    <Checkbox
                      aria-label={`Pilih ${rowName?.(row) ?? index + 1}`}
                      checked={ticks.ticked.has(key)}
                      disabled={ticks.canTick?.(row) === false}
                      onChange={() => ticks.onChange(toggled(ticks.ticked, key))}
                    />
                  </td>
                )}
                {columns.map((column, place) => (
                  <td
                    key={column.key}
                    style={places[place]!.style}
                    className={cx(
                      'border-line border-b bg-card px-3 py-2.5 align-middle transition-colors group-last:border-b-0',
                      SIDES,
                      places[place]!.held && cx(places[place]!.held, 'z-1'),
                      place === 0 && 'font-medium',
                      column.numeric && 'text-right tabular-nums',
                      places[place]!.tight,
                      column.className,
                    )}
                  >
                    {place === 0 ? (
                      <RowOpener onClick={onRowClick && (() => onRowClick(row))} isOpen={isOpen?.(row)}>
                        {column.cell(row, index)}
                      </RowOpener>
                    ) : (
                      column.cell(row, index)
                    )}
                  </td>
                ))}
              </tr>
            );
          })}
          {below > 0 && <Gap height={below} />}
        </tbody>
        {columns.some(column => column.foot !== undefined) && (
          <tfoot className="sticky bottom-0 z-2">
            <tr>
              {ticks && <td className="sticky left-0 z-1 border-edge/60 border-t bg-card" />}
              {columns.map((column, at) => (
                <td
                  key={column.key}
                  style={places[at]!.style}
                  className={cx(
                    'border-edge/60 border-t bg-card px-3 py-2.5 font-semibold',
                    SIDES,
                    places[at]!.held && cx(places[at]!.held, 'z-1'),
                    column.numeric && 'text-right tabular-nums',
                    places[at]!.tight,
                    column.className,
                  )}
                >
                  {column.foot}
                </td>
              ))}
            </tr>
          </tfoot>
        )}
      </table>
    </div>
  );
}

/** The room of rows that aren't drawn. */
function Gap({ height }: { height: number }) {
  // A table row, since a tbody may not hold a div; it needs no cells to take up height.
  return <tr style={{ height }} />;
}

/**
 * Joins neighbours with the same group under one heading. Columns without a group stay single, so
 * each can keep its own held style. For none, A, A, none, none the entries start at 0, 1, 3 and 4,
 * with counts 1, 2, 1 and 1; an A further on would start anew.
 */
function groupsOf<Row>(columns: readonly Column<Row>[]) {
  const groups: { from: number; count: number; group?: string }[] = [];
  for (const [from, { group }] of columns.entries()) {
    const last = groups.at(-1);
    if (group && last?.group === group) last.count++;
    else groups.push({ from, count: 1, group });
  }
  return groups;
}
