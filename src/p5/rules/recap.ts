import type { ClassMark } from '../queries';
import { P5_DIMENSIONS, P5_SCALE, type P5Code } from './reference';

type Counts = Record<P5Code, number>;

export interface DimensionRecap {
  counts: Counts;
  total: number;
  /** Marks of the expected level or above. */
  reached: number;
  /** Null when nobody has been assessed. */
  percent: number | null;
}

/** How a class does in one dimension, over all projects. */
export function recapOf(
  marks: Iterable<Pick<ClassMark, 'dimensi' | 'capaian'>>,
  dimensi: string,
): DimensionRecap {
  const counts: Counts = { BB: 0, MB: 0, BSH: 0, SB: 0 };
  for (const mark of marks) {
    if (mark.dimensi === dimensi && mark.capaian in counts) counts[mark.capaian as P5Code]++;
  }
  const total = P5_SCALE.reduce((sum, { code }) => sum + counts[code], 0);
  const reached = counts.BSH + counts.SB;
  return { counts, total, reached, percent: total > 0 ? Math.round((reached / total) * 100) : null };
}

export const classRecap = (marks: readonly ClassMark[]) =>
  P5_DIMENSIONS.map(dimension => ({ dimension, ...recapOf(marks, dimension.key) }));
