import { groupBy } from '@/core/lib/groupBy';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import { cellKey, type Edits } from '../pendingEdits';
import type { ScoreChanges, ScoreEdit } from '../scoreEdits';
import { isOfMost } from '../shared/formerScores';

export interface ScannedStudent {
  nis: string;
  nama: string | null;
}

export interface ScannedGrade {
  id: string;
  nis: string | null;
  jenis: string | null;
  skor: number | null;
}

/** A class's scores in one subject. */
export interface Scan {
  students: ScannedStudent[];
  grades: ScannedGrade[];
}

const evaluationOf = ({ jenis }: ScannedGrade) => jenis || 'Ujian';

export const evaluationsIn = ({ grades }: Scan): string[] =>
  uniqueSorted(grades.map(evaluationOf), comparePlain);

/** Each student's scores by evaluation; the first of several counts. Null where he was never to get one. */
export type ScannedBook = ReadonlyMap<string, ReadonlyMap<string, ScannedGrade | null>>;

export function scannedBook({ students, grades }: Scan): ScannedBook {
  const gradesOf = groupBy(grades, ({ nis }) => nis);
  // A religion or a choice is taken by some: the others have no score in it at all.
  const takers = isOfMost(grades, students.length)
    ? students
    : students.filter(({ nis }) => gradesOf.has(nis));
  const ofSome = [...groupBy(grades, evaluationOf)].flatMap(([jenis, rows]) =>
    isOfMost(rows, takers.length) ? [] : [jenis],
  );
  const all = evaluationsIn({ students, grades });
  return new Map(
    students.map(student => {
      const own = (gradesOf.get(student.nis) ?? []).toReversed();
      const never = takers.includes(student) ? ofSome : all;
      return [
        student.nis,
        new Map<string, ScannedGrade | null>([
          ...never.map(jenis => [jenis, null] as const),
          ...own.map(grade => [evaluationOf(grade), grade] as const),
        ]),
      ];
    }),
  );
}

export const isBelowKkm = (skor: number | null | undefined, kkm: number): boolean =>
  skor === null || skor === undefined || skor < kkm;

/** Whether a score is missing or too low. */
export const isCase = (grade: ScannedGrade | null | undefined, kkm: number): boolean =>
  grade !== null && isBelowKkm(grade?.skor, kkm);

export interface RemedialRow extends ScannedStudent {
  /** Evaluations with a stored score that is missing or too low. */
  remedialCount: number;
}

export const remedialRows = (
  students: readonly ScannedStudent[],
  evaluations: readonly string[],
  book: ScannedBook,
  kkm: number,
): RemedialRow[] =>
  students.map(student => ({
    ...student,
    remedialCount: evaluations.filter(jenis => isCase(book.get(student.nis)?.get(jenis), kkm)).length,
  }));

/** What the homeroom teacher is told about one student. */
export interface WaliReminderEntry extends ScannedStudent {
  missingExams: string[];
  zeroExams: string[];
  belowKkmExams: { jenis: string; skor: number }[];
}

/** The students with anything to follow up; a stored 0 is always one, whatever the pass mark. */
export function reminderEntries(
  students: readonly ScannedStudent[],
  evaluations: readonly string[],
  book: ScannedBook,
  kkm: number,
): WaliReminderEntry[] {
  const entries = students.map(({ nis, nama }) => {
    const entry: WaliReminderEntry = {
      nis,
      nama: nama || '-',
      missingExams: [],
      zeroExams: [],
      belowKkmExams: [],
    };
    for (const jenis of evaluations) {
      const grade = book.get(nis)?.get(jenis);
      if (grade === null) continue;
      const skor = grade?.skor ?? null;
      if (skor === null) entry.missingExams.push(jenis);
      else if (skor === 0) entry.zeroExams.push(jenis);
      else if (skor < kkm) entry.belowKkmExams.push({ jenis, skor });
    }
    return entry;
  });
  return entries.filter(
    ({ missingExams, zeroExams, belowKkmExams }) =>
      missingExams.length + zeroExams.length + belowKkmExams.length > 0,
  );
}

type NewScore = ScannedStudent & { jenis: string; skor: number };

/** All edits of the scan, those of evaluations that the filter hides included. */
export function remedialChanges(
  students: readonly ScannedStudent[],
  evaluations: readonly string[],
  book: ScannedBook,
  edits: Edits<ScoreEdit>,
): Pick<ScoreChanges, 'removed' | 'changed'> & { added: NewScore[] } {
  const changes = {
    removed: [] as ScoreChanges['removed'],
    changed: [] as ScoreChanges['changed'],
    added: [] as NewScore[],
  };
  for (const { nis, nama } of students) {
    for (const jenis of evaluations) {
      const stored = book.get(nis)?.get(jenis);
      const key = cellKey(edits, stored, nis, jenis);
      const edit = edits.get(key);
      if (edit === undefined) continue;
      // One that a colleague has filled since is new all the same: his mark isn't replaced unseen.
      const isSeen = stored?.id === key;
      if (edit !== '' && !isSeen) changes.added.push({ nis, nama, jenis, skor: edit });
      else if (edit !== '') changes.changed.push({ id: stored!.id, skor: edit, before: stored!.skor });
      else if (isSeen) changes.removed.push({ id: stored.id, skor: stored.skor });
    }
  }
  return changes;
}
