/*
 * Draws the head of the table, which stays at the top while rows scroll: column titles, and above
 * them a row of group headings if a column has a group. Both rows come from the same `places`, so
 * headings span exactly the columns below them.
 */
import type { ReactNode } from 'react';
import { cx } from './cx';
import type { Place } from './MatrixRow';
import { alignOf } from './MatrixRow';
import { groupsOf } from './matrixPlaces';

interface MatrixHeadProps<Row> {
  places: readonly Place<Row>[];
  /**
   * In pixels, by the same index as `places`; a title in a column under 48 gets narrower side
   * padding, so 47 is tight and 48 is not.
   */
  widths: readonly number[];
  /** Width of what is held at the left; a group's name stays behind it while the group passes. */
  left: number;
  groupTitle?: (group: string) => ReactNode;
  /**
   * When given, both rows begin with one more held cell; without it in the group row, each heading
   * would stand one column too far left.
   */
  tickAll?: ReactNode;
}

const HEAD =
  'border-line border-b bg-card py-1 align-bottom font-medium text-muted text-xs leading-tight data-here:bg-accent-soft data-here:text-accent-strong';

/**
 * A group's name sticks inside its own heading: with `left` at 200 it halts at 206 px, until the
 * heading's end carries it off.
 */
export function MatrixHead<Row>({ places, widths, left, groupTitle, tickAll }: MatrixHeadProps<Row>) {
  // Columns without a group then get an empty heading with neither scope nor lower border.
  const grouped = places.some(({ column }) => column.group);
  return (
    <thead className="sticky top-0 z-2">
      {grouped && (
        <tr>
          {tickAll && <td className={cx(HEAD, 'sticky left-0 z-2 border-b-0')} />}
          {groupsOf(places).map(({ from, count, group, style }) => (
            <th
              key={from}
              colSpan={count}
              scope={group ? 'colgroup' : undefined}
              style={style}
              className={cx(
                HEAD,
                'h-7 px-1.5 text-left',
                !group && 'border-b-0',
                style && 'sticky z-2',
                !!group && from > 0 && 'border-l border-l-edge',
              )}
            >
              {group && (
                <span className="sticky inline-flex items-center gap-1" style={{ left: left + 6 }}>
                  {groupTitle ? groupTitle(group) : group}
                </span>
              )}
            </th>
          ))}
        </tr>
      )}
      <tr>
        {tickAll && <td className={cx(HEAD, 'sticky left-0 z-2 p-0')}>{tickAll}</td>}
        {places.map(({ column, style, isHead }, at) => (
          <th
            key={column.key}
            scope="col"
            data-column={at}
            style={style}
            className={cx(
              HEAD,
              column.held === 'left' ? 'text-left' : alignOf(column),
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
  );
}
