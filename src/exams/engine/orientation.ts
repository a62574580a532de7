/*
 * Finds the turn at which a still picture of an answer sheet reads best. The picture is scanned as
 * it came first, and turned copies are scanned only when that reading is weak or seems upside
 * down. Each attempt turns the pixels, scans them and scores the result, and the scores decide
 * between attempts. The corners in a reading refer to the turned pixels, so both are returned
 * together, and the number of turns lets a point be mapped back.
 */
import { scanAnswerSheet } from './scan';
import type {
  GridConfig,
  Pixels,
  Point,
  SheetExam,
  SheetQrPayload,
  SheetScanResult,
  TemplateMode,
} from './types';

/** Turns a picture clockwise. */
export function rotateCanvasQuarterTurns({ width, height, data }: Pixels, turns: number): Pixels {
  // Negative turns wrap round too: -1 becomes 3.
  const quarter = ((turns % 4) + 4) % 4;
  const [columns, rows] = quarter % 2 === 1 ? [height, width] : [width, height];
  // One 32-bit element holds a whole RGBA pixel, so the data must start at a multiple of four
  // bytes.
  const from = new Uint32Array(data.buffer, data.byteOffset, width * height);
  const to = new Uint32Array(width * height);
  // Where the source's first pixel, its next column and its next row come to lie.
  const [start, right, down] = [
    [0, 1, width],
    [height - 1, height, -1],
    [width * height - 1, -1, -width],
    [(width - 1) * height, -height, 1],
  ][quarter] as [number, number, number];
  // For a 3 by 2 picture turned once, the first pixel goes to index 1, the top right of the new 2
  // by 3 picture.
  for (let y = 0, at = 0; y < height; y++)
    for (let x = 0; x < width; x++, at++) to[start + x * right + y * down] = from[at]!;
  return { width: columns, height: rows, data: new Uint8ClampedArray(to.buffer) };
}

/** Where a place in a turned picture lay before it was turned. */
export function beforeTurning(
  { x, y }: Point,
  { width, height }: Pick<Pixels, 'width' | 'height'>,
  turns: number,
) {
  // Width and height are those of the turned picture, not of the source. Turns must not be
  // negative here, as nothing wraps them.
  const places = [
    { x, y },
    { x: y, y: width - x },
    { x: width - x, y: height - y },
    { x: height - y, y: x },
  ];
  return places[turns % 4]!;
}

/** Share of dark points in a band of rows; a narrow one says nothing. */
function darkness({ width, data }: Pixels, from: number, to: number): number {
  if (to - from < 8) return 0;
  let [dark, all] = [0, 0];
  for (let y = from; y < to; y += 4)
    for (let x = 0; x < width; x += 4, all++) {
      const at = (y * width + x) * 4;
      if (0.299 * data[at]! + 0.587 * data[at + 1]! + 0.114 * data[at + 2]! < 165) dark++;
    }
  return dark / all;
}

/** Above zero when more is printed above the answers than below them: the heading belongs on top. */
export function sheetUprightScore(image: Pixels, { cornersFound, corners }: SheetScanResult): number {
  if (!cornersFound) return 0;
  const ys = Object.values(corners).map(({ y }) => y);
  const height = Math.max(1, image.height);
  // Rows above the highest corner and below the lowest form the two bands compared; corners
  // outside the picture leave an empty band.
  const top = Math.max(0, Math.floor(Math.min(...ys)));
  const bottom = Math.min(image.height, Math.ceil(Math.max(...ys)));
  const below = height - bottom;
  const lead = darkness(image, 0, top) * top - darkness(image, bottom, image.height) * below;
  // With 1000 rows, 200 above at 10% dark and 100 blank ones below, this gives 80 + 20 = 100.
  return (lead / height) * 4000 + ((top - below) / height) * 200;
}

export function analysisQualityScore(image: Pixels, reading: SheetScanResult): number {
  const { structureLocked, ringGridUsed, verifiedQuestions } = reading.detectedLayout;
  return (
    (structureLocked ? 10_000 : 0) +
    (reading.cornersFound ? 2000 : 0) +
    (ringGridUsed ? 800 : 0) +
    25 * verifiedQuestions +
    10 * Object.keys(reading.answers).length +
    sheetUprightScore(image, reading)
  );
}

/**
 * Slightly more print below is tolerated: with equal margins, up to 2% of the height in dark rows.
 */
const UPRIGHT = -80;

/** Reads a still picture whichever way it was taken, and returns it the way it was read. */
export function analyzeWithRotation(
  image: Pixels,
  exam: SheetExam,
  templateMode: TemplateMode,
  gridConfig: Partial<GridConfig> | null = null,
  qrPayload: SheetQrPayload | null = null,
): { reading: SheetScanResult; image: Pixels; turns: number } {
  const { reading, image: turned, turns } = findBestTurn();
  return { reading, image: turned, turns };

  function findBestTurn() {
    const upright = attempt(0);
    // For 10 questions, 3 answers are enough.
    const enough = Math.max(2, Math.ceil(0.25 * exam.jumlah_soal));
    if (!upright.isLocked || Object.keys(upright.reading.answers).length < enough)
      return [3, 1, 2].map(attempt).reduce((best, turned) => (wins(turned, best) ? turned : best), upright);
    if (sheetUprightScore(image, upright.reading) >= UPRIGHT) return upright;
    const reversed = attempt(2);
    // The margin keeps near ties from flipping a sheet that was already read.
    return reversed.isLocked && reversed.quality > upright.quality + 120 ? reversed : upright;
  }

  function attempt(turns: number) {
    const turned = turns === 0 ? image : rotateCanvasQuarterTurns(image, turns);
    const reading = scanAnswerSheet(turned, exam, templateMode, gridConfig, qrPayload);
    const isLocked = reading.detectedLayout.structureLocked;
    return { reading, image: turned, isLocked, quality: analysisQualityScore(turned, reading), turns };
  }
}

interface Attempt {
  isLocked: boolean;
  quality: number;
  turns: number;
}

function wins(turned: Attempt, best: Attempt): boolean {
  if (turned.isLocked !== best.isLocked) return turned.isLocked;
  // A locked reading of the unturned picture stays whatever the quality; between turned ones a tie
  // keeps the earlier.
  if (turned.isLocked) return best.turns !== 0 && turned.quality > best.quality;
  return turned.quality >= best.quality + 500;
}
