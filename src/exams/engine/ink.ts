import { discMean, type GreyImage, quantile } from './image';
import type { OptionLetter } from './types';

/** An eraser leaves less than this, a hard pencil more. */
export const FAINTEST_MARK = 0.085;
/** From this share of the darkest mark on, another one in the same question is meant too. */
export const RIVAL = 0.55;

const histogram = new Uint32Array(256);

/**
 * The paper's grey at a bubble, from the means of opposite points around it: where light fades into shadow, the
 * lighter side alone would make an empty bubble look inked.
 */
function paperAt({ gray, width, height }: GreyImage, x: number, y: number, radius: number): number {
  histogram.fill(0);
  const [column, row] = [Math.round(x), Math.round(y)];
  const [inner, outer] = [radius * radius, Math.ceil(1.8 * radius)];
  let count = 0;
  for (let dy = 0; dy <= outer; dy++) {
    if (row - dy < 0 || row + dy >= height) break;
    for (let dx = dy === 0 ? 0 : -outer; dx <= outer; dx++) {
      if (dx * dx + dy * dy <= inner) continue;
      if (column - Math.abs(dx) < 0 || column + Math.abs(dx) >= width) continue;
      const here = gray[(row + dy) * width + column + dx]!;
      const opposite = gray[(row - dy) * width + column - dx]!;
      histogram[(here + opposite) >> 1]!++;
      count++;
    }
  }
  if (count === 0) return 255;
  let seen = 0;
  let grey = 0;
  while (seen + histogram[grey]! < 0.75 * count) seen += histogram[grey++]!;
  return grey;
}

/** How dark a bubble is inside its ring, against the paper around it. */
export function measureInk(image: GreyImage, x: number, y: number, radius: number): number {
  const paper = paperAt(image, x, y, 0.8 * radius);
  return (paper - discMean(image, x, y, Math.max(1.5, 0.47 * radius))) / Math.max(48, paper);
}

/**
 * How dark each letter is as printed. Who answers A throughout must not make a marked A the usual one, so no letter
 * counts as much darker than the lightest.
 */
export function printedInk(inks: ReadonlyMap<OptionLetter, readonly number[]>, share: number) {
  const usual = new Map([...inks].map(([option, values]) => [option, quantile(values, share)]));
  const lightest = Math.min(...usual.values());
  return new Map([...usual].map(([option, ink]) => [option, Math.min(ink, lightest + 0.15)]));
}
