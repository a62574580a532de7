/*
 * Reduces class names, which may be missing, to a comparison key, a level or a major.
 */
import { gradeOfClass } from '@/core/lib/classNames';

export type Tingkat = 'X' | 'XI' | 'XII' | 'Lainnya';

/** What classes are compared by: "Kelas XII IPA 1" and "xii ipa 1" are one. */
export const snbpKelasKey = (kelas: string | null | undefined): string =>
  (kelas ?? '')
    .trim()
    .replace(/^(kelas|kls)\s+/i, '')
    .trim()
    .toLowerCase();

const LEVELS: Record<number, Tingkat> = { 10: 'X', 11: 'XI', 12: 'XII' };

/**
 * An unknown grade becomes 0, which LEVELS lacks, and so ends as "Lainnya".
 */
export const levelOfClass = (kelas: string | null | undefined): Tingkat =>
  LEVELS[gradeOfClass(kelas) ?? 0] ?? 'Lainnya';

/**
 * The first match wins. Whole words count, so "MIPA" needs its own alternative beside "IPA".
 */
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
