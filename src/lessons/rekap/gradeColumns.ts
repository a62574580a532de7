import { comparePlain } from '@/core/lib/text';
import type { SeenScore } from '@/grades/shared/gradeRows';
import { cellKey, type Edits } from '../pendingEdits';
import type { ScoreChanges, ScoreEdit } from '../scoreEdits';
import { type ClassRecapRow, type GradeRow, wholeScore } from './recapRows';

/** One evaluation of one subject, as a column of the grade matrix. */
export interface GradeColumn {
  /** "Matematika - PTS". */
  label: string;
  mapel: string | null;
  jenis: string;
  /** Of all scores in the column. */
  grades: SeenScore[];
}

/** How an evaluation is called where several subjects stand side by side. */
export const gradeLabel = ({ mapel, jenis }: Pick<GradeRow, 'mapel' | 'jenis'>, unnamed = 'Ujian'): string =>
  mapel ? `${mapel} - ${jenis || unnamed}` : jenis || unnamed;

/** The evaluations that anybody in the class has a score in, in plain order. */
export function gradeColumns(rows: readonly ClassRecapRow[], unnamed = 'Ujian'): GradeColumn[] {
  const columns = new Map<string, GradeColumn>();
  for (const grade of rows.flatMap(({ sNilai }) => sNilai)) {
    const label = gradeLabel(grade, unnamed);
    const column = columns.get(label);
    if (column) column.grades.push(grade);
    else
      columns.set(label, {
        label,
        mapel: grade.mapel?.trim() || null,
        jenis: grade.jenis?.trim() || unnamed,
        grades: [grade],
      });
  }
  return [...columns.values()].sort((a, b) => comparePlain(a.label, b.label));
}

/** A student's scores by column; of several in one column the newest counts. */
export function gradesByLabel({ sNilai }: ClassRecapRow, unnamed = 'Ujian'): Map<string, GradeRow> {
  const grades = new Map<string, GradeRow>();
  for (const grade of sNilai) {
    const label = gradeLabel(grade, unnamed);
    if (!grades.has(label)) grades.set(label, grade);
  }
  return grades;
}

export type GradeBook = ReadonlyMap<string, ReadonlyMap<string, GradeRow>>;

export const gradeBook = (rows: readonly ClassRecapRow[]): GradeBook =>
  new Map(rows.map(row => [row.nis, gradesByLabel(row)]));

/** What a cell shows: the edit, else what is stored. */
export function shownScore(
  stored: GradeRow | undefined,
  key: string,
  edits: Edits<ScoreEdit>,
): number | null {
  const edit = edits.get(key);
  if (edit !== undefined) return edit === '' ? null : edit;
  return stored ? wholeScore(stored) : null;
}

/** The mean of all that a line shows, zeros included; null for an empty line. */
export function gradeRowAverage(
  nis: string,
  columns: readonly GradeColumn[],
  book: GradeBook,
  edits: Edits<ScoreEdit>,
): number | null {
  const scores = columns.flatMap(({ label }) => {
    const stored = book.get(nis)?.get(label);
    return shownScore(stored, cellKey(edits, stored, nis, label), edits) ?? [];
  });
  return scores.length > 0 ? scores.reduce((sum, score) => sum + score, 0) / scores.length : null;
}

interface NewScore {
  nis: string;
  nama: string | null;
  column: GradeColumn;
  skor: number;
}

/** The edits of the table in sight, told apart by what they do to the stored scores. */
export function gradeChanges(
  rows: readonly ClassRecapRow[],
  columns: readonly GradeColumn[],
  edits: Edits<ScoreEdit>,
): Pick<ScoreChanges, 'removed' | 'changed'> & { added: NewScore[] } {
  const book = gradeBook(rows);
  const changes = {
    removed: [] as ScoreChanges['removed'],
    changed: [] as ScoreChanges['changed'],
    added: [] as NewScore[],
  };
  for (const { nis, nama } of rows) {
    for (const column of columns) {
      const stored = book.get(nis)?.get(column.label);
      const key = cellKey(edits, stored, nis, column.label);
      const edit = edits.get(key);
      if (edit === undefined) continue;
      // One that a colleague has filled since is new all the same: his mark isn't replaced unseen.
      const isSeen = stored?.id === key;
      if (edit === '') {
        if (isSeen) changes.removed.push({ id: stored.id, skor: stored.skor });
      } else if (isSeen) changes.changed.push({ id: stored.id, skor: edit, before: stored.skor });
      else changes.added.push({ nis, nama, column, skor: edit });
    }
  }
  return changes;
}
