/*
 * Pins down how answers to one question are counted and graded by difficulty, and how a class's
 * scores are summed up, with the borders and the empty class included.
 */
import { expect, test } from 'vitest';
import { analyzeLjkItems, summarize } from './itemAnalysis';

const results = (...answers: (string | null)[]) =>
  answers.map(answer => ({ jawaban_siswa: answer === null ? null : { 1: answer } }));

// Two of three is 66.7, rounded to 67 and still under 75; nine of twenty is exactly 45, where
// Sedang begins.
test.each([
  [['A', 'A', 'A', 'B'], 75, 'Mudah'],
  [['A', 'A', 'B'], 67, 'Sedang'],
  [[...Array(9).fill('A'), ...Array(11).fill('B')], 45, 'Sedang'],
  [['A', 'B', 'DOUBLE'], 33, 'Sulit'],
  [[], 0, 'Sulit'],
])('%j: %i percent, %s', (answers, dayaSerapPersen, kategori) => {
  const [row] = analyzeLjkItems({ jumlah_soal: 1, kunci_jawaban: { 1: 'A' } }, results(...answers));
  expect(row).toMatchObject({ dayaSerapPersen, kategori, totalPeserta: answers.length });
});

// The question mark and both empty answers make three blanks, but only the empty ones enter
// KOSONG.
test('without a key letters are spread but neither right nor wrong; double marks stay wrong', () => {
  const answers = results('A', 'b', 'DOUBLE', '', '?', null);
  const [row] = analyzeLjkItems({ jumlah_soal: 1, kunci_jawaban: {} }, answers);
  expect(row).toMatchObject({
    kunci: '-',
    benarCount: 0,
    salahCount: 1,
    kosongCount: 3,
    distribusi: { A: 1, B: 1, C: 0, D: 0, E: 0, GANDA: 1, KOSONG: 2 },
  });
});

test('a score equal to the pass mark passes', () => {
  const scores = [70, 80, 85, 75].map(skor_akhir => ({ skor_akhir }));
  expect(summarize(scores, 75)).toEqual({
    average: 77.5,
    highest: 85,
    lowest: 70,
    passed: 3,
    below: [{ skor_akhir: 70 }],
  });
  expect(summarize([], 75)).toMatchObject({ average: 0, highest: 0, lowest: 0, passed: 0 });
});
