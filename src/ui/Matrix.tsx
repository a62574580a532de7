import type { ClipboardEvent, FocusEvent, FormEvent, Key, KeyboardEvent, ReactNode } from 'react';
import { startTransition, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { readBlock, readPasted, refreshField, typeCell } from './cellText';
import { cx } from './cx';
import { LetterKeys } from './LetterKeys';
import { MatrixHead } from './MatrixHead';
import type { MatrixCell, MatrixColumn } from './MatrixRow';
import { MatrixRow } from './MatrixRow';
import { cellBelow, cellBeside, cellFrom } from './matrixMoves';
import { placeColumns, TICK_WIDTH } from './matrixPlaces';
import type { Ticks } from './ticks';
import { TickAll, toggled } from './ticks';
import type { LiveCells } from './useLiveCells';
import { useLiveCells } from './useLiveCells';
import { useMediaQuery } from './useMediaQuery';

export type { MatrixCell, MatrixColumn };

export interface MatrixEdit<Row> {
  row: Row;
  column: MatrixColumn<Row>;
  /** Empty when the cell was cleared. */
  text: string;
  number: number | null;
}

interface MatrixProps<Row> {
  label: string;
  rows: readonly Row[];
  rowKey: (row: Row) => Key;
  /** Whose cells these are, for those who can't see it. */
  rowName: (row: Row) => string;
  /** Keep the same array from one drawing to the next (`useMemo`): a new one draws every row again. */
  columns: readonly MatrixColumn<Row>[];
  /** What a cell shows now, drafts included. Asked for every cell at every change, so look things up in a Map. */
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

/** How many rows are drawn from end to end: a large table shows its first screen, then grows without holding up a tap. */
function useWholeRows(rows: number, columns: number): number {
  const isLarge = rows * columns > FIRST.rows * FIRST.columns * 2;
  const [whole, setWhole] = useState(0);
  useEffect(() => {
    if (!isLarge || whole >= rows) return;
    const frame = requestAnimationFrame(() => startTransition(() => setWhole(whole + ROWS_A_FRAME)));
    return () => cancelAnimationFrame(frame);
  }, [isLarge, whole, rows]);
  return isLarge ? whole : rows;
}

const asCell = (cell: MatrixCell | string | number | null): MatrixCell | null =>
  typeof cell === 'object' ? cell : { value: cell };

const isField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && 'cell' in target.dataset;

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
  const whole = useWholeRows(rows.length, columns.length);
  const drawn = Math.min(rows.length, Math.max(whole, FIRST.rows));
  const first = ticks ? 1 : 0;
  const { places, widths, left, right } = useMemo(
    () => placeColumns(columns, { start: first * TICK_WIDTH, isPhone, canWrite }),
    [columns, isPhone, canWrite, first],
  );

  const frame = useRef<HTMLDivElement>(null);
  const before = useRef({ entered: '', typed: '', isClicked: false });
  const [note, setNote] = useState('');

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
  const { live, wake } = useLiveCells(frame, placeOf, {
    rows: rows.length,
    open: places.filter(({ isOpen }) => isOpen).length,
    widths,
    held: { left, right },
  });
  const write = (field: HTMLInputElement, text: string) => {
    field.value = text;
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertReplacementText' }));
  };
  const go = (cell: HTMLTableCellElement | undefined) => {
    if (cell && !cell.querySelector('input')) wake(cell);
    cell?.querySelector('input')?.focus({ preventScroll: true });
  };

  function markHead(x: number | null) {
    for (const head of frame.current!.querySelectorAll('thead [data-here]'))
      head.removeAttribute('data-here');
    if (x !== null) frame.current!.querySelector(`thead [data-column="${x}"]`)?.setAttribute('data-here', '');
  }

  function enter({ target }: FocusEvent) {
    if (!isField(target)) return;
    before.current = { entered: target.value, typed: target.value, isClicked: false };
    target.select();
    // Scrolled clear of the head, whose height the titles decide.
    frame.current!.style.scrollPaddingTop = `${frame.current!.querySelector('thead')!.offsetHeight}px`;
    target.closest('td')!.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    markHead(placeOf(target).x);
  }

  function leave({ target }: FocusEvent) {
    if (!isField(target)) return;
    // What the screen refused, or an unfinished number, gives way to the value that counts.
    refreshField(target, target.defaultValue);
    markHead(null);
  }

  function input(event: FormEvent) {
    const { target } = event;
    if (!isField(target)) return;
    const { x, y } = placeOf(target);
    const { column } = places[x]!;
    const edit = (event.nativeEvent as InputEvent).inputType;
    const typed = typeCell(target, {
      kind: column.kind!,
      letters: column.letters,
      before: before.current.typed,
      edit,
    });
    before.current.typed = target.value;
    if (note) setNote('');
    if (typed) onEdit?.([{ row: rows[y]!, column, ...typed }]);
  }

  function press(event: KeyboardEvent) {
    const { target, key } = event;
    if (!isField(target) || event.nativeEvent.isComposing || event.ctrlKey || event.metaKey || event.altKey)
      return;
    const { column } = places[placeOf(target).x]!;
    const isWhole = target.selectionStart === 0 && target.selectionEnd === target.value.length;
    if (key === 'Enter') go(event.shiftKey ? cellFrom(target, -1, 0) : cellBelow(target));
    else if (key === 'ArrowDown') go(cellFrom(target, 1, 0));
    else if (key === 'ArrowUp') go(cellFrom(target, -1, 0));
    else if (key === 'ArrowRight' && isWhole && !event.shiftKey) go(cellFrom(target, 0, 1));
    else if (key === 'ArrowLeft' && isWhole && !event.shiftKey) go(cellFrom(target, 0, -1));
    else if (key === 'Tab') {
      const next = cellBeside(target, event.shiftKey ? -1 : 1);
      if (!next) return;
      go(next);
    } else if (key === 'Escape') {
      if (target.value !== before.current.entered) write(target, before.current.entered);
      target.select();
    } else if (key === ' ' && column.kind === 'letter') nextLetter(target, column);
    else return;
    event.preventDefault();
  }

  function nextLetter(field: HTMLInputElement, { letters = [] }: MatrixColumn<Row>) {
    write(field, letters[(letters.indexOf(field.value) + 1) % letters.length] ?? '');
  }

  function paste(event: ClipboardEvent) {
    const { target } = event;
    if (!isField(target)) return;
    const block = readBlock(event.clipboardData.getData('text/plain'));
    if (block.length === 0 || (block.length === 1 && block[0]!.length === 1)) return;
    event.preventDefault();
    const { x, y } = placeOf(target);
    const edits: MatrixEdit<Row>[] = [];
    const refused: string[] = [];
    for (const [down, line] of block.entries()) {
      for (const [across, raw] of line.entries()) {
        const [row, place] = [rows[y + down], places[x + across]];
        const kind = place?.column.kind;
        const isOpen = row !== undefined && kind && !asCell(cell(row, place.column))?.locked;
        const read = isOpen ? readPasted(kind, raw, place.column.letters) : null;
        if (read) edits.push({ row: row!, column: place!.column, ...read });
        else if (raw.trim()) refused.push(raw.trim());
      }
    }
    if (edits.length > 0) onEdit?.(edits);
    setNote(
      refused.length === 0
        ? ''
        : `${edits.length} sel ditempel. ${refused.length} dilewati karena tidak cocok dengan selnya: ${refused.slice(0, 3).join(', ')}${refused.length > 3 ? ', …' : ''}`,
    );
  }

  function pressLetter(letter: string) {
    const field = document.activeElement;
    if (!isField(field) || !frame.current!.contains(field)) return;
    write(field, letter);
    go(cellBelow(field));
  }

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
        {/* One set of handlers for all cells: two thousand fields with their own would take as long to draw again. */}
        <table
          aria-label={label}
          className="table-fixed border-separate border-spacing-0"
          style={{
            width: grows ? '100%' : width,
            minWidth: width,
          }}
          onFocus={enter}
          onBlur={leave}
          onInput={input}
          onKeyDown={press}
          onPaste={paste}
          onMouseDown={event => {
            // Where the focus was before the first click, typing still replaces; the second one sets the cursor.
            if (event.target === document.activeElement && isField(event.target) && !before.current.isClicked)
              event.preventDefault();
          }}
          onClick={({ target }) => {
            const cell = (target as Element).closest<HTMLTableCellElement>('[data-open]');
            if (cell && !cell.querySelector('input')) go(cell);
            before.current.isClicked = true;
          }}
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
                cells={places.map(({ column }) => asCell(cell(row, column)))}
                ticked={ticks && (ticks.canTick?.(row) === false ? null : ticks.ticked.has(rowKey(row)))}
                cellLabel={cellLabel}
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
