import type {
  ClipboardEvent,
  CSSProperties,
  FocusEvent,
  FormEvent,
  Key,
  KeyboardEvent,
  ReactNode,
} from 'react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { readBlock, readPasted, refreshField, typeCell } from './cellText';
import { cx } from './cx';
import { LetterKeys } from './LetterKeys';
import type { MatrixCell, MatrixColumn, Place } from './MatrixRow';
import { alignOf, MatrixRow } from './MatrixRow';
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
const TICK_WIDTH = 40;

/** Works out where each column stands; held ones need to know the width of those beside them. */
function placeColumns<Row>(
  all: readonly MatrixColumn<Row>[],
  { start, isPhone, canWrite }: { start: number; isPhone: boolean; canWrite: boolean },
) {
  const columns = all.filter(column => !isPhone || column.phone !== 'hide');
  const widthOf = (column: MatrixColumn<Row>) => (isPhone && column.phoneWidth) || column.width;
  const sum = (some: readonly MatrixColumn<Row>[]) =>
    some.reduce((total, column) => total + widthOf(column), 0);
  const isLeft = (column: MatrixColumn<Row>) => column.held === 'left';
  const isRight = (column: MatrixColumn<Row>) => column.held === 'right' && !isPhone;
  const isNarrow = (column: MatrixColumn<Row>) => widthOf(column) < 48;
  const head = columns.findLast(isLeft);
  const places = columns.map((column, at): Place<Row> => {
    const before = columns[at - 1];
    const isHead = column === head;
    const style: CSSProperties = {};
    if (isLeft(column)) style.left = start + sum(columns.slice(0, at).filter(isLeft));
    if (isRight(column)) style.right = sum(columns.slice(at + 1).filter(isRight));
    const held = isLeft(column) || isRight(column);
    return {
      column,
      isHead,
      isOpen: canWrite && !!column.kind && !isHead,
      style: held ? style : undefined,
      className: cx(
        'h-(--row) border-line border-b p-0 tabular-nums',
        column.sunken ? 'bg-sunken' : 'bg-card',
        held && 'sticky z-1',
        isHead ? 'border-r border-r-edge/50' : !isLeft(column) && 'border-r',
        isLeft(column) && 'group-focus-within/row:bg-accent-soft',
        isRight(column) && !(before && isRight(before)) && 'border-l border-l-edge/50',
        !isLeft(column) && !!before && before.group !== column.group && 'border-l border-l-edge',
        isHead
          ? 'px-2 text-left font-medium leading-[1.05] max-md:text-xs max-md:leading-tight'
          : cx(
              canWrite && column.kind && 'pointer-coarse:text-base',
              // Cutting text costs the browser a layer for each cell, so only what can be long is cut.
              column.kind === 'text' ? 'truncate' : 'whitespace-nowrap',
              !(canWrite && column.kind) && (isNarrow(column) ? 'px-0.5' : 'px-1.5'),
              isLeft(column) ? 'text-muted text-xs' : alignOf(column.kind) || 'text-center',
            ),
      ),
    };
  });
  return {
    places,
    widths: columns.map(widthOf),
    left: start + sum(columns.filter(isLeft)),
    right: sum(columns.filter(isRight)),
  };
}

const asCell = (cell: MatrixCell | string | number | null): MatrixCell | null =>
  typeof cell === 'object' ? cell : { value: cell };

const isField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && 'cell' in target.dataset;

/** The next cell in a direction where one can write. */
function cellFrom(from: Element, down: number, right: number): HTMLTableCellElement | undefined {
  const cell = from.closest('td')!;
  const line = cell.parentElement as HTMLTableRowElement;
  const lines = (line.parentElement as HTMLTableSectionElement).rows;
  let [y, x] = [line.sectionRowIndex + down, cell.cellIndex + right];
  while (lines[y]?.cells[x] && !('open' in lines[y]!.cells[x]!.dataset)) {
    y += down;
    x += right;
  }
  return lines[y]?.cells[x];
}

/** Enter runs down a column and goes on at the top of the next. */
function cellBelow(from: Element): HTMLTableCellElement | undefined {
  const below = cellFrom(from, 1, 0);
  if (below) return below;
  const { cellIndex } = from.closest('td')!;
  const open = [...from.closest('tbody')!.querySelectorAll<HTMLTableCellElement>('[data-open]')];
  const next = Math.min(...open.map(cell => cell.cellIndex).filter(x => x > cellIndex));
  return open.find(cell => cell.cellIndex === next);
}

