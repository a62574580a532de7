/*
 * Merges a student's late days and conduct records into one list of months, each with its entries
 * and points. Both inputs are grouped by the key from monthOf, and the keys of the two groupings
 * are then joined, so a month appears if either has something in it.
 */
import { groupBy } from '@/core/lib/groupBy';
import { LATE_POINTS } from '@/discipline/shared/points';
import type { ConductItem, LateDay } from '../classData';
import { monthOf } from '../roomDates';

export interface ConductMonth {
  key: string;
  label: string;
  late: LateDay[];
  conduct: ConductItem[];
  points: number;
}

/** A student's late days and conduct history by month, oldest first; what has no date stands last. */
export function conductMonths(late: readonly LateDay[], conduct: readonly ConductItem[]): ConductMonth[] {
  const lateIn = groupBy(late, ({ tanggal }) => monthOf(tanggal).key);
  const conductIn = groupBy(conduct, ({ tanggal }) => monthOf(tanggal).key);
  return [...new Set([...lateIn.keys(), ...conductIn.keys()])].sort().map(key => {
    const own = { late: lateIn.get(key) ?? [], conduct: conductIn.get(key) ?? [] };
    // Late days carry no points of their own and are priced below: records of 10 and 5 with 3 late
    // days give 15 plus 3 times LATE_POINTS.
    const points = own.conduct.reduce((sum, { poin }) => sum + poin, 0);
    return { key, label: monthOf(`${key}-01`).label, ...own, points: points + own.late.length * LATE_POINTS };
  });
}
