/*
 * Turns the stored answers of a class into one row of counts per question, and its scores into an
 * average, extremes and a pass count. Both work on the lists they are given and keep no state. The
 * questions are numbered from 1, as the key and the answers are, and each is counted over all
 * sheets before its difficulty follows from the share of right answers.
 */
import type { AnswerSheetExam, AnswerSheetResult } from './exam';

export type ItemCategory = 'Mudah' | 'Sedang' | 'Sulit';

/** How a class has answered one question. */
export interface ItemAnalysisRow {
  nomor: number;
  /** "-" when the question has no right answer. */
  kunci: string;
  benarCount: number;
  salahCount: number;
  /**
   * Also counts answers that can't be read as a letter, which the spread leaves out.
   */
  kosongCount: number;
  totalPeserta: number;
  dayaSerapPersen: number;
  distribusi: Record<'A' | 'B' | 'C' | 'D' | 'E' | 'KOSONG' | 'GANDA', number>;
  kategori: ItemCategory;
}

/**
 * The share comes in rounded: 25 right of 56 is 44.6, becomes 45 and so counts as Sedang.
 */
const categoryOf = (share: number): ItemCategory =>
  share >= 75 ? 'Mudah' : share >= 45 ? 'Sedang' : 'Sulit';

export function analyzeLjkItems(
  exam: Pick<AnswerSheetExam, 'jumlah_soal' | 'kunci_jawaban'>,
  results: readonly Pick<AnswerSheetResult, 'jawaban_siswa'>[],
): ItemAnalysisRow[] {
  const key = (exam.kunci_jawaban ?? {}) as Record<string, string>;
  return Array.from({ length: exam.jumlah_soal }, (_, at) => {
    const nomor = at + 1;
    const kunci = key[nomor] || '-';
    const distribusi = { A: 0, B: 0, C: 0, D: 0, E: 0, KOSONG: 0, GANDA: 0 };
    let [benarCount, salahCount, kosongCount] = [0, 0, 0];
    for (const { jawaban_siswa } of results) {
      const answer = String((jawaban_siswa as Record<string, unknown> | null)?.[nomor] ?? '').toUpperCase();
      // A double mark is wrong even where the question has no key; a single letter is then neither
      // right nor wrong.
      if (answer === 'DOUBLE') {
        distribusi.GANDA++;
        salahCount++;
      } else if (/^[A-E]$/.test(answer)) {
        distribusi[answer as 'A']++;
        if (answer === kunci) benarCount++;
        else if (kunci !== '-') salahCount++;
      } else {
        if (!answer) distribusi.KOSONG++;
        kosongCount++;
      }
    }
    const totalPeserta = results.length;
    // Blank and double answers stay in the divisor, so they lower the share.
    const dayaSerapPersen = totalPeserta > 0 ? Math.round((benarCount / totalPeserta) * 100) : 0;
    return {
      nomor,
      kunci,
      benarCount,
      salahCount,
      kosongCount,
      totalPeserta,
      dayaSerapPersen,
      distribusi,
      kategori: categoryOf(dayaSerapPersen),
    };
  });
}

/** One decimal, halves upwards. */
export const meanOf = (scores: readonly number[]) =>
  scores.length > 0
    ? Math.round((scores.reduce((sum, score) => sum + score, 0) / scores.length) * 10) / 10
    : 0;

/** How a class did on the whole. */
export function summarize<Result extends Pick<AnswerSheetResult, 'skor_akhir'>>(
  results: readonly Result[],
  kkm: number,
) {
  // A score that is no number counts as 0 and pulls the average down.
  const scores = results.map(({ skor_akhir }) => Number(skor_akhir) || 0);
  const below = results.filter((_, at) => scores[at]! < kkm);
  return {
    average: meanOf(scores),
    highest: scores.length > 0 ? Math.max(...scores) : 0,
    lowest: scores.length > 0 ? Math.min(...scores) : 0,
    passed: results.length - below.length,
    below,
  };
}
