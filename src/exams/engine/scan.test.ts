import { expect, it } from 'vitest';
import { analyzeWithRotation, rotateCanvasQuarterTurns } from './orientation';
import { scanAnswerSheet } from './scan';
import { compareReading, DIFFICULTIES, specimen } from './testing/difficulties';
import { photograph } from './testing/photograph';
import { randomFrom } from './testing/random';
import { drawOwnSheet, type Mark } from './testing/sheets';

// All kinds of pictures, and many of each, are read by `npx tsx scripts/bench/exams.ts`.
it.each([
  'at a desk',
  'from the side',
  'shadow across',
  'hard pencil',
  'erased marks',
  'few answers',
  'two to a page',
  'all at once',
  'other grid',
])('reads a sheet: %s', name => {
  const { pixels, exam, templateMode, truth } = specimen(DIFFICULTIES.find(kind => kind.name === name)!, 0);
  const reading = scanAnswerSheet(pixels, exam, templateMode);
  const { right, wrong } = compareReading(reading, truth, exam);
  expect(reading.detectedLayout.structureLocked).toBe(true);
  expect(wrong).toBe(0);
  expect(right).toBeGreaterThanOrEqual(0.85 * exam.jumlah_soal);
});

// Each of these was taken with questions that had their neighbour's answer, or a shadow's edge for a mark.
it.each([
  ['in the hand', 5],
  ['in the hand, 20 rows', 11],
  ['in the hand, 25 rows', 4],
  ['in the hand, 30 rows', 8],
  ['other grid, hard light', 3],
])('reads no wrong answer from near: %s, %i', (name, number) => {
  const { pixels, exam, templateMode, truth } = specimen(
    DIFFICULTIES.find(kind => kind.name === name)!,
    number,
  );
  const reading = scanAnswerSheet(pixels, exam, templateMode);
  expect(reading.detectedLayout.structureLocked).toBe(true);
  expect(compareReading(reading, truth, exam).wrong).toBe(0);
});

it.each([
  [4, false, undefined],
  [4, true, undefined],
  [5, false, 'DOUBLE'],
  [5, true, 'DOUBLE'],
])('reads two marks alike on every sheet: %i options, half a page %j', (opsi_jawaban, halfPage, answer) => {
  const random = randomFrom(3);
  const marks = Array.from({ length: 20 }, (_, at): Mark[] => [
    { question: at + 1, option: 'A', kind: 'full' },
    ...(at % 2 === 0 ? [{ question: at + 1, option: 'C', kind: 'full' } as const] : []),
  ]).flat();
  const { paper } = drawOwnSheet(random, { questionCount: 20, optionCount: opsi_jawaban, halfPage }, marks);
  const photo = photograph(paper, { width: 880, height: 1173, noise: 3 }, random);
  const { answers } = scanAnswerSheet(photo, { jumlah_soal: 20, opsi_jawaban }, 'tavinelo_qr');
  for (let question = 1; question <= 20; question++)
    expect(answers[question]).toBe(question % 2 === 0 ? 'A' : answer);
});

it('names the questions under a hand, and no other', () => {
  const random = randomFrom(11);
  const marks = Array.from(
    { length: 20 },
    (_, at): Mark => ({ question: at + 1, option: 'B', kind: 'full' }),
  );
  // Question 9 was left out.
  marks.splice(8, 1);
  const { paper } = drawOwnSheet(random, { questionCount: 20, optionCount: 4 }, marks);
  const photo = photograph(paper, { width: 880, height: 1173, noise: 3 }, random);
  const read = () => scanAnswerSheet(photo, { jumlah_soal: 20, opsi_jawaban: 4 }, 'tavinelo_qr');
  const open = read();
  expect(open.hiddenQuestions).toEqual([]);
  const at = (question: number) => open.overlayBubbles.find(bubble => bubble.questionNumber === question)!;
  const [from, to] = [at(13), at(16)];
  for (let y = Math.round(from.y - 12); y < to.y + 12; y++)
    for (let x = Math.round(from.x - 12); x < photo.width; x++)
      photo.data.set([178 + (x % 9), 128, 98, 255], (y * photo.width + x) * 4);
  const covered = read();
  expect(covered.detectedLayout.structureLocked).toBe(true);
  expect(covered.hiddenQuestions).toEqual([13, 14, 15, 16]);
});

