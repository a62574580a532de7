import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';
import type { MapelScores } from '@/grades/shared/bobotUtils';
import { gradeInName } from '@/grades/shared/jenjangRaporUtils';
import type { PtsConfig } from '@/grades/shared/ptsConfig';

/** What a report card in mid-semester shows as the grade. */
export function pickNilaiPts(scores: MapelScores, sumberNilai: PtsConfig['sumberNilai']): number {
  if (sumberNilai === 'pts_murni') return scores.pts_murni ?? scores.nilai_akhir_pts;
  return sumberNilai === 'rata_rata' ? scores.rata_pts : scores.nilai_akhir_pts;
}

const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'];

/** The level of a class in both spellings, as schools name their pass marks by either; empty when the name tells none. */
export function parseKelasLevel(kelas: string | null | undefined): { roman: string; num: string } {
  const grade = gradeInName(kelas);
  return grade ? { roman: ROMAN[grade - 1]!, num: String(grade) } : { roman: '', num: '' };
}

export interface PassMarks {
  kkmMap: KkmMap | null | undefined;
  /** Typed for this print: wins over all others. */
  override?: number | null;
}

/** The pass mark of a subject on a report card: the subject's own, the class's, its level's, the school's. */
export function resolveKkmRapor(
  mapel: string | null | undefined,
  jenjang: string,
  kelas: string | null | undefined,
  { kkmMap, override }: PassMarks,
): number {
  const { roman, num } = parseKelasLevel(kelas);
  const plain = kelas?.replace(/^(kelas|kls)\s+/i, '').trim();
  const names = [mapel?.trim(), kelas, plain, roman, num, jenjang, 'default'];
  const marks = [override, ...names.map(name => (name ? kkmMap?.[name] : null))];
  return marks.map(Number).find(mark => mark > 0) ?? DEFAULT_KKM;
}
