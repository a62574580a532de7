import { snbpKelasKey } from './classNames';
import { comparePeriodKeys, mean, round2 } from './periods';
import { markOf, type SnbpRankedStudent } from './ranking';

/** No class in particular. */
export const ALL_CLASSES = 'Semua Kelas';

export const LEVELS = ['X', 'XI', 'XII'] as const;
export type Level = (typeof LEVELS)[number];

/** Whose marks a mean is of: all students, those of a level, or those of the class that is compared with them. */
export type Series = 'semua' | Level | 'rombel';

/** One semester across students. */
export interface SnbpTrendRow extends Record<Series, number | null> {
  key: string;
  /** "2024/2025 Ganjil" */
  semester: string;
  sumber: 'Arsip' | 'Aktif' | 'Campuran';
  /** How many students each mean is of. */
  counts: Record<Series, number>;
}

/** Means of a subject by semester, oldest first. */
export function aggregateSnbpTrend(
  students: readonly SnbpRankedStudent[],
  mapel: string,
  kelas?: string | null,
): SnbpTrendRow[] {
  const rombel = kelas && kelas !== ALL_CLASSES ? snbpKelasKey(kelas) : null;
  const periods = new Map<string, { label: string; sources: Set<string>; marks: Record<Series, number[]> }>();
  for (const student of students) {
    for (const semester of student.semesters) {
      const mark = markOf(semester, mapel);
      if (!(mark > 0)) continue;
      const period = periods.get(semester.key) ?? {
        label: semester.label,
        sources: new Set(),
        marks: { semua: [], X: [], XI: [], XII: [], rombel: [] },
      };
      periods.set(semester.key, period);
      period.sources.add(semester.sumber);
      period.marks.semua.push(mark);
      const level = semester.tingkat === 'Lainnya' ? student.tingkat : semester.tingkat;
      if (level !== 'Lainnya') period.marks[level].push(mark);
      if (rombel && [semester.kelas, student.kelasEfektif].some(name => snbpKelasKey(name) === rombel))
        period.marks.rombel.push(mark);
    }
  }
  const meanOf = (marks: readonly number[]) => (marks.length > 0 ? round2(mean(marks)) : null);
  return [...periods]
    .sort(([a], [b]) => comparePeriodKeys(a, b))
    .map(([key, { label, sources, marks }]) => ({
      key,
      semester: label,
      sumber: sources.size > 1 ? 'Campuran' : sources.has('Aktif') ? 'Aktif' : 'Arsip',
      semua: meanOf(marks.semua),
      rombel: meanOf(marks.rombel),
      X: meanOf(marks.X),
      XI: meanOf(marks.XI),
      XII: meanOf(marks.XII),
      counts: {
        semua: marks.semua.length,
        rombel: marks.rombel.length,
        X: marks.X.length,
        XI: marks.XI.length,
        XII: marks.XII.length,
      },
    }));
}

/** How a level stands now, and how far it has come since its first semester. */
export function levelStanding(rows: readonly SnbpTrendRow[], level: Level) {
  const known = rows.filter(row => row[level] !== null);
  const last = known.at(-1);
  return {
    level,
    average: last?.[level] ?? null,
    count: last?.counts[level] ?? 0,
    change: known.length > 1 ? round2(last![level]! - known[0]![level]!) : null,
  };
}