it.each([
  ['on it', 0],
  ['from below, as far as its ring', 1],
])('names a question whose one mark lies under a thumb’s tip: %s', (_, beside) => {
  const random = randomFrom(12);
  const marks = Array.from(
    { length: 20 },
    (_, at): Mark => ({ question: at + 1, option: 'B', kind: 'full' }),
  );
  const { paper } = drawOwnSheet(random, { questionCount: 20, optionCount: 4 }, marks);
  const photo = photograph(paper, { width: 880, height: 1173, noise: 3 }, random);
  const read = () => scanAnswerSheet(photo, { jumlah_soal: 20, opsi_jawaban: 4 }, 'tavinelo_qr');
  const mark = read().overlayBubbles.find(
    ({ questionNumber, option }) => questionNumber === 10 && option === 'B',
  )!;
  const [tip, ring] = [24, 10];
  const middle = mark.y + beside * (tip - ring);
  for (let y = Math.round(middle - tip); y < middle + tip; y++)
    for (let x = Math.round(mark.x - tip); x < mark.x + tip; x++)
      if (Math.hypot(x - mark.x, y - middle) < tip)
        photo.data.set([178 + (x % 9), 128, 98, 255], (y * photo.width + x) * 4);
  const covered = read();
  expect(covered.detectedLayout.structureLocked).toBe(true);
  expect(covered.answers[10]).toBeUndefined();
  expect(covered.hiddenQuestions).toEqual([10]);
});

// Each of these was taken with another letter in place of the covered one: fingers of all colours, from all sides.
it.each([
  ['finger from below', 6],
  ['finger from below', 11],
  ['finger from the left', 0],
  ['finger from the right', 7],
  ['finger from above', 8],
  ['other grid, finger from below', 0],
  ['other grid, finger from the right', 0],
])('names an answer under a %s: %i', (name, number) => {
  const { pixels, exam, templateMode, covered } = specimen(
    DIFFICULTIES.find(kind => kind.name === name)!,
    number,
  );
  const reading = scanAnswerSheet(pixels, exam, templateMode);
  expect(reading.detectedLayout.structureLocked).toBe(true);
  expect(reading.hiddenQuestions).toContain(covered);
  expect(reading.answers[covered!]).toBeUndefined();
});

it.each([
  ['hard shadow, blank questions', 5, 11],
  ['other grid, hard shadow', 14, 10],
])('takes the edge of a shadow for no hand: %s', (name, number, blank) => {
  const { pixels, exam, templateMode } = specimen(DIFFICULTIES.find(kind => kind.name === name)!, number);
  const { hiddenQuestions, shadedQuestions } = scanAnswerSheet(pixels, exam, templateMode);
  expect([hiddenQuestions, shadedQuestions]).toEqual([[], [blank]]);
});

it.each([60, 80])('reads equal answers in a row on half a page of %i questions', questionCount => {
  const random = randomFrom(questionCount);
  const marks = Array.from({ length: questionCount }, (_, at): Mark => {
    return { question: at + 1, option: (['A', 'C', 'D'] as const)[Math.floor(at / 5) % 3]!, kind: 'hasty' };
  });
  const { paper, truth } = drawOwnSheet(random, { questionCount, optionCount: 4, halfPage: true }, marks);
  const photo = photograph(paper, { width: 880, height: 1173, zoom: 0.94, blur: 0.6, noise: 3 }, random);
  const { answers } = scanAnswerSheet(photo, { jumlah_soal: questionCount, opsi_jawaban: 4 }, 'tavinelo_qr');
  expect(answers).toEqual(truth);
});

it.each(['corner covered', 'cut off'])('never takes a filled bubble for a corner square: %s', name => {
  for (const number of [0, 1, 2]) {
    const { pixels, exam, templateMode, truth } = specimen(
      DIFFICULTIES.find(kind => kind.name === name)!,
      number,
    );
    const reading = scanAnswerSheet(pixels, exam, templateMode);
    if (reading.detectedLayout.structureLocked) expect(compareReading(reading, truth, exam).wrong).toBe(0);
  }
});

it('never reads somebody else’s sheet upside down, and turns a photo of it', () => {
  const reversed = DIFFICULTIES.find(kind => kind.name === 'other grid, upside down')!;
  const { pixels, exam, templateMode, truth } = specimen(reversed, 1);
  expect(scanAnswerSheet(pixels, exam, templateMode).detectedLayout.structureLocked).toBe(false);
  const { reading, turns } = analyzeWithRotation(pixels, exam, templateMode);
  expect(turns).toBe(2);
  expect(reading.answers).toEqual(truth);
});

it('reads the student’s number on a spare sheet, and photos taken sideways', () => {
  const spare = DIFFICULTIES.find(kind => kind.name === 'spare sheet')!;
  const { pixels, exam, templateMode, truth } = specimen(spare, 1);
  const sideways = rotateCanvasQuarterTurns(pixels, 1);
  const { reading, image } = analyzeWithRotation(sideways, exam, templateMode);
  expect([image.width, image.height]).toEqual([pixels.width, pixels.height]);
  expect(reading.detectedNis).toBe('1042');
  expect(compareReading(reading, truth, exam).wrong).toBe(0);
});
