import { type GreyImage, meanAround, median } from './image';
import { distance } from './locate';
import type { OverlayBubble } from './types';

/** A printed bubble: its place on the sheet, and where the sheet's corners put it in the picture. */
export interface PlacedBubble extends OverlayBubble {
  u: number;
  v: number;
  /** Room to measure in, a little more than the printed ring. */
  radius: number;
}

/** Where the print lies around a place: the centre of everything dark within reach, from there. */
function offsetToPrint(
  { gray, width, height }: GreyImage,
  x: number,
  y: number,
  reach: number,
  limit: number,
) {
  const [left, right] = [Math.ceil(x - reach), Math.floor(x + reach)];
  const [top, bottom] = [Math.ceil(y - reach), Math.floor(y + reach)];
  if (left < 0 || top < 0 || right >= width || bottom >= height) return null;
  let [mass, dx, dy] = [0, 0, 0];
  for (let row = top; row <= bottom; row++)
    for (let column = left; column <= right; column++) {
      const dark = limit - gray[row * width + column]!;
      if (dark <= 0) continue;
      mass += dark;
      dx += dark * (column - x);
      dy += dark * (row - y);
    }
  // Bare paper has its specks too.
  return mass > 0.006 * limit * (2 * reach) ** 2 ? { dx: dx / mass, dy: dy / mass } : null;
}

const TERMS = 6;
const terms = ({ u, v }: PlacedBubble) => [1, u, v, u * u, u * v, v * v];

/** Least squares for both directions at once. */
function fitSurface(samples: readonly { at: PlacedBubble; dx: number; dy: number }[]): number[][] | null {
  const rows = Array.from({ length: TERMS }, () => new Array<number>(TERMS + 2).fill(0));
  for (const { at, dx, dy } of samples) {
    const basis = terms(at);
    for (const [i, row] of rows.entries())
      for (const [j, value] of [...basis, dx, dy].entries()) row[j]! += basis[i]! * value;
  }
  for (let pivot = 0; pivot < TERMS; pivot++) {
    let strongest = pivot;
    for (let i = pivot; i < TERMS; i++)
      if (Math.abs(rows[i]![pivot]!) > Math.abs(rows[strongest]![pivot]!)) strongest = i;
    [rows[pivot], rows[strongest]] = [rows[strongest]!, rows[pivot]!];
    const divisor = rows[pivot]![pivot]!;
    if (Math.abs(divisor) < 1e-9) return null;
    for (let i = 0; i < TERMS; i++) {
      const factor = rows[i]![pivot]! / divisor;
      if (i !== pivot) for (let j = pivot; j < TERMS + 2; j++) rows[i]![j]! -= factor * rows[pivot]![j]!;
    }
  }
  return [0, 1].map(side => rows.map((row, i) => row[TERMS + side]! / row[i]!));
}

/** With less the squares were something else, or the sheet is hidden or bent too far. */
export const LEAST_AGREEMENT = 0.8;

function findPrint(image: GreyImage, bubbles: readonly PlacedBubble[]) {
  const [first, next] = bubbles;
  if (!first || !next) return [];
  const below = bubbles.find(({ questionNumber }) => questionNumber > first.questionNumber) ?? next;
  const pitch = Math.min(distance(first, next), distance(first, below));
  const reach = Math.min(0.5 * pitch, 1.33 * first.radius);
  return bubbles.flatMap(at => {
    const limit = 0.92 * meanAround(image, at.x, at.y, 2 * reach);
    const offset = offsetToPrint(image, at.x, at.y, reach, limit);
    return offset ? [{ at, ...offset }] : [];
  });
}

/**
 * Moves the bubbles onto their print. Four corners describe a flat sheet; paper that was folded, or held in a hand,
 * bends in between by more than a bubble's width. Returns the share of bubbles that then stand where print is.
 */
export function settleOnPrint(image: GreyImage, bubbles: PlacedBubble[]): number {
  for (let turn = 0; turn < 3; turn++) {
    const samples = findPrint(image, bubbles);
    let surface = samples.length >= 12 ? fitSurface(samples) : null;
    if (!surface) return 0;
    const off = samples.map(({ at, dx, dy }) => {
      const [x, y] = shift(surface!, at);
      return Math.hypot(dx - x, dy - y);
    });
    const usual = median(off);
    surface = fitSurface(samples.filter((_, i) => off[i]! <= 2 * usual)) ?? surface;
    for (const bubble of bubbles) {
      const [x, y] = shift(surface, bubble);
      bubble.x += x;
      bubble.y += y;
    }
  }
  const close = findPrint(image, bubbles).filter(({ at, dx, dy }) => Math.hypot(dx, dy) <= 0.28 * at.radius);
  return close.length / bubbles.length;
}

function shift(surface: readonly number[][], bubble: PlacedBubble): [number, number] {
  const basis = terms(bubble);
  return surface.map(factors => factors.reduce((sum, factor, i) => sum + factor * basis[i]!, 0)) as [
    number,
    number,
  ];
}
