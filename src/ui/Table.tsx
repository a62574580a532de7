import type { Key, ReactNode } from 'react';
import { useState } from 'react';
import { keepInPlace } from './keepInPlace';
import { lazily } from './lazily';
import { TableCards } from './TableCards';
import { TableGrid } from './TableGrid';
import type { Ticks } from './ticks';
import { toggled } from './ticks';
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
  /** In pixels; by default as wide as its content. */
  width?: number;
  phoneWidth?: number;
  /** Stays in place sideways like the first column. It and those held before it need a width. */
  held?: boolean;
  /** Neighbours of one group stand under a common heading. */
  group?: string;
  /** The last row: sums and means. */
  foot?: ReactNode;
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
  /** Past a hundred only those near the view are drawn. */
  rows: readonly Row[];
  rowKey: (row: Row) => Key;
  onRowClick?: (row: Row) => void;
  /** What a row shows below itself once it is opened; several can be open. */
  detail?: (row: Row) => ReactNode;
  /** Opening a row closes the one that was open; what was tapped stays under the finger. */
  oneOpen?: boolean;
  ticks?: Ticks<Row>;
  /** The row's name, for those who hear its box instead of seeing it. */
  rowName?: (row: Row) => string;
  /** For rows that stand apart, such as the last one above a cut-off. */
  rowClass?: (row: Row, index: number) => string | undefined;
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

/** What both forms of the table draw from. */
export interface TableForm<Row>
  extends Omit<TableProps<Row>, 'onSort' | 'sort' | 'phone' | 'detail' | 'oneOpen'> {
  /** Opens a row's page or its detail; with `isOpen` given, the detail. */
  onRowClick?: (row: Row) => void;
  isOpen?: (row: Row) => boolean;
  detail?: (row: Row) => ReactNode;
}

const order = lazily(() => new Intl.Collator('id', { numeric: true, sensitivity: 'base' }));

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
    return way * (typeof x === 'number' && typeof y === 'number' ? x - y : order().compare(`${x}`, `${y}`));
  });
}

/** Rows of like things. The first column names the row, stays in place sideways and opens the row when it can be opened. */
export function Table<Row>(props: TableProps<Row>) {
  const { columns, rows, rowKey, phone = 'cards', sort: givenSort, onSort, detail, oneOpen } = props;
  const [ownSort, setOwnSort] = useState<Sort | null>(null);
  const [open, setOpen] = useState<ReadonlySet<Key>>(new Set());
  const isPhone = useIsPhone();
  const sort = givenSort === undefined ? ownSort : givenSort;
  const turn = (row: Row) => {
    const key = rowKey(row);
    setOpen(oneOpen && !open.has(key) ? new Set([key]) : toggled(open, key));
  };
  const form: TableForm<Row> = {
    ...props,
    rows: onSort ? rows : sorted(rows, columns, sort),
    onRowClick: detail ? turn : props.onRowClick,
    isOpen: detail && (row => open.has(rowKey(row))),
  };
  const table =
    isPhone && phone === 'cards' ? (
      <TableCards {...form} />
    ) : (
      <TableGrid {...form} isPhone={isPhone} sort={sort} onSort={onSort ?? setOwnSort} />
    );
  return oneOpen ? <div onClickCapture={keepInPlace}>{table}</div> : table;
}
