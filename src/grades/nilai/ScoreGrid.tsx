/*
 * Shows a class as a table with one editable score per student. What is seen is the draft laid
 * over the stored scores, and each edit goes back to the grade book as a complete new draft. The
 * grid holds no scores itself; it only colours and marks them, tidies emptied fields on leaving,
 * and keeps the focused field in view on touch devices.
 */
import type { FocusEvent } from 'react';
import { useRef } from 'react';
import { Matrix, type MatrixCell, type MatrixColumn } from '@/ui/Matrix';
import { keepInRange, wholeScore } from './scores';
import type { GradeBook } from './useGradeBook';

interface Student {
  nis: string;
  nama: string | null;
}

const COLUMNS: MatrixColumn<Student>[] = [
  {
    key: 'nama',
    title: 'Informasi Siswa',
    width: 200,
    phoneWidth: 160,
    grows: true,
    held: 'left',
    render: ({ nis, nama }) => (
      <span className="block leading-tight max-md:text-sm">
        <span className="line-clamp-1">{nama}</span>
        <span className="font-normal text-muted text-xs">NIS: {nis}</span>
      </span>
    ),
  },
  { key: 'skor', title: 'Nilai Akhir', width: 112, phoneWidth: 88, kind: 'number' },
];

/** The keyboard of a phone has risen by then. */
const KEYBOARD_MS = 300;

/** The class with one score each, to be filled down the column. */
export function ScoreGrid({ book, students }: { book: GradeBook; students: readonly Student[] }) {
  const { draft, stored, changed, kkm, isReadOnly } = book;
  const timer = useRef(0);

  // The draft wins over the stored score. With 80 stored, 60 typed and a pass mark of 75, the cell
  // shows 60, in the failing tone and marked as changed.
  function scoreCell(nis: string): MatrixCell {
    const value = draft.scores[nis] ?? stored.get(nis) ?? null;
    const score = wholeScore(String(value ?? ''));
    const tone = score === null ? undefined : score < kkm ? 'trouble' : 'good';
    return { value, tone, mark: changed.has(nis) ? 'changed' : undefined };
  }

  // Focus events bubble in React, so one handler on the fieldset serves all cells. The timer is
  // cleared first: when focus moves on quickly, only the last field is scrolled to.
  function centre({ target }: FocusEvent) {
    clearTimeout(timer.current);
    if (!matchMedia('(pointer: coarse)').matches) return;
    timer.current = window.setTimeout(
      () => target.scrollIntoView({ block: 'center', behavior: 'smooth' }),
      KEYBOARD_MS,
    );
  }

  /** An emptied field deletes nothing: the stored score comes back, so that nobody thinks otherwise. */
  function refill() {
    // The draft is written only if an entry was dropped. Leaving a field with nothing emptied
    // therefore causes no update.
    const filled = Object.entries(draft.scores).filter(([, text]) => text);
    if (filled.length < Object.keys(draft.scores).length) book.writeScores(Object.fromEntries(filled));
  }

  // Edits are merged into the present draft, because writeScores is given the whole map here;
  // passing only the edited rows would leave out the rest. A read-only book gets no edit handler.
  return (
    <fieldset aria-label="Nilai kelas" className="min-w-0" onFocus={centre} onBlur={refill}>
      <Matrix
        label={`Nilai ${book.jenis}`}
        rows={students}
        rowKey={({ nis }) => nis}
        rowName={({ nama, nis }) => nama ?? nis}
        columns={COLUMNS}
        size="roomy"
        cell={({ nis, nama }, { key }) => (key === 'skor' ? scoreCell(nis) : nama)}
        onEdit={
          isReadOnly
            ? undefined
            : edits =>
                book.writeScores({
                  ...draft.scores,
                  ...Object.fromEntries(edits.map(({ row, text }) => [row.nis, keepInRange(text)])),
                })
        }
      />
    </fieldset>
  );
}
