import { parseJsonOr } from '../shared/eraportUtils';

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

const cleaned = (names: readonly unknown[]) =>
  names.flatMap(name => (typeof name === 'string' && name.trim() ? [name.trim()] : []));

/** The school's own names: a list, its JSON, or text with commas. */
export function readSchoolNames(stored: unknown): string[] {
  const names = parseJsonOr<unknown>(stored, null);
  if (Array.isArray(names)) return cleaned(names);
  return typeof stored === 'string' ? cleaned(stored.split(',')) : [];
}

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
  !name || own.includes(name) || DEFAULT_EVALUASI_OPTS.includes(name) ? own : [...own, name];