/** Tab runs across and goes on in the next line; past the last cell it leaves the table. */
function cellBeside(from: Element, way: 1 | -1): HTMLTableCellElement | undefined {
  const open = [...from.closest('tbody')!.querySelectorAll<HTMLTableCellElement>('[data-open]')];
  return open[open.indexOf(from.closest('td')!) + way];
}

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
  groupTitle = group => group,
  startAt,
  size = 'compact',
  className,
}: MatrixProps<Row>) {
  const isPhone = useMediaQuery('(width < 48rem)');
  const canWrite = !!onEdit;
  const first = ticks ? 1 : 0;
  const { places, widths, left, right } = useMemo(
    () => placeColumns(columns, { start: first * TICK_WIDTH, isPhone, canWrite }),
    [columns, isPhone, canWrite, first],
  );

  const frame = useRef<HTMLDivElement>(null);
  const before = useRef({ entered: '', typed: '' });
  const [note, setNote] = useState('');

  useEffect(() => {
    const at = places.findIndex(({ column }) => column.key === startAt);
    if (at > 0)
      frame.current!.scrollLeft =
        widths.slice(0, at).reduce((sum, width) => sum + width, first * TICK_WIDTH) - left;
  }, [startAt, places, widths, left, first]);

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
    before.current = { entered: target.value, typed: target.value };
    target.select();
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
  const grouped = places.some(({ column }) => column.group);
  const grows = places.some(({ column }) => column.grows);
  const width = widths.reduce((sum, one) => sum + one, first * TICK_WIDTH);
  const headClass =
    'border-line border-b bg-card py-1 align-bottom font-medium text-muted text-xs leading-tight data-here:bg-accent-soft data-here:text-accent-strong';

  return (
    <div className={cx('flex min-h-0 flex-col', className)}>
      <div
        ref={frame}
        className={cx(
          'relative isolate min-h-0 overflow-auto overscroll-x-contain pointer-coarse:[--row:2.75rem]',
          SIZE[size],
        )}
        style={{ scrollPadding: `${grouped ? 72 : 44}px ${right}px 0 ${left}px` }}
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
          onClick={({ target }) => {
            const cell = (target as Element).closest<HTMLTableCellElement>('[data-open]');
            if (cell && !cell.querySelector('input')) go(cell);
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
          <thead className="sticky top-0 z-2">
            {grouped && (
              <tr>
                {ticks && <td className={cx(headClass, 'sticky left-0 z-2 border-b-0')} />}
                {groupsOf(places).map(({ from, count, group, style }) => (
                  <th
                    key={from}
                    colSpan={count}
                    scope={group ? 'colgroup' : undefined}
                    style={style}
                    className={cx(
                      headClass,
                      'h-7 px-1.5 text-left',
                      !group && 'border-b-0',
                      style && 'sticky z-2',
                      from > 0 && 'border-l border-l-edge',
                    )}
                  >
                    {group && (
                      <span className="sticky inline-flex items-center gap-1" style={{ left: left + 6 }}>
                        {groupTitle(group)}
                      </span>
                    )}
                  </th>
                ))}
              </tr>
            )}
            <tr>
              {ticks && (
                <td className={cx(headClass, 'sticky left-0 z-2 p-0')}>
                  <TickAll ticks={ticks} rows={rows} rowKey={rowKey} />
                </td>
              )}
              {places.map(({ column, style, isHead }, at) => (
                <th
                  key={column.key}
                  scope="col"
                  data-column={at}
                  style={style}
                  className={cx(
                    headClass,
                    column.held === 'left' ? 'text-left' : alignOf(column.kind) || 'text-center',
                    column.sunken && 'bg-sunken',
                    isHead ? 'border-r border-r-edge/50 px-2' : column.held !== 'left' && 'border-r',
                    !isHead && (widths[at]! < 48 ? 'px-0.5' : 'px-1.5'),
                    style && 'sticky z-2',
                  )}
                >
                  {column.title}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map((row, y) => (
              <MatrixRow
                key={rowKey(row)}
                row={row}
                name={rowName(row)}
                places={places}
                live={rowCells(live, y)}
                cells={places.map(({ column }) => asCell(cell(row, column)))}
                ticked={ticks && (ticks.canTick?.(row) === false ? null : ticks.ticked.has(rowKey(row)))}
                cellLabel={cellLabel}
              />
            ))}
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

/** Neighbouring columns under one heading; held columns never join those that scroll. */
function groupsOf<Row>(places: readonly Place<Row>[]) {
  const groups: { from: number; count: number; group?: string; held?: string; style?: CSSProperties }[] = [];
  for (const [from, { column, style }] of places.entries()) {
    const { group, held } = column;
    const last = groups.at(-1);
    if (last && last.group === group && last.held === held) {
      last.count++;
      if (held === 'right') last.style = style;
    } else groups.push({ from, count: 1, group, held, style });
  }
  return groups;
}
