import { parseJsonOr } from '@/grades/shared/eraportUtils';

/** What is left of a student's records of a closed semester. */
export interface ArchivedConduct {
  /** "Semester Ganjil 2025/2026" */
  periode: string;
  kasus: number;
  poin: number;
}

interface ArchivedPeriod {
  dibersihkan_pada?: string;
  kedisiplinan?: { total_poin?: number; jumlah_kasus?: number };
}

/** The newest first. A semester whose records still stand is told by them, not by the archive. */
export const archivedConductOf = (archive: unknown): ArchivedConduct[] =>
  Object.entries(parseJsonOr<Record<string, ArchivedPeriod | null>>(archive, {}))
    .sort(([a], [b]) => (a < b ? 1 : -1))
    .flatMap(([key, entry]) => {
      const kasus = Number(entry?.kedisiplinan?.jumlah_kasus ?? 0);
      if (!entry?.dibersihkan_pada || kasus === 0) return [];
      const [year = '', semester] = key.split('_');
      const poin = Number(entry.kedisiplinan?.total_poin ?? 0);
      return { periode: `Semester ${semester} ${year.replace('-', '/')}`, kasus, poin };
    });
