/*
 * Checks which signs are rewritten, dropped or turned into question marks, one pair per case.
 */
import { expect, test } from 'vitest';
import { pdfText } from './pdfText';

test.each([
  ['x² ≥ π, “kutip” – selesai…', 'x² >= pi, “kutip” – selesai…'],
  ['Bagus 👍🏽✨', 'Bagus '],
  ['𝗕𝗮𝗯 ① ﬁsika', 'Bab 1 fisika'],
  ['Surah الفاتحة', 'Surah ???????'],
])('prints %s', (text, printed) => expect(pdfText(text)).toBe(printed));
