import type { CSSProperties, ReactNode } from 'react';
import { memo, useLayoutEffect, useRef, useState } from 'react';
import { Checkbox } from './Checkbox';
import type { CellKind } from './cellText';
import { showCell } from './cellText';
import { cx } from './cx';

export interface MatrixColumn<Row> {
  key: string;
  title: ReactNode;
  /** Read aloud with the row's name; the title serves when it is plain text. */
  name?: string;
  /** In pixels. */
  width: number;
  phoneWidth?: number;
  /** Takes the room that the table has left over; only the column that names the row. */
  grows?: boolean;
  /** What people write into the column; without it the column only shows. */
  kind?: CellKind;
  /** For `kind="letter"`, in the order in which Space goes through them. */
  letters?: readonly string[];
  /** For figures that only show: right-aligned. */
  numeric?: boolean;
  /** Stays in place sideways; `right` only from 768 px, where there is room for it. The last one at the left names the row. */
  held?: 'left' | 'right';
  phone?: 'hide';
  /** Neighbours of one group stand under a common heading. */
  group?: string;
  /** A day without lessons and the like. */
  sunken?: boolean;
  /** In place of the cell's own text; drawn again only when the row or one of its cells has changed. */
  render?: (row: Row) => ReactNode;
}

export interface MatrixCell {
  value: string | number | null;
  /** What the value means. The usual needs none. */
  tone?: keyof typeof TONE;
  /** Not saved yet; `removed` when saving will delete what is stored. */
  mark?: 'changed' | 'removed';
  /** Why the value can't stay. */
  error?: string;
  /** Nobody writes here. */
  locked?: boolean;
}

const TONE = {
  good: 'text-good',
  trouble: 'bg-trouble-soft! font-semibold text-trouble',
  attention: 'bg-attention-soft! text-attention',
  info: 'bg-info-soft! text-info',
  care: 'bg-care-soft! text-care',
  faint: 'text-faint',
  strong: 'font-semibold',
};

const MARK = {
  changed: 'shadow-[inset_0_0_0_2px_var(--color-unsaved)] after:bg-unsaved',
  removed: 'shadow-[inset_0_0_0_2px_var(--color-trouble)] after:bg-trouble',
};
const DOT =
  'after:pointer-events-none after:absolute after:top-0 after:right-0 after:size-1.5 after:rounded-bl-sm';

const ALIGN: Record<CellKind, string> = {
  number: 'text-right',
  amount: 'text-right',
  letter: 'text-center',
  text: 'text-left',
};

/** How a column stands in the table; worked out once for all rows. */
export interface Place<Row> {
  column: MatrixColumn<Row>;
  className: string;
  style?: CSSProperties;
  /** Names the row. */
  isHead: boolean;
  /** Holds fields rather than text. */
  isOpen: boolean;
}

interface MatrixRowProps<Row> {
  row: Row;
  name: string;
  places: readonly Place<Row>[];
  cells: readonly (MatrixCell | null)[];
  /** How many columns are drawn yet. */
  upTo: number;
  /** Between these columns, and in this one, cells are fields. */
  live: { left: number; right: number; here?: number };
  /** Undefined when rows can't be ticked, null when this one can't. */
  ticked?: boolean | null;
  cellLabel?: (row: Row, column: MatrixColumn<Row>) => string;
  /** Writes a newer value into a field, which somebody may have entered. */
  refresh: (field: HTMLInputElement, text: string) => void;
}

const drawnWith = new WeakMap<HTMLInputElement, string>();

/** One line of a `Matrix`, whose head tells what must hold here. */
function Row<Row>({ row, name, places, cells, upTo, live, ticked, cellLabel, refresh }: MatrixRowProps<Row>) {
  const line = useRef<HTMLTableRowElement>(null);
  useLayoutEffect(() => {
    for (const field of line.current!.querySelectorAll<HTMLInputElement>('input[data-cell]')) {
      // A row drawn for another reason may still lack what was typed a moment ago.
      if (drawnWith.get(field) === field.defaultValue) continue;
      drawnWith.set(field, field.defaultValue);
      refresh(field, field.defaultValue);
    }
  });
  // The same element tells React to pass a cell by; as components of their own, cells would take twice as long to mount.
  const [kept] = useState(() => new Map<Place<Row>, Kept<Row>>());
  const draw = (place: Place<Row>, at: number) => {
    const cell = cells[at]!;
    const isLive = (at >= live.left && at < live.right) || at === live.here;
    const old = kept.get(place);
    const isSame =
      old && old.row === row && old.name === name && old.isLive === isLive && sameCell(old.cell, cell);
    if (isSame && !place.column.render) return old.drawn;
    const drawn = drawCell({ row, name, place, cell, isLive, cellLabel });
    kept.set(place, { row, name, cell, isLive, drawn });
    return drawn;
  };
  return (
    // A layer of its own each: a keystroke would repaint them all. What hangs out of a cell covers the next row.
    <tr ref={line} className="group/row relative z-0 focus-within:z-1">
      {ticked !== undefined && (
        <td className="sticky left-0 z-1 border-line border-b bg-card p-0">
          <Checkbox
            aria-label={`Pilih ${name}`}
            checked={ticked === true}
            disabled={ticked === null}
            onChange={() => {}}
            className="h-(--row) min-h-0! items-center! justify-center py-0!"
          />
        </td>
      )}
      {places.slice(0, upTo).map(draw)}
    </tr>
  );
}

