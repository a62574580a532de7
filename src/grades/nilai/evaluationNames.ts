import { isSameName } from './savedEvaluations';

export const DEFAULT_EVALUASI_OPTS: readonly string[] = [
  'Tugas Harian',
  'Tugas Kelompok',
  'Kuis / Latihan',
  'Ulangan Harian (UH)',
  'PTS (Tengah Semester)',
  'PAS (Akhir Semester)',
  'Ujian Praktik',
  'Ujian Sekolah',
  'Proyek',
  'Sikap / Afektif',
];

/** The names to offer. A school's list replaces the usual ten; the teacher's own are there in any case. */
export function evaluationChoices(
  school: readonly string[],
  own: readonly string[],
  hidden: readonly string[],
): string[] {
  const names = school.length > 0 ? [...school, ...own] : [...own, ...DEFAULT_EVALUASI_OPTS];
  return [...new Set(names)].filter(name => !hidden.includes(name));
}

/** The teacher's own names with one more, unless it is known already. */
export const withName = (own: readonly string[], name: string): readonly string[] =>
  !name || [...own, ...DEFAULT_EVALUASI_OPTS].some(known => isSameName(known, name)) ? own : [...own, name];
