/*
 * How a table of 40 rows and 200 columns stays quick on a cheap phone, and what must hold when one of its parts changes:
 *
 * - The screen keeps the values and hands them in through `cell`. Fields are uncontrolled: a row writes newer values into
 *   its fields after it was drawn, but never under somebody's fingers (`refresh`).
 * - One set of handlers on the table serves all cells (`useCellWriting`). It finds a cell by its place among its
 *   neighbours, so `tbody` holds one line for each row and one cell for each column, in their order, and nothing else.
 * - A row draws itself again only when one of its cells has changed, and in it that cell alone (`MatrixRow`). What is
 *   compared there by identity, rows and columns, must stay the same object from one drawing to the next.
 * - A keystroke shows at once, and what follows from it, such as an average, as soon as the browser has time.
 * - Only cells near the view are fields (`useLiveCells`). All others are text of the same size and look; `data-open` marks
 *   those that turn into a field when somebody reaches them.
 * - A large table is drawn a portion at a time (`useWholeRows`); what is still to come already takes its room.
 */
import type { Key, ReactNode } from 'react';
import {
  startTransition,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { cx } from './cx';
import { LetterKeys } from './LetterKeys';
import { MatrixHead } from './MatrixHead';
import type { MatrixCell, MatrixColumn } from './MatrixRow';
import { MatrixRow } from './MatrixRow';
import { placeColumns, TICK_WIDTH } from './matrixPlaces';
import type { Ticks } from './ticks';
import { TickAll, toggled } from './ticks';
import type { MatrixEdit } from './useCellWriting';
import { useCellWriting } from './useCellWriting';
import type { LiveCells } from './useLiveCells';
import { useLiveCells } from './useLiveCells';
import { useMediaQuery } from './useMediaQuery';

export type { MatrixCell, MatrixColumn, MatrixEdit };

interface MatrixProps<Row> {
  label: string;
  rows: readonly Row[];
  rowKey: (row: Row) => Key;
  /** Whose cells these are, for those who can't see it. */
  rowName: (row: Row) => string;
  /** Keep the same array from one drawing to the next (`useMemo`): a new one draws every row again. */
  columns: readonly MatrixColumn<Row>[];
  /** What a cell shows now, drafts included. Asked for every cell after every change, so look things up in a Map. */
  cell: (row: Row, column: MatrixColumn<Row>) => MatrixCell | string | number | null;
  /** Called at every keystroke with one edit, after a paste with all of them. Without it nobody can write. */
  onEdit?: (edits: MatrixEdit<Row>[]) => void;
  /** In place of "row, column" as a field's name. */
  cellLabel?: (row: Row, column: MatrixColumn<Row>) => string;
  ticks?: Ticks<Row>;
  /** What stands over a group of columns, such as its name with a button beside it; by default the name. */
  groupTitle?: (group: string) => ReactNode;
  /** The column that stands first when the table opens, such as today. */
  startAt?: string;
  /** 32 px rows by default, 40 with `roomy`, 44 and large figures with `projector`; thumbs always get 44. */
  size?: keyof typeof SIZE;
  /** For the frame: give it a height, and rows scroll under the head. */
  className?: string;
}

const SIZE = {
  compact: 'text-sm [--row:2rem]',
  roomy: 'text-sm [--row:2.5rem]',
  projector: 'text-lg [--row:2.75rem]',
};
/** What fills a screen; a table up to this size is drawn at once. */
const FIRST = { rows: 20, columns: 16 };
const ROWS_A_FRAME = 20;

/**
 * How many rows are drawn from end to end: a large table shows its first screen, then grows without holding up a tap.
 * `drawAll` is for those who can't wait.
 */
function useWholeRows(rows: number, columns: number) {
  const isLarge = rows * columns > FIRST.rows * FIRST.columns * 2;
  const [whole, setWhole] = useState(0);
  useEffect(() => {
    if (!isLarge || whole >= rows) return;
    const frame = requestAnimationFrame(() => startTransition(() => setWhole(whole + ROWS_A_FRAME)));
    return () => cancelAnimationFrame(frame);
  }, [isLarge, whole, rows]);
  const drawAll = () => flushSync(() => setWhole(old => Math.max(old, rows)));
  return { whole: isLarge ? whole : rows, drawAll };
}

const asCell = (cell: MatrixCell | string | number | null): MatrixCell | null =>
  typeof cell === 'object' ? cell : { value: cell };

const NONE = { left: 0, right: 0 };

/** What of the live cells lies in one row. */
function rowCells({ top, bottom, left, right, here }: LiveCells, y: number) {
  const cells = y >= top && y < bottom ? { left, right } : NONE;
  return here?.y === y ? { ...cells, here: here.x } : cells;
}

/**
 * Many small values, written like on squared paper: names and heads stay in place, arrows and Enter move, a block from a
 * spreadsheet can be pasted. The screen keeps the values; a change redraws only its own row.
 */
export function Matrix<Row>({
  label,
  rows,
  rowKey,
  rowName,
  columns,
  cell,
  onEdit,
  cellLabel,
  ticks,
  groupTitle,
  startAt,
  size = 'compact',
  className,
}: MatrixProps<Row>) {
  const isPhone = useMediaQuery('(width < 48rem)');
  const canWrite = !!onEdit;
  const { whole, drawAll } = useWholeRows(rows.length, columns.length);
  const drawn = Math.min(rows.length, Math.max(whole, FIRST.rows));
  const first = ticks ? 1 : 0;
  const { places, widths, left, right } = useMemo(
    () => placeColumns(columns, { start: first * TICK_WIDTH, isPhone, canWrite }),
    [columns, isPhone, canWrite, first],
  );

  const shown = useDeferredValue(cell);
  const cells = useMemo(
    () => rows.slice(0, drawn).map(row => places.map(({ column }) => asCell(shown(row, column)))),
    [rows, drawn, places, shown],
  );

  const frame = useRef<HTMLDivElement>(null);

  const start = Math.max(
    0,
    places.findIndex(({ column }) => column.key === startAt),
  );
  const showStart = useEffectEvent(() => {
    if (start > 0)
      frame.current!.scrollLeft =
        widths.slice(0, start).reduce((sum, width) => sum + width, first * TICK_WIDTH) - left;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: other columns begin at their own start
  useEffect(() => showStart(), [startAt, columns]);

  const placeOf = (inside: Element) => {
    const box = inside.closest('td')!;
    return { y: (box.parentElement as HTMLTableRowElement).sectionRowIndex, x: box.cellIndex - first };
  };
  const { live, hold } = useLiveCells(frame, placeOf, {
    rows: rows.length,
    open: places.filter(({ isOpen }) => isOpen).length,
    widths,
    held: { left, right },
  });
  const { note, pressLetter, refresh, handlers } = useCellWriting({
    frame,
    rows,
    places,
    placeOf,
    hold,
    drawAll,
    cellOf: (row, column) => asCell(cell(row, column)),
    onEdit,
  });

  const letters = places.find(({ column }) => column.kind === 'letter')?.column.letters;
  const grows = places.some(({ column }) => column.grows);
  const width = widths.reduce((sum, one) => sum + one, first * TICK_WIDTH);

  return (
    <div className={cx('flex min-h-0 flex-col', className)}>
      <div
        ref={frame}
        className={cx(
          'relative isolate min-h-0 overflow-auto overscroll-x-contain pointer-coarse:[--row:2.75rem]',
          SIZE[size],
        )}
        style={{ scrollPaddingLeft: left, scrollPaddingRight: right }}
      >
        <table
          aria-label={label}
          className="table-fixed border-separate border-spacing-0"
          style={{
            width: grows ? '100%' : width,
            minWidth: width,
          }}
          {...handlers}
          onChange={({ target }) => {
            if (!ticks || !(target instanceof HTMLInputElement) || target.type !== 'checkbox') return;
            const line = target.closest('tbody tr') as HTMLTableRowElement | null;
            if (line) ticks.onChange(toggled(ticks.ticked, rowKey(rows[line.sectionRowIndex]!)));
          }}
        >
          <colgroup>
            {ticks && <col style={{ width: TICK_WIDTH }} />}
            {places.map(({ column }, at) => (
              <col key={column.key} style={{ width: column.grows ? undefined : widths[at] }} />
            ))}
          </colgroup>
          <MatrixHead
            places={places}
            widths={widths}
            left={left}
            groupTitle={groupTitle}
            tickAll={
              ticks && <TickAll ticks={ticks} rows={rows} rowKey={rowKey} className="justify-center" />
            }
          />
          <tbody>
            {rows.slice(0, drawn).map((row, y) => (
              <MatrixRow
                key={rowKey(row)}
                row={row}
                name={rowName(row)}
                places={places}
                upTo={y < whole ? places.length : start + FIRST.columns}
                live={rowCells(live, y)}
                cells={cells[y]!}
                ticked={ticks && (ticks.canTick?.(row) === false ? null : ticks.ticked.has(rowKey(row)))}
                cellLabel={cellLabel}
                refresh={refresh}
              />
            ))}
            {drawn < rows.length && (
              <tr style={{ height: `calc((var(--row) + 1px) * ${rows.length - drawn})` }} />
            )}
          </tbody>
        </table>
      </div>
      <p role="status" className={cx('text-attention text-sm', !!note && 'px-3 py-2')}>
        {note}
      </p>
      {letters && canWrite && <LetterKeys letters={letters} onPress={pressLetter} />}
    </div>
  );
}
