import { expect, it } from 'vitest';
import { analyzeWithRotation, rotateCanvasQuarterTurns } from './orientation';
import { scanAnswerSheet } from './scan';
import { compareReading, DIFFICULTIES, specimen } from './testing/difficulties';

// All kinds of pictures, and many of each, are read by `npx tsx scripts/bench/exams.ts`.
it.each([
  'at a desk',
  'from the side',
  'shadow across',
  'hard pencil',
  'erased marks',
  'double marks',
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

it('reads the student’s number on a spare sheet, and photos taken sideways', () => {
  const spare = DIFFICULTIES.find(kind => kind.name === 'spare sheet')!;
  const { pixels, exam, templateMode, truth } = specimen(spare, 1);
  const sideways = rotateCanvasQuarterTurns(pixels, 1);
  const { reading, image } = analyzeWithRotation(sideways, exam, templateMode);
  expect([image.width, image.height]).toEqual([pixels.width, pixels.height]);
  expect(reading.detectedNis).toBe('1042');
  expect(compareReading(reading, truth, exam).wrong).toBe(0);
});
