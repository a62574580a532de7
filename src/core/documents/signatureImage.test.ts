/*
 * Checks the pixel and size arithmetic of signature cleaning on small painted arrays, without
 * drawing on a canvas. One scan passes through paper detection, fading and cropping in the order
 * that cleaning uses; the other cases pin the limits of these steps and of the two size
 * calculations.
 */
import { expect, test } from 'vitest';
import { fadePaper, fitWithin, hasLightBackground, inkBox, signatureSize } from './signatureImage';

type Colour = [number, number, number, number];

const WHITE: Colour = [255, 255, 255, 255];
const INK: Colour = [20, 30, 90, 255];

function picture(width: number, height: number, paint: (x: number, y: number) => Colour) {
  const data = new Uint8ClampedArray(width * height * 4);
  for (let y = 0; y < height; y++) for (let x = 0; x < width; x++) data.set(paint(x, y), (y * width + x) * 4);
  return { data, width, height };
}

test('white paper vanishes, light grey fades, ink stays and is cut out with its margin', () => {
  const grey: Colour = [229, 229, 229, 255];
  // The grey pixel under the first ink pixel makes the ink two rows high.
  const scan = picture(40, 20, (x, y) =>
    y === 10 && x >= 10 && x < 30 ? INK : y === 11 && x === 10 ? grey : WHITE,
  );
  expect(hasLightBackground(scan)).toBe(true);
  fadePaper(scan);
  const alpha = (x: number, y: number) => scan.data[(y * 40 + x) * 4 + 3];
  // Grey 229 lies halfway between 216 and 242: 255 × 13 / 26 = 127.5, rounded to 128.
  expect([alpha(0, 0), alpha(10, 10), alpha(10, 11)]).toEqual([0, 255, 128]);
  // Ink covers x 10 to 29 and y 10 to 11, so 10 − 6 = 4, 20 + 12 = 32 and 2 + 12 = 14.
  expect(inkBox(scan, 6)).toEqual({ left: 4, top: 4, width: 32, height: 14 });
  expect(inkBox(scan, 30)).toEqual({ left: 0, top: 0, width: 40, height: 20 });
});

test('a background counts as paper when at most two of its eight edge points are dark', () => {
  const withDark = (count: number) =>
    picture(9, 9, (x, y) =>
      [
        [0, 0],
        [8, 0],
        [4, 0],
      ]
        .slice(0, count)
        .some(([a, b]) => a === x && b === y)
        ? INK
        : WHITE,
    );
  expect(hasLightBackground(withDark(2))).toBe(true);
  expect(hasLightBackground(withDark(3))).toBe(false);
});

test('a picture without ink gives no box', () => {
  // Alpha 16 is the highest that still counts as empty.
  expect(
    inkBox(
      picture(4, 4, () => [0, 0, 0, 16]),
      6,
    ),
  ).toBeNull();
});

// A side never rounds down to 0: 1 × 0.12 becomes 1.
test.each([
  [960, 480, 480, [480, 240]],
  [100, 50, 480, [100, 50]],
  [4000, 1, 480, [480, 1]],
])('%i × %i within %i', (width, height, largest, size) =>
  expect(fitWithin(width, height, largest)).toEqual(size),
);

// Ratios are held within 0.55 and 4.8, scales within 0.7 and 1.5; NaN counts as ratio 2, scale 0
// as 1.
test.each([
  [0.3, 1, 'rapor', 42, 76],
  [1, 1, 'preview', 72, 72],
  [2, 1, 'rapor', 120, 60],
  [Number.NaN, 0, 'thumb', 75, 37],
  [3, 1, 'preview', 141, 47],
  [10, 1, 'rapor', 186, 39],
  [4.8, 1, 'thumb', 116, 24],
  [2, 2, 'rapor', 180, 90],
  [2, 0.1, 'rapor', 84, 42],
] as const)('ratio %d at scale %d as %s: %i × %i', (ratio, scale, variant, width, height) => {
  expect(signatureSize(ratio, scale, variant)).toEqual({ width, height });
});
