import { median, quantile } from './image';
import { dominantBlobSize, type RingBlob } from './rings';
import type { Point } from './types';

/** The rings of one question, from the first option to the last; `step` leads from one to the next. */
export interface QuestionRow {
  places: Point[];
  step: Point;
}

/** What stands in rows on a picture, in a frame turned so that the rows lie level. */
export interface RingRows {
  /** All rings of the usual size. */
  blobs: readonly RingBlob[];
  size: number;
  angle: number;
  /** A ring's size against the distance to its neighbour, the same near and far. */
  sizePerStep: number;
  rows: QuestionRow[];
  /** As the paper shows them; the exam's own number unless rows of another length clearly prevail. */
  printedOptions: number;
  /** Some rings stand side by side, whatever their number. */
  hasChains: boolean;
}

/** The angle at which the rings stand side by side, folded into ±45°. */
function gridAngle(blobs: readonly RingBlob[], size: number): number {
  const sorted = [...blobs].sort((a, b) => a.y - b.y);
  const angles = sorted.flatMap((blob, at) => {
    let [nearest, dx, dy] = [4 * size, 0, 0];
    for (const step of [-1, 1]) {
      for (let other = at + step; other >= 0 && other < sorted.length; other += step) {
        const [x, y] = [sorted[other]!.x - blob.x, sorted[other]!.y - blob.y];
        if (Math.abs(y) >= 4 * size) break;
        const away = Math.hypot(x, y);
        if (away < nearest) [nearest, dx, dy] = [away, x, y];
      }
    }
    if (dx === 0 && dy === 0) return [];
    let angle = Math.atan2(dy, dx);
    while (angle > Math.PI / 4) angle -= Math.PI / 2;
    while (angle <= -Math.PI / 4) angle += Math.PI / 2;
    return [angle];
  });
  return median(angles);
}

/** Calls for every blob to the right in the same printed row; `blobs` are sorted by `y`. */
function eachToTheRight(
  blobs: readonly RingBlob[],
  size: number,
  reach: number,
  found: (from: number, to: number, gap: number) => void,
): void {
  for (let from = 0; from < blobs.length; from++) {
    for (const step of [-1, 1]) {
      for (let to = from + step; to >= 0 && to < blobs.length; to += step) {
        if (Math.abs(blobs[to]!.y - blobs[from]!.y) > 0.45 * size) break;
        const gap = blobs[to]!.x - blobs[from]!.x;
        if (gap > 0.6 * size && gap <= reach) found(from, to, gap);
      }
    }
  }
}

/** A question's number may be nearly as large as its rings, and tie two columns together. */
function splitAtNumbers(chain: readonly RingBlob[]): RingBlob[][] {
  const usual = median(chain.map(({ size }) => size));
  const rows: RingBlob[][] = [[]];
  for (const blob of chain) {
    if (chain.length > 3 && blob.size < 0.85 * usual) rows.push([]);
    else rows.at(-1)!.push(blob);
  }
  return rows.filter(row => row.length > 0);
}

/** Rows of rings: each blob is tied to its nearest neighbour on the right, unless that one has a nearer partner. */
function linkChains(blobs: readonly RingBlob[], size: number, pitch: number): RingBlob[][] {
  const gaps = new Float64Array(blobs.length).fill(Number.POSITIVE_INFINITY);
  const next = new Int32Array(blobs.length).fill(-1);
  const previous = new Int32Array(blobs.length).fill(-1);
  eachToTheRight(blobs, size, 1.5 * pitch, (from, to, gap) => {
    if (gap >= gaps[from]!) return;
    gaps[from] = gap;
    next[from] = to;
  });
  for (let from = 0; from < blobs.length; from++) {
    const to = next[from]!;
    if (to < 0) continue;
    const rival = previous[to]!;
    if (rival < 0 || gaps[rival]! > gaps[from]!) {
      if (rival >= 0) next[rival] = -1;
      previous[to] = from;
    } else next[from] = -1;
  }
  const chains: RingBlob[][] = [];
  for (let start = 0; start < blobs.length; start++) {
    if (previous[start]! >= 0) continue;
    const chain: RingBlob[] = [];
    for (let at = start; at >= 0 && chain.length < 40; at = next[at]!) chain.push(blobs[at]!);
    chains.push(...splitAtNumbers(chain));
  }
  return chains;
}

/** The number of options that the paper shows: the exam's, unless rows of another length clearly prevail. */
function printedOptionsOf(
  chains: readonly RingBlob[][],
  expected: number,
): { options: number; any: boolean } {
  const counts = new Map<number, number>();
  for (const { length } of chains)
    if (length >= 3 && length <= 6) counts.set(length, (counts.get(length) ?? 0) + 1);
  let options = expected;
  let most = counts.get(expected) ?? 0;
  for (const [length, count] of counts)
    if (count > 1.5 * most && count >= 6) [options, most] = [length, count];
  return { options, any: counts.size > 0 };
}

/** Printed rings stand equally far apart; a chain that doesn't has caught something else. */
const isEven = ({ places, step }: QuestionRow) =>
  places.every(
    ({ x, y }, at) =>
      Math.hypot(x - places[0]!.x - at * step.x, y - places[0]!.y - at * step.y) < 0.17 * step.x,
  );

/** The questions whose rings were all found; null when there are too few rings for any. */
export function findRingRows(found: readonly RingBlob[], options: number): RingRows | null {
  if (found.length < 3 * options) return null;
  const size = dominantBlobSize(found);
  const alike = found.filter(blob => blob.size >= 0.72 * size && blob.size <= 1.38 * size);
  if (alike.length < 3 * options) return null;

  const angle = gridAngle(alike, size);
  const blobs = alike.map(blob => ({ ...blob, ...turned(blob, -angle) })).sort((a, b) => a.y - b.y);
  const nearest = new Float64Array(blobs.length).fill(Number.POSITIVE_INFINITY);
  eachToTheRight(blobs, size, 5 * size, (from, _, gap) => {
    nearest[from] = Math.min(nearest[from]!, gap);
  });
  const gaps = [...nearest].filter(gap => gap < 5 * size);
  if (gaps.length < options) return null;

  const chains = linkChains(blobs, size, quantile(gaps, 0.4));
  const printed = printedOptionsOf(chains, options);
  const rows = chains
    .filter(({ length }) => length === options)
    .map(places => ({ places, step: stepOf(places) }))
    .filter(isEven)
    .sort((a, b) => a.places[0]!.y - b.places[0]!.y);
  const sizePerStep = size / median(rows.map(({ step }) => step.x));
  return { blobs, size, angle, sizePerStep, rows, printedOptions: printed.options, hasChains: printed.any };
}

export const turned = ({ x, y }: Point, angle: number): Point => ({
  x: x * Math.cos(angle) - y * Math.sin(angle),
  y: x * Math.sin(angle) + y * Math.cos(angle),
});

export function stepOf(places: readonly Point[]): Point {
  const [first, last] = [places[0]!, places.at(-1)!];
  const steps = places.length - 1;
  return { x: (last.x - first.x) / steps, y: (last.y - first.y) / steps };
}
