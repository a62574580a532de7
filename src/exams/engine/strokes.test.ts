/*
 * Checks that pencil strokes, not answers, decide whether two photographs show one sheet. Both
 * sheets carry the same marks, and scanning runs in both modes before isSamePencil compares the
 * readings.
 */
import { expect, it } from 'vitest';
import { scanAnswerSheet } from './scan';
import { isSamePencil } from './strokes';
import { photograph } from './testing/photograph';
import { randomFrom } from './testing/random';
import { drawOwnSheet, drawPrintedGrid, fillIn } from './testing/sheets';

it.each(['tavinelo_qr', 'external_grid'] as const)(
  'tells two sheets with the same answers apart: %s',
  mode => {
    const marks = fillIn(randomFrom(1), 20, 4, { kinds: ['full'] });
    const grid = { questionCount: 20, optionCount: 4, columns: 2, rows: 10, ring: 4.6, pitch: 7 };
    // The student number seeds how the sheet is drawn; roll sets the camera's angle and seeds the
    // photograph.
    const read = (student: number, roll: number) => {
      const random = randomFrom(student);
      const { paper, area } =
        mode === 'tavinelo_qr'
          ? drawOwnSheet(random, grid, marks)
          : drawPrintedGrid(random, { ...grid, ink: [90, 90, 95] }, marks);
      const shot = {
        width: 880,
        height: 1173,
        roll,
        tiltX: 2 * roll,
        bend: 0.006,
        blur: 0.6,
        noise: 3,
        area,
      };
      return scanAnswerSheet(
        photograph(paper, shot, randomFrom(roll)),
        { jumlah_soal: 20, opsi_jawaban: 4 },
        mode,
      );
    };
    const first = read(1, 1);
    // Equal answers must be shown first, or differing ones could explain the result. The exact
    // true and false also rule out null, the undecided outcome.
    expect(read(2, 1).answers).toEqual(first.answers);
    expect(isSamePencil(first, read(1, 4))).toBe(true);
    expect(isSamePencil(first, read(2, 1))).toBe(false);
  },
);
