import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';

interface Score {
  nis: string | null;
  kelas: string | null;
  mapel?: string | null;
  jenis: string | null;
}

/** Whether nearly all students of a class have such a row: then it is the class's own, whatever name it had at that time. */
export const isOfWholeClass = (rows: readonly { nis: string | null }[], students: number): boolean =>
  new Set(rows.map(({ nis }) => nis)).size > Math.max(1, students * 0.75);

/** Whether an evaluation is one of the class: what fewer have was given to them alone, and no others lack it. */
export const isOfMost = (rows: readonly { nis: string | null }[], students: number): boolean =>
  new Set(rows.map(({ nis }) => nis)).size * 2 >= students;

const evaluationOf = ({ mapel, jenis }: Score) => JSON.stringify([subjectKey(mapel), plain(jenis)]);

/**
 * A class's scores with those that its students were given in the class they came from. Only evaluations that the
 * class itself has take part, under the names that it gives them: any other would ask everybody for a score that was
 * never to be given here. It has those, too, that nearly all of its `students` bring, and all those of the class that
 * nearly all of them come from: it got another name, or was divided.
 */
export function withFormerScores<Row extends Score>(
  own: readonly Row[],
  former: readonly Row[],
  students: number,
): Row[] {
  const common = [groupBy(former, ({ kelas }) => kelas), groupBy(former, evaluationOf)]
    .flatMap(groups => [...groups.values()])
    .filter(scores => isOfWholeClass(scores, students));
  const held = new Map([...common.flat(), ...own].map(score => [evaluationOf(score), score]));
  const brought = former.flatMap(score => {
    const named = held.get(evaluationOf(score));
    return named ? [{ ...score, ...(score.mapel && { mapel: named.mapel }), jenis: named.jenis }] : [];
  });
  return [...own, ...brought];
}
