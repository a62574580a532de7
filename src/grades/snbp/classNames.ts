export type Tingkat = 'X' | 'XI' | 'XII' | 'Lainnya';

const withoutPrefix = (kelas: string | null | undefined) =>
  (kelas ?? '')
    .trim()
    .replace(/^(kelas|kls)\s+/i, '')
    .trim();

/** What classes are compared by: "Kelas XII IPA 1" and "xii ipa 1" are one. */
export const snbpKelasKey = (kelas: string | null | undefined): string => withoutPrefix(kelas).toLowerCase();

const LEVELS = new Map<string, Tingkat>([
  ['XII', 'XII'],
  ['12', 'XII'],
  ['XI', 'XI'],
  ['11', 'XI'],
  ['X', 'X'],
  ['10', 'X'],
]);

/** The level that stands apart at the beginning of a class name: "XI IPS 2" has one, "XIIPA" and "10A" have none. */
export const levelOfClass = (kelas: string | null | undefined): Tingkat =>
  LEVELS.get(/^(?:XII|XI|X|12|11|10)(?![\p{L}\d])/u.exec(withoutPrefix(kelas).toUpperCase())?.[0] ?? '') ??
  'Lainnya';

const MAJORS: readonly (readonly [string, RegExp])[] = [
  ['IPA', /\b(MIPA|IPA)\b/],
  ['IPS', /\bIPS\b/],
  ['AGAMA', /\b(AGAMA|IIK|KEAGAMAAN|PK)\b/],
  ['BAHASA', /\b(BAHASA|IBB)\b/],
];

export function majorOfClass(kelas: string | null | undefined): string {
  const name = (kelas ?? '').toUpperCase();
  return MAJORS.find(([, word]) => word.test(name))?.[0] ?? 'Umum';
}

const ALUMNI = /^\s*(lulus|alumni)\s*$/i;

/** Graduates are marked by their status, or by what stands in place of their class. */
export const isAlumniStudent = ({
  kelas,
  status,
}: {
  kelas?: string | null;
  status?: string | null;
}): boolean => ALUMNI.test(kelas ?? '') || ALUMNI.test(status ?? '');
