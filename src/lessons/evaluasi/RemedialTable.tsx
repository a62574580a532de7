/*
 * Lays the scanned students out as a grid with one column per evaluation between a held name on
 * the left and a held status on the right. For each score cell showCell joins the stored score
 * from the book with any unsaved edit and derives colour and mark from the two. The table keeps no
 * scores itself: what is typed goes up through onEdit and comes back in edits. Projector and phone
 * views differ in sizes and widths, not in content.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { Badge } from '@/ui/Badge';
import { cx } from '@/ui/cx';
import { Matrix, type MatrixCell, type MatrixColumn, type MatrixEdit } from '@/ui/Matrix';
import { useMediaQuery } from '@/ui/useMediaQuery';
import { cellKey, type Edits } from '../pendingEdits';
import type { ScoreEdit } from '../scoreEdits';
import { isBelowKkm, type RemedialRow, type ScannedBook } from './remedialRows';

interface RemedialTableProps {
  rows: readonly RemedialRow[];
  evaluations: readonly string[];
  book: ScannedBook;
  kkm: number;
  edits: Edits<ScoreEdit>;
  /** Left out for those who only look on. */
  onEdit?: (edits: MatrixEdit<RemedialRow>[]) => void;
  /** Read from the back of the room. */
  isProjected: boolean;
  className: string;
}

/**
 * These keys stand in one row with the evaluations' names, and showCell tells columns apart by key
 * alone, so they must not equal the name of an evaluation.
 */
const [NAME, STATUS] = ['nama siswa', 'status siswa'];

/**
 * The coloured edge is transparent rather than absent for students without a case, which keeps all
 * names in line.
 */
function StudentName({ nama, nis, remedialCount }: RemedialRow) {
  return (
    <span
      title={nama ?? undefined}
      className={cx(
        '-ml-2 block border-l-3 py-0.5 pl-1.5',
        remedialCount > 0 ? 'border-trouble' : 'border-transparent',
      )}
    >
      <span className="line-clamp-1">{nama}</span>
      <span className="block font-normal text-muted text-xs">NIS: {nis}</span>
    </span>
  );
}

/**
 * Rests on the count of stored scores, so a typed correction doesn't turn the badge before it is
 * saved. On narrow screens the word is left to screen readers and the icon stands alone.
 */
function Status({ remedialCount }: RemedialRow) {
  const [tone, word, Icon] =
    remedialCount > 0
      ? (['trouble', 'Perhatian', TriangleAlert] as const)
      : (['good', 'Aman', CircleCheck] as const);
  return (
    <Badge tone={tone} icon={Icon}>
      <span className="max-md:sr-only">{word}</span>
    </Badge>
  );
}

/** The students of a scan with their scores, to be put right in place. */
export function RemedialTable({
  rows,
  evaluations,
  book,
  kkm,
  edits,
  onEdit,
  isProjected,
  className,
}: RemedialTableProps) {
  const isNarrow = useMediaQuery('(width < 48rem)');
  // Five evaluations get columns of 128, six get 92 unless projected. The evaluations array must
  // keep its identity between renders, or the columns are rebuilt each time.
  const columns = useMemo(
    (): MatrixColumn<RemedialRow>[] => [
      {
        key: NAME,
        title: 'Nama Siswa',
        width: isProjected ? 320 : 260,
        phoneWidth: 140,
        held: 'left',
        render: StudentName,
      },
      ...evaluations.map(jenis => ({
        key: jenis,
        title: <span className="line-clamp-3 text-ink">{jenis}</span>,
        name: jenis,
        // A few evaluations have room; many stand close.
        width: isProjected || evaluations.length < 6 ? 128 : 92,
        phoneWidth: 76,
        kind: 'number' as const,
      })),
      {
        key: STATUS,
        title: isNarrow ? <span className="sr-only">Status</span> : 'Status',
        width: isProjected ? 132 : 112,
        phoneWidth: 44,
        held: 'right',
        render: Status,
      },
    ],
    [evaluations, isProjected, isNarrow],
  );

  function showCell({ nis }: RemedialRow, { key }: MatrixColumn<RemedialRow>): MatrixCell | null {
    if (key === NAME || key === STATUS) return null;
    const stored = book.get(nis)?.get(key);
    // The key must be made by cellKey, as in remedialChanges, so that the edit shown here is the
    // one that gets saved.
    const edit = edits.get(cellKey(edits, stored, nis, key));
    // An edit of '' means the score is to be removed, and is not the same as no edit. With 60
    // stored, no edit shows 60, an edit of 80 shows 80, and '' shows an empty cell.
    const value = edit === undefined ? (stored?.skor ?? null) : edit === '' ? null : edit;
    // A student who was never to get this score has no colour while the cell is empty; any other
    // empty cell is trouble. With a mark of 75, a stored 60 edited to 80 turns good and is marked
    // changed; emptied, it is trouble and marked removed.
    return {
      value,
      tone: stored === null && value === null ? undefined : isBelowKkm(value, kkm) ? 'trouble' : 'good',
      mark: edit === undefined ? undefined : edit === '' ? 'removed' : 'changed',
    };
  }

  // Rows are known by nis, since names can be missing or shared.
  return (
    <Matrix
      label="Hasil deteksi remedial"
      rows={rows}
      rowKey={({ nis }) => nis}
      rowName={({ nama, nis }) => nama ?? nis}
      columns={columns}
      cell={showCell}
      cellLabel={({ nama }, { key }) => `Nilai ${nama} ${key}`}
      onEdit={onEdit}
      size={isProjected ? 'projector' : 'roomy'}
      className={className}
    />
  );
}