interface Kept<Row> {
  row: Row;
  name: string;
  cell: MatrixCell | null;
  isLive: boolean;
  drawn: ReactNode;
}

interface Drawing<Row> extends Pick<MatrixRowProps<Row>, 'row' | 'name' | 'cellLabel'> {
  place: Place<Row>;
  cell: MatrixCell | null;
  isLive: boolean;
}

function drawCell<Row>({ row, name, place, cell, isLive, cellLabel }: Drawing<Row>) {
  const { column, className, style, isHead, isOpen } = place;
  if (isHead)
    return (
      <th key={column.key} scope="row" className={className} style={style}>
        {column.render ? column.render(row) : (cell?.value ?? name)}
      </th>
    );
  const text = showCell(column.kind, cell?.value ?? null);
  const ring = cell?.error ? 'removed' : cell?.mark;
  const look = cell && (cell.tone || ring);
  const face = look
    ? cx(
        className,
        !column.held && 'relative',
        cell.tone && TONE[cell.tone],
        ring && cx(DOT, MARK[ring]),
        cell.error && 'text-trouble',
      )
    : className;
  if (!column.kind || !isOpen || cell?.locked)
    return (
      <td key={column.key} className={isOpen ? cx(face, 'bg-sunken! px-1.5 text-muted') : face} style={style}>
        {column.render ? column.render(row) : text}
      </td>
    );
  if (!isLive)
    return (
      <td
        key={column.key}
        data-open=""
        className={cx(face, 'px-1.5', !text && 'text-faint/70')}
        style={style}
      >
        {text || blank(column.kind)}
      </td>
    );
  return (
    <td key={column.key} data-open="" className={face} style={style}>
      <input
        data-cell=""
        defaultValue={text}
        aria-label={cellLabel ? cellLabel(row, column) : `${name}, ${columnName(column)}`}
        aria-invalid={cell?.error ? true : undefined}
        aria-description={cell?.error || (cell?.mark && MARK_WORDS[cell.mark])}
        placeholder={blank(column.kind)}
        autoComplete="off"
        enterKeyHint="next"
        inputMode={MODE[column.kind]}
        className={FIELD[column.kind]}
      />
      {cell?.error && (
        <span
          aria-hidden="true"
          className="absolute top-full right-0 z-2 hidden w-max max-w-56 whitespace-normal rounded-control bg-trouble px-2 py-1 text-left font-normal text-white text-xs peer-focus:block"
        >
          {cell.error}
        </span>
      )}
    </td>
  );
}

const MARK_WORDS = { changed: 'Belum disimpan', removed: 'Akan dihapus saat disimpan' };

const blank = (kind: CellKind) => (kind === 'number' || kind === 'amount' ? '-' : undefined);

const MODE = { number: 'decimal', amount: 'numeric', text: undefined, letter: 'none' } as const;

// Contained, or each keystroke would lay out the whole table again.
const BASE =
  'peer block h-(--row) w-full min-w-0 contain-strict rounded-none bg-transparent px-1.5 tabular-nums outline-none placeholder:text-faint/70 ' +
  'focus:bg-card focus:shadow-[inset_0_0_0_2px_var(--color-accent)]';
const FIELD = Object.fromEntries(
  Object.entries(ALIGN).map(([kind, align]) => [kind, `${BASE} ${align}`]),
) as Record<CellKind, string>;

export const alignOf = <Row,>({ kind, numeric }: MatrixColumn<Row>) =>
  kind ? ALIGN[kind] : numeric ? 'text-right' : 'text-center';

const columnName = <Row,>(column: MatrixColumn<Row>) =>
  column.name ?? (typeof column.title === 'string' ? column.title : '');

function sameCell(a: MatrixCell | null, b: MatrixCell | null): boolean {
  if (a === b) return true;
  return (
    a?.value === b?.value &&
    a?.tone === b?.tone &&
    a?.mark === b?.mark &&
    a?.error === b?.error &&
    a?.locked === b?.locked
  );
}

/** Drawn again only when something in it has changed: a keystroke must not cost the other 39 rows. */
export const MatrixRow = memo(
  Row,
  (old, now) =>
    old.row === now.row &&
    old.places === now.places &&
    old.name === now.name &&
    old.ticked === now.ticked &&
    old.upTo === now.upTo &&
    old.live.left === now.live.left &&
    old.live.right === now.live.right &&
    old.live.here === now.live.here &&
    (old.cells === now.cells || old.cells.every((cell, at) => sameCell(cell, now.cells[at]!))),
) as typeof Row;
