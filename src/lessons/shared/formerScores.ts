import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';

interface Score {
  mapel?: string | null;
  jenis: string | null;
}

const evaluationOf = ({ mapel, jenis }: Score) => JSON.stringify([subjectKey(mapel), plain(jenis)]);

/**
 * A class's scores with those that its students were given in the class they came from. Only evaluations that the
 * class itself has take part, under the names that it gives them: any other would ask everybody for a score that was
 * never to be given here.
 */
export function withFormerScores<Row extends Score>(own: readonly Row[], former: readonly Row[]): Row[] {
  const held = new Map(own.map(score => [evaluationOf(score), score]));
  const brought = former.flatMap(score => {
    const named = held.get(evaluationOf(score));
    return named ? [{ ...score, ...(score.mapel && { mapel: named.mapel }), jenis: named.jenis }] : [];
  });
  return [...own, ...brought];
}
