import type { ScoredRow } from '@/grades/shared/bobotUtils';

/** A student's marks of one period as the database has counted them. */
interface CountedPeriod {
  tahun_ajaran: string | null;
  semester: string | null;
  kelas: string | null;
  mapel: Record<string, [macam: string, total: number | null, banyak: number][]>;
}

export interface PeriodMarks extends Omit<CountedPeriod, 'mapel'> {
  /** One for each subject and kind of evaluation. */
  rows: ScoredRow[];
}

/** What `jumlah_nilai` answers for a student, as rows to work out grades from. */
export const periodMarks = (periode: unknown): PeriodMarks[] =>
  (periode as CountedPeriod[]).map(({ mapel: subjects, ...period }) => ({
    ...period,
    rows: Object.entries(subjects).flatMap(([mapel, counted]) =>
      counted.map(([jenis, total, banyak]) => ({
        mapel,
        jenis,
        skor: banyak > 0 && total !== null ? total / banyak : null,
        banyak,
      })),
    ),
  }));
