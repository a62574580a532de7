import { groupBy } from '@/core/lib/groupBy';
import type { WorshipStudent } from './prayers';

export interface ClassAttendanceStat {
  kelas: string;
  total: number;
  hadir: number;
  persen: number;
  missing: WorshipStudent[];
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

/** One prayer of today, class by class. Among equals the first class is the best; the one that misses more, the weakest. */
export function computeClassAttendance(
  classNames: readonly string[],
  students: readonly WorshipStudent[],
  present: ReadonlySet<string>,
  excused: ReadonlySet<string>,
): SchoolAttendance {
  const byClass = groupBy(students, ({ kelas }) => kelas);
  const classes = classNames
    .map(kelas => {
      const members = byClass.get(kelas) ?? [];
      const missing = members.filter(({ nis }) => !present.has(nis) && !excused.has(nis));
      const hadir = members.filter(({ nis }) => present.has(nis)).length;
      return { kelas, total: members.length, hadir, persen: share(hadir, members.length), missing };
    })
    .filter(({ total }) => total > 0);

  let [best] = classes;
  let [weakest] = classes;
  for (const one of classes) {
    if (one.persen > best!.persen) best = one;
    const isWeaker =
      one.persen < weakest!.persen ||
      (one.persen === weakest!.persen && one.missing.length > weakest!.missing.length);
    if (isWeaker) weakest = one;
  }
  const total = classes.reduce((sum, one) => sum + one.total, 0);
  const hadir = classes.reduce((sum, one) => sum + one.hadir, 0);
  return { classes, total, hadir, persen: share(hadir, total), best, weakest };
}
