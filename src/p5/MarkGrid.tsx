/*
 * Lays out a class as a table, one row per student and one MarkCell per dimension. It keeps no
 * state: each cell finds its mark in the shared map through markKey, and taps and note requests
 * pass straight up to the caller.
 */
import { cx } from '@/ui/cx';
import { MarkCell } from './MarkCell';
import type { NotedCell } from './NoteDialog';
import { type CellMark, type MarksMap, markKey, type P5Project } from './rules/capaian';
import { P5_DIMENSIONS } from './rules/reference';

/**
 * What the grid needs to draw and report. The students may already be narrowed by a search, so the
 * number in the first column is the place in the view, not in the class.
 */
export interface MarksProps {
  students: readonly { nis: string; nama: string }[];
  marks: MarksMap;
  project: P5Project;
  onMark: (cell: CellMark) => void;
  onNote: (cell: NotedCell) => void;
}

/**
 * The opaque background hides rows that scroll beneath. The two corner heads raise this z-1 to 2,
 * as they must cover both the other heads and the fixed columns.
 */
const HEAD = 'sticky top-0 z-1 border-line border-b bg-card px-1.5 py-2.5 text-left font-semibold';

/** All six dimensions beside the name, which stays in place like the heads. */
export function MarkGrid({ students, marks, project, onMark, onNote }: MarksProps) {
  // The name column sticks at left-9 because the number column is w-9 wide; change both together,
  // or they overlap or leave a gap. Borders are separate since collapsed ones do not travel with
  // sticky cells.
  return (
    <div className="max-h-[calc(100dvh-9rem)] overflow-auto overscroll-contain rounded-card border border-line bg-card">
      <table className="w-full border-separate border-spacing-0 text-sm">
        <thead>
          <tr>
            <th className={cx(HEAD, 'left-0 z-2! w-9 min-w-9 pl-3')}>No</th>
            <th className={cx(HEAD, 'left-9 z-2! w-42 min-w-42 border-r')}>Peserta Didik</th>
            {P5_DIMENSIONS.map(({ key, shortLabel, colour }) => (
              <th key={key} className={cx(HEAD, 'min-w-38')}>
                <span aria-hidden className={cx('mr-1.5 inline-block size-2.5 rounded-full', colour)} />
                {shortLabel}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="[&>tr:last-child>*]:border-b-0">
          {students.map(({ nis, nama }, at) => (
            <tr key={nis} className="*:border-line *:border-b *:px-1.5 *:py-2 *:align-top">
              <td className="sticky left-0 z-1 bg-card pl-3! text-muted tabular-nums">{at + 1}</td>
              <th scope="row" className="sticky left-9 z-1 border-r bg-card text-left font-medium">
                <span className="line-clamp-3 break-words leading-snug">{nama}</span>
                <span className="font-normal text-muted text-xs">NIS: {nis}</span>
              </th>
              {P5_DIMENSIONS.map(dimension => (
                <td key={dimension.key}>
                  <MarkCell
                    nis={nis}
                    nama={nama}
                    dimension={dimension}
                    elements={project.target_elemen[dimension.key]}
                    mark={marks[markKey(nis, dimension.key)]}
                    onMark={onMark}
                    onNote={onNote}
                    compact
                  />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
