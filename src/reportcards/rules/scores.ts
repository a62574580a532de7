import type { KkmMap } from '@/core/session/sessionRecord';
import type { MapelScores } from '@/grades/shared/bobotUtils';
import { kkmForClass } from '@/grades/shared/kkm';
import type { PtsConfig } from './ptsConfig';

/** What a report card in mid-semester shows as the grade. */
export function pickNilaiPts(scores: MapelScores, sumberNilai: PtsConfig['sumberNilai']): number {
  if (sumberNilai === 'pts_murni') return scores.pts_murni ?? scores.nilai_akhir_pts;
  return sumberNilai === 'rata_rata' ? scores.rata_pts : scores.nilai_akhir_pts;
}

/** The grade of a subject on one of the two report cards, and in every list that goes with it. */
export const reportGrade = (
  scores: MapelScores,
  report: 'PTS' | 'SEMESTER',
  sumberNilai: PtsConfig['sumberNilai'],
): number => (report === 'PTS' ? pickNilaiPts(scores, sumberNilai) : scores.nilai_akhir);

export interface PassMarks {
  kkmMap: KkmMap | null | undefined;
  /** Typed for this print: wins over all others. */
  override?: number | null;
}

/** The pass mark of a subject on a report card, as everywhere; a mark for the school's kind stands for the school's. */
export function resolveKkmRapor(
  mapel: string | null | undefined,
  jenjang: string,
  kelas: string | null | undefined,
  { kkmMap, override }: PassMarks,
): number {
  const usual = kkmMap?.[jenjang] || kkmMap?.default || 0;
  return override || kkmForClass(kelas, { ...kkmMap, default: usual }, mapel?.trim());
}
