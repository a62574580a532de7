/*
 * Provides the scrolling table that the timetable grids fill with their rows. Column heads stick
 * to the top and row heads to the left. The column count and width go into CSS variables, from
 * which the table works out its least width. After each render the table element is handed to
 * keepOneTabStop.
 */
import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { Card } from '@/ui/Card';
import { keepOneTabStop } from './gridKeys';

interface GridFrameProps {
  title: string;
  note: string;
  /** Above the rows' names. */
  corner: string;
  /**
   * Used as React keys as well, so the names must differ from one another.
   */
  columns: readonly string[];
  /** In pixels, from tablets on. */
  columnWidth: number;
  children: ReactNode;
}

/** A timetable of its own: its first column and its heads stay while the rest scrolls. */
export function GridFrame({ title, note, corner, columns, columnWidth, children }: GridFrameProps) {
  const grid = useRef<HTMLTableElement>(null);
  // There is no dependency list on purpose: the rows come in as children and may change with any
  // render of the frame, so the table has to be gone over again each time.
  useEffect(() => {
    if (grid.current) keepOneTabStop(grid.current);
  });
  // The cast is needed because CSSProperties does not know custom properties. From the md
  // breakpoint on, twelve columns of 100 pixels and a head of 4.25rem, 68 pixels at the usual root
  // size, give a least width of 1268 pixels. Below it the columns are 7rem wide and columnWidth
  // has no effect.
  const sizes = { '--cells': columns.length, '--wide': `${columnWidth}px` } as CSSProperties;
  return (
    <Card flush title={title} note={note}>
      <div
        data-grid
        className="max-h-[85dvh] snap-x snap-proximity scroll-pl-14 overflow-auto border-line border-t md:snap-none"
      >
        <table
          ref={grid}
          aria-label={title}
          style={sizes}
          className="w-full min-w-[calc(var(--head)+var(--cells)*var(--cell))] table-fixed border-separate border-spacing-0 [--cell:7rem] [--head:3.5rem] md:[--cell:var(--wide)] md:[--head:4.25rem]"
        >
          <colgroup>
            <col className="w-(--head)" />
            {columns.map(name => (
              <col key={name} />
            ))}
          </colgroup>
          <thead>
            <tr>
              <th className="sticky top-0 left-0 z-2 border-line border-r border-b bg-sunken px-1 py-2 font-medium text-muted text-xs">
                {corner}
              </th>
              {columns.map(name => (
                <th
                  key={name}
                  scope="col"
                  className="sticky top-0 z-1 snap-start truncate border-line border-b bg-sunken px-1.5 py-2 text-left font-semibold text-sm"
                >
                  {name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>{children}</tbody>
        </table>
      </div>
    </Card>
  );
}

/** The name of a row: a period or a day. */
export function RowHead({ children }: { children: ReactNode }) {
  // Sticks to the left with a solid background, so that cells scroll away beneath it. Its z-index
  // is below that of the corner, which has to cover both the row heads and the column heads.
  return (
    <th
      scope="row"
      className="sticky left-0 z-1 border-line border-r bg-card px-1 text-center align-middle font-semibold text-sm leading-tight max-md:text-xs"
    >
      {children}
    </th>
  );
}
