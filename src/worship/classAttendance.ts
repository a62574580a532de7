import { groupBy } from '@/core/lib/groupBy';
import { type Away, excusedIn, presentIn, type WorshipStudent } from './prayers';

export interface ClassAttendanceStat {
  kelas: string;
  total: number;
  hadir: number;
  persen: number;
  missing: WorshipStudent[];
  /** Before anybody has noted this prayer in a class, nobody is missing from it. */
  isNoted: boolean;
}

export interface SchoolAttendance {
  classes: ClassAttendanceStat[];
  total: number;
  hadir: number;
  persen: number;
  best: ClassAttendanceStat | undefined;
  weakest: ClassAttendanceStat | undefined;
}

const share = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 100) : 0);

/**
 * One prayer of today, class by class. Of the classes that were noted, the first among equals is the best, and the one
 * that misses more the weakest. A class that misses nobody needs no attention.
 */
export function computeClassAttendance(
  classNames: readonly string[],
  students: readonly WorshipStudent[],
  noted: ReadonlyMap<string, string | null> = new Map(),
  away: Away = {},
): SchoolAttendance {
  const [present, excused] = [presentIn(noted), excusedIn(noted, away)];
  const byClass = groupBy(students, ({ kelas }) => kelas);
  const classes = classNames
    .map(kelas => {
      const members = byClass.get(kelas) ?? [];
      const isNoted = members.some(({ nis }) => noted.has(nis));
      const missing = members.filter(({ nis }) => isNoted && !present.has(nis) && !excused.has(nis));
      const hadir = members.filter(({ nis }) => present.has(nis)).length;
      return { kelas, total: members.length, hadir, persen: share(hadir, members.length), missing, isNoted };
    })
    .filter(({ total }) => total > 0);

  const compared = classes.filter(({ isNoted }) => isNoted);
  let [best] = compared;
  for (const one of compared) if (one.persen > best!.persen) best = one;
  const lacking = compared.filter(({ missing }) => missing.length > 0);
  let [weakest] = lacking;
  for (const one of lacking) {
    const isWeaker =
      one.persen < weakest!.persen ||
      (one.persen === weakest!.persen && one.missing.length > weakest!.missing.length);
    if (isWeaker) weakest = one;
  }
  const total = classes.reduce((sum, one) => sum + one.total, 0);
  const hadir = classes.reduce((sum, one) => sum + one.hadir, 0);
  return { classes, total, hadir, persen: share(hadir, total), best, weakest };
}
