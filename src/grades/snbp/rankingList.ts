import { compareNatural, plain } from '@/core/lib/text';
import type { Level } from './cohort';
import { mean, round2 } from './periods';
import type { GroupMode, SnbpRankedStudent } from './ranking';

export interface RankingFilter {
  tingkat: 'Semua' | Level;
  /** A major, or "Semua". */
  jurusan: string;
  search: string;
}

const LEVEL_ORDER = ['XII', 'XI', 'X'];

const levelRank = (groupKey: string) => {
  const at = LEVEL_ORDER.findIndex(level => groupKey.startsWith(level));
  return at < 0 ? LEVEL_ORDER.length : at;
};

/** Whether a student's name or number holds what was typed. */
export function matchesSearch(student: { nama: string; nis: string }, search: string): boolean {
  const text = plain(search);
  return student.nama.toLowerCase().includes(text) || student.nis.toLowerCase().includes(text);
}

/** Whether the list runs group after group; else by rank alone. */
const runsByGroup = ({ tingkat }: RankingFilter, mode: GroupMode): boolean =>
  tingkat === 'Semua' && mode !== 'semua';

/** The ranking as screen, workbook and paper show it: the highest level first, in it by rank. */
export function filterRanking(
  students: readonly SnbpRankedStudent[],
  filter: RankingFilter,
  mode: GroupMode,
): SnbpRankedStudent[] {
  const groups = [...new Set(students.map(({ groupKey }) => groupKey))].sort(
    (a, b) => levelRank(a) - levelRank(b) || compareNatural(a, b),
  );
  const places = new Map(groups.map((group, at) => [group, runsByGroup(filter, mode) ? at : 0]));
  return students
    .filter(
      student =>
        (filter.tingkat === 'Semua' || student.tingkat === filter.tingkat) &&
        (filter.jurusan === 'Semua' || student.jurusan === filter.jurusan) &&
        matchesSearch(student, filter.search),
    )
    .sort((a, b) => places.get(a.groupKey)! - places.get(b.groupKey)! || a.rankParalel - b.rankParalel);
}

/** Whether the list shows where each quota ends: not where groups are mixed, or most of a group is missing. */
export const cutsOff = (filter: RankingFilter, mode: GroupMode): boolean =>
  !filter.search.trim() && (runsByGroup(filter, mode) || mode !== 'jurusan' || filter.jurusan !== 'Semua');

export interface RankingSummary {
  total: number;
  scored: number;
  quota: number;
  eligible: number;
  /** The lowest score that is still inside; null when nobody is. */
  cutoff: number | null;
  average: number | null;
}

/** What a list comes to; each group counts whole, however few of it the filter leaves. */
export function summarizeRanking(list: readonly SnbpRankedStudent[]): RankingSummary {
  const groups = [...new Map(list.map(student => [student.groupKey, student])).values()];
  const scores = list.filter(student => student.isKuotaEligible).map(student => student.skorKomposit);
  return {
    total: groups.reduce((sum, { totalKelompok }) => sum + totalKelompok, 0),
    scored: list.length,
    quota: groups.reduce((sum, { kuotaKelompok }) => sum + kuotaKelompok, 0),
    eligible: scores.length,
    cutoff: scores.length > 0 ? Math.min(...scores) : null,
    average: scores.length > 0 ? round2(mean(scores)) : null,
  };
}
