import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';

const ROMAN_LEVEL = /^(XII|XI|X|IX|VIII|VII|VI|V|IV|III|II|I)(?!\p{L})/iu;

/** The level by which a school groups its classes: "Kelas XI IPA 2" is "XI", "7A" is "7", "TK B" is "TK". */
export function getKelasLevel(kelas: string | null | undefined): string {
  const name = (kelas ?? '')
    .trim()
    .replace(/^(kelas|kls)\s+/i, '')
    .trim();
  const level = ROMAN_LEVEL.exec(name)?.[0] ?? /^\d+/.exec(name)?.[0] ?? (name.split(/[.\s_/-]/)[0] || name);
  return level.toUpperCase();
}

/** The pass mark of a subject in a class: the subject's own, the class's, its level's, the school's. */
export function resolveKkm(kkmMap: KkmMap, kelas: string | null | undefined, mapel?: string | null): number {
  const names = [mapel, kelas, getKelasLevel(kelas), 'default'];
  return names.map(name => (name ? Number(kkmMap[name]) : 0)).find(mark => mark > 0) ?? DEFAULT_KKM;
}
