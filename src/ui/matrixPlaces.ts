/*
 * Turns the columns of a table into what its cells need to be drawn: sticky offsets, class names
 * and whether one can write in them. placeColumns first drops the columns hidden on phones, so the
 * widths, offsets and borders that follow are reckoned from the visible ones alone. groupsOf takes
 * such places and merges neighbours under shared headings, reusing their styles. Both rely on the
 * order of the columns, since an offset is the sum of the held widths nearer to the edge.
 */
import type { CSSProperties } from 'react';
import { cx } from './cx';
import type { MatrixColumn, Place } from './MatrixRow';
import { alignOf } from './MatrixRow';

export const TICK_WIDTH = 40;

/** Works out where each column stands; held ones need to know the width of those beside them. */
export function placeColumns<Row>(
  all: readonly MatrixColumn<Row>[],
  { start, isPhone, canWrite }: { start: number; isPhone: boolean; canWrite: boolean },
) {
  const columns = all.filter(column => !isPhone || column.phone !== 'hide');
  // A phoneWidth of 0 counts as none and falls back to width.
  const widthOf = (column: MatrixColumn<Row>) => (isPhone && column.phoneWidth) || column.width;
  const sum = (some: readonly MatrixColumn<Row>[]) =>
    some.reduce((total, column) => total + widthOf(column), 0);
  const isLeft = (column: MatrixColumn<Row>) => column.held === 'left';
  // On phones nothing sticks to the right: such columns scroll with the rest, and the returned
  // right is 0.
  const isRight = (column: MatrixColumn<Row>) => column.held === 'right' && !isPhone;
  const isNarrow = (column: MatrixColumn<Row>) => widthOf(column) < 48;
  // Undefined when no visible column is held left; then no place is the head.
  const head = columns.findLast(isLeft);
  const places = columns.map((column, at): Place<Row> => {
    const before = columns[at - 1];
    const isHead = column === head;
    const style: CSSProperties = {};
    // With a start of 40 and left-held columns of 100 and 60, these stand at 40 and 140, and the
    // returned left is 200.
    if (isLeft(column)) style.left = start + sum(columns.slice(0, at).filter(isLeft));
    // Counted from the other edge, so by the columns behind it: of two that are 50 and 70 wide,
    // the first gets 70 and the last 0.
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
              isLeft(column) ? 'text-muted text-xs' : alignOf(column),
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

/** Neighbouring columns under one heading; held columns never join those that scroll. */
export function groupsOf<Row>(places: readonly Place<Row>[]) {
  const groups: { from: number; count: number; group?: string; held?: string; style?: CSSProperties }[] = [];
  for (const [from, { column, style }] of places.entries()) {
    const { group, held } = column;
    const last = groups.at(-1);
    // Neighbours that both lack a group join as well, as undefined equals undefined.
    if (last && last.group === group && last.held === held) {
      last.count++;
      // A heading on the right must end where its last column ends, so it takes over that one's
      // smaller offset. On the left the first column's offset already fits.
      if (held === 'right') last.style = style;
    } else groups.push({ from, count: 1, group, held, style });
  }
  return groups;
}
