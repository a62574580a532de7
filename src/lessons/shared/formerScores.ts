import { getActiveTahunAjaran } from '@/core/lib/period';
import { readSession } from '@/core/session/sessionRecord';

/**
 * Scores and days follow a student into a new class within the running year; earlier ones belong to the class of that time.
 */
export const followsStudent = ({ tahun_ajaran }: { tahun_ajaran: string }): boolean =>
  tahun_ajaran === getActiveTahunAjaran(readSession());

interface Score {
  mapel?: string | null;
  jenis: string | null;
}

const evaluationOf = ({ mapel, jenis }: Score) => JSON.stringify([mapel, jenis]);

/**
 * A class's scores with those that its students were given in the class they came from. Only evaluations that the
 * class itself has take part: any other would ask everybody for a score that was never to be given here.
 */
export function withFormerScores<Row extends Score>(own: readonly Row[], former: readonly Row[]): Row[] {
  const held = new Set(own.map(evaluationOf));
  return [...own, ...former.filter(score => held.has(evaluationOf(score)))];
}
