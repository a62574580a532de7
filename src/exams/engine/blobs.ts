/*
 * Finds small dark spots that may be answer bubbles and turns them into trial outlines of the
 * answer area. findBubbleBlobSets masks the picture, extracts blobs and narrows them into sets.
 * blobSetBoxes then bounds those sets in a turned frame, and quadsFromBoxes widens the boxes and
 * turns them back into picture corners. Both of these steps need the same angle, because a box
 * holds only turned coordinates.
 */
import {
  boxMean,
  eachComponent,
  type GreyImage,
  markCells,
  quantile,
  type WorkingGrid,
  workingGrid,
} from './image';
import type { Point, SheetCorners } from './types';

/** A small dark spot that may be a bubble, printed or marked. */
export interface BubbleBlob {
  /**
   * Position and size are in picture pixels, already divided by the grid's scale.
   */
  cx: number;
  cy: number;
  size: number;
}

/** Bounds of a set of blobs in a frame turned by a trial angle. */
export interface BlobBox {
  minUc: number;
  maxUc: number;
  minVc: number;
  maxVc: number;
}

/** Sets of blobs that may be the answer area, the likeliest first. */
export function findBubbleBlobSets(image: GreyImage): BubbleBlob[][] {
  const grid = workingGrid(image, 380);
  const half = Math.max(6, Math.round(0.055 * grid.short));
  // Around a mean of 200 a cell must be darker than 156; the soft mask below accepts anything
  // under 180 there.
  const strictMask = markCells(
    image,
    grid,
    'blob mask',
    half,
    (grey, mean) => grey < 168 && grey < 0.78 * mean,
  );
  const strict = extractBubbleBlobs(image, grid, strictMask, 14);
  const sets = filterBlobSets(strict, image);
  // With this many strict blobs the fainter second pass is skipped.
  if (strict.length >= 95) return sets;

  const softMask = markCells(
    image,
    grid,
    'blob mask',
    half,
    (grey, mean) => mean - grey >= 15 && grey < 226 && grey < 0.9 * mean,
  );
  const soft = extractBubbleBlobs(image, grid, softMask, 10);
  if (soft.length <= strict.length) return sets;
  const softSets = filterBlobSets(soft, image);
  // If the first strict set has 40 blobs, the first soft set needs 45 to count as richer. Strict
  // sets still stay in front, which keeps the likeliest first.
  const isRicher = (softSets[0]?.length ?? 0) >= Math.max(8, Math.ceil(1.12 * (sets[0]?.length ?? 0)));
  return sets.length === 0 || isRicher ? [...sets, ...softSets] : sets;
}

export function extractBubbleBlobs(
  image: GreyImage,
  { width, height, scale, short }: WorkingGrid,
  mask: Uint8Array,
  minContrast: number,
): BubbleBlob[] {
  const smallest = Math.max(3, Math.floor(0.01 * short));
  const largest = Math.max(10, Math.ceil(0.055 * short));
  const blobs: BubbleBlob[] = [];
  eachComponent(mask, width, height, { neighbours: 4, fromBorder: false }, component => {
    const { left, top, right, bottom, count, sumX, sumY } = component;
    const across = right - left + 1;
    const down = bottom - top + 1;
    if (Math.min(across, down) < smallest || Math.max(across, down) > largest || count < 5) return;
    // A box of 10 by 10 cells needs at least 36 marked ones, which drops thin strokes and sparse
    // outlines.
    if (across / down < 0.45 || across / down > 2.2 || count < 0.36 * across * down) return;
    // The right and bottom cells belong to the component, so its far edges lie one cell further.
    const [x0, y0, x1, y1] = [left / scale, top / scale, (right + 1) / scale, (bottom + 1) / scale];
    const margin = Math.max(3, 0.7 * (x1 - x0));
    // This box includes the spot itself, which dilutes the contrast: a spot 10 pixels square fills
    // 100 of 576 pixels, so a minimum of 14 asks for a real difference of about 17.
    const around = boxMean(image, x0 - margin, y0 - margin, x1 + margin, y1 + margin);
    if (around - boxMean(image, x0, y0, x1, y1) < minContrast) return;
    blobs.push({ cx: sumX / count / scale, cy: sumY / count / scale, size: Math.max(x1 - x0, y1 - y0) });
  });
  return blobs;
}

/** Narrows blobs down step by step; a step that would leave too few of them is skipped. */
export function filterBlobSets(blobs: readonly BubbleBlob[], { width, height }: GreyImage): BubbleBlob[][] {
  if (blobs.length < 5) return [];
  const longest = Math.max(width, height);
  let kept = [...blobs];
  // These defaults stand in for size and row pitch when fewer than eight blobs come in.
  let size = 10;
  let rowPitch = 18;
  const keep = (least: number, test: (blob: BubbleBlob) => boolean) => {
    const passed = kept.filter(test);
    if (passed.length >= least) kept = passed;
  };

  if (kept.length >= 8) {
    // Neighbours are counted once, before anything is dropped, and looked up by object, so later
    // steps must pass on the same blob objects and not copies.
    const neighbours = new Map(kept.map(blob => [blob, countNeighbours(blob, blobs, 0.17 * longest)]));
    keep(6, blob => neighbours.get(blob)! >= 2);
    // The usual size comes from crowded places if there are enough of them, so that scattered
    // specks don't shift it.
    const crowded = kept.filter(blob => neighbours.get(blob)! >= 4);
    size =
      quantile(
        (crowded.length >= 6 ? crowded : kept).map(blob => blob.size),
        0.5,
      ) || 10;
    keep(6, blob => blob.size >= 0.42 * size && blob.size <= 1.75 * size);

    const sameColumn = Math.max(6.2 * size, 0.11 * longest);
    const below = kept.map(blob => verticalGap(blob, kept, sameColumn, 0.85 * size, true));
    // Blobs with nothing below them give Infinity and are left out, or the bottom row would
    // distort the pitch.
    rowPitch = quantile(below.filter(Number.isFinite), 0.45) || 1.8 * size;
    // With a size of 10 and a pitch of 20, a gap in height of more than 31 cuts the blobs apart.
    const part = largestPart(kept, Math.max(1.6 * size, 1.55 * rowPitch));
    if (part.length >= 5) kept = part;
    if (kept.length >= 10) {
      const all = kept;
      keep(8, blob => verticalGap(blob, all, sameColumn, 0.5 * size, false) <= 1.38 * rowPitch);
    }
  }
  if (kept.length >= 6) {
    const all = kept;
    keep(5, blob => all.some(other => other !== blob && apart(blob, other) <= 0.16 * longest));
  }

  const sets = [kept];
  const add = (set: BubbleBlob[], from: BubbleBlob[]) => {
    // A set that dropped nothing would only repeat its source, and one under six blobs is too
    // small to be a candidate.
    if (set.length >= 6 && set.length < from.length) sets.push(set);
  };
  const common =
    quantile(
      kept.map(blob => blob.size),
      0.65,
    ) || size;
  const band = kept.filter(blob => blob.size >= Math.max(8, 0.65 * common) && blob.size <= 1.48 * common);
  add(band, kept);
  add(
    band.filter(({ cy }) => cy >= 0.52 * height),
    band,
  );
  const lower = kept.filter(({ cy }) => cy >= 0.55 * height);
  // Of 30 blobs, 27 or more in the lower part make it nearly the same set, so it is not added.
  if (lower.length < Math.floor(0.92 * kept.length)) add(lower, kept);
  if (kept.length >= 12) {
    const cluster = largestCluster(kept, Math.min(0.125 * longest, Math.max(4.5 * rowPitch, 8.2 * size)));
    if (cluster.length >= Math.max(8, Math.floor(0.7 * kept.length))) add(cluster, kept);
  }
  return sets;
}

const apart = (a: BubbleBlob, b: BubbleBlob) => Math.hypot(a.cx - b.cx, a.cy - b.cy);

/**
 * Sizes are compared from the first blob's side, so the count isn't mutual: a blob of 10 ignores
 * one of 16, but the one of 16 counts the one of 10.
 */
const countNeighbours = (blob: BubbleBlob, blobs: readonly BubbleBlob[], reach: number) =>
  blobs.filter(
    other =>
      other !== blob &&
      other.size >= 0.58 * blob.size &&
      other.size <= 1.55 * blob.size &&
      apart(blob, other) <= reach,
  ).length;

/** Distance to the nearest blob above or below (or only below) that is more than `least` away. */
function verticalGap(
  blob: BubbleBlob,
  blobs: readonly BubbleBlob[],
  across: number,
  least: number,
  onlyBelow: boolean,
): number {
  let nearest = Number.POSITIVE_INFINITY;
  for (const other of blobs) {
    const down = onlyBelow ? other.cy - blob.cy : Math.abs(other.cy - blob.cy);
    // The blob itself is in the list too; its distance of 0 never exceeds a positive `least`.
    if (down > least && down < nearest && Math.abs(other.cx - blob.cx) <= across) nearest = down;
  }
  return nearest;
}

/** The largest group that remains after cutting at every wide gap in height. */
function largestPart(blobs: readonly BubbleBlob[], widest: number): BubbleBlob[] {
  const parts: BubbleBlob[][] = [];
  for (const blob of [...blobs].sort((a, b) => a.cy - b.cy)) {
    const last = parts.at(-1);
    if (last && blob.cy - last.at(-1)!.cy <= widest) last.push(blob);
    else parts.push([blob]);
  }
  // Of equally large parts the upper one wins. The reduce has no start value, so an empty list
  // would throw; the caller passes at least six blobs.
  return parts.reduce((largest, part) => (part.length > largest.length ? part : largest));
}

/**
 * Grows each cluster from a seed by chaining: two blobs may be far apart as long as steps within
 * reach link them.
 */
function largestCluster(blobs: readonly BubbleBlob[], reach: number): BubbleBlob[] {
  const left = new Set(blobs);
  let largest: BubbleBlob[] = [];
  for (const seed of blobs) {
    if (!left.delete(seed)) continue;
    const cluster = [seed];
    // The loop also visits blobs pushed while it runs, which is what lets the cluster spread.
    for (const blob of cluster) {
      for (const other of left) {
        if (apart(blob, other) > reach) continue;
        left.delete(other);
        cluster.push(other);
      }
    }
    if (cluster.length > largest.length) largest = cluster;
  }
  return largest;
}

interface Turned {
  u: number;
  v: number;
}

/** Boxes around the sets and around their likely parts, in the frame of one angle. */
export function blobSetBoxes(sets: readonly BubbleBlob[][], angle: number): BlobBox[] {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const boxes = new Map<string, BlobBox>();
  const add = (blobs: readonly Turned[]) => {
    const box = { minUc: Infinity, maxUc: -Infinity, minVc: Infinity, maxVc: -Infinity };
    for (const { u, v } of blobs) {
      box.minUc = Math.min(box.minUc, u);
      box.maxUc = Math.max(box.maxUc, u);
      box.minVc = Math.min(box.minVc, v);
      box.maxVc = Math.max(box.maxVc, v);
    }
    // Bounds are rounded to steps of 4 pixels, so 99 and 101 share a key and only the first of two
    // nearly equal boxes is kept.
    const key = Object.values(box)
      .map(bound => Math.round(bound / 4))
      .join();
    if (!boxes.has(key)) boxes.set(key, box);
  };

  for (const set of sets) {
    const n = set.length;
    if (n < 5) continue;
    const blobs = set.map(({ cx, cy }) => ({ u: cx * cos + cy * sin, v: cy * cos - cx * sin }));
    add(blobs);
    if (n < 14) continue;

    // A title above or a signature below may have slipped in.
    const byV = [...blobs].sort((a, b) => a.v - b.v);
    // Each pair says how many blobs to drop at the top and at the bottom.
    for (const [from, to] of [
      [0, 1],
      [0, 2],
      [1, 1],
      [1, 0],
    ] as const)
      add(byV.slice(from, n - to));
    if (n >= 18) for (const from of [0, 1]) add(byV.slice(from, n - 3));
    const gap = Math.max(8, 0.075 * (byV[n - 1]!.v - byV[0]!.v));
    let top = 0;
    // The last wide gap among the top blobs wins, so at most four are cut off.
    for (let at = 1; at <= Math.min(4, n - 8); at++) if (byV[at]!.v - byV[at - 1]!.v > gap) top = at;
    let bottom = n;
    // Searching upwards, the highest wide gap wins; again at most four blobs go, and more than
    // eight remain between both cuts.
    for (let at = n - 2; at >= Math.max(top + 8, n - 5); at--)
      if (byV[at + 1]!.v - byV[at]!.v > gap) bottom = at + 1;
    if (top > 0) add(byV.slice(top));
    if (bottom < n) add(byV.slice(0, bottom));
    if (top > 0 && bottom < n) add(byV.slice(top, bottom));

    const byU = [...blobs].sort((a, b) => a.u - b.u);
    let [split, widest] = [0, Math.max(1, 0.25 * (byU[n - 1]!.u - byU[0]!.u))];
    for (let at = 1; at < n; at++) {
      const width = byU[at]!.u - byU[at - 1]!.u;
      if (width >= widest && (split === 0 || width > widest)) [split, widest] = [at, width];
    }
    // A group at one side is cut off only if it is tiny: of 20 blobs exactly 2 may go, of 30 up to
    // 4.
    const few = Math.floor(0.14 * n);
    if (split >= 2 && split <= few && n - split >= 12) add(byU.slice(split));
    if (split >= 12 && n - split >= 2 && n - split <= few) add(byU.slice(0, split));
  }
  // A Map keeps insertion order, so boxes of likelier sets still come first.
  return [...boxes.values()];
}

/** How far a grid reaches beyond its outermost bubbles, in columns and rows. */
const MARGINS = [
  { left: 0.24, right: 0.15, above: 0, columnsLess: null },
  { left: 0.21, right: 0.16, above: 0, columnsLess: null },
  { left: 0.25, right: 0.24, above: 0, columnsLess: null },
  { left: 0.23, right: 0.18, above: 0, columnsLess: 0.72 },
  { left: 0.23, right: 0.18, above: 0, columnsLess: 0.9 },
  { left: 0.24, right: 0.15, above: 0.08, columnsLess: null },
];

export function quadsFromBoxes(
  boxes: readonly BlobBox[],
  angle: number,
  columns: number,
  rows: number,
): SheetCorners[] {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return boxes.flatMap(({ minUc, maxUc, minVc, maxVc }) =>
    MARGINS.map(margin => {
      const across = Math.max(36, maxUc - minUc);
      const pitch = rows > 1 ? Math.max(24, maxVc - minVc) / (rows - 1) : 0;
      // The width of one column. The outermost bubble centres span 0.38 of a column less than the
      // full grid: 262 pixels over 3 columns give 262 / 2.62 = 100.
      const width = across / Math.max(0.62, columns - (margin.columnsLess ?? 0.38));
      const left = minUc - width * margin.left;
      // Without columnsLess the right edge follows the last bubble; with it, the grid is exactly
      // `columns` widths wide from its left edge.
      const right = margin.columnsLess === null ? maxUc + width * margin.right : left + width * columns;
      const top = minVc - pitch * margin.above;
      const [u, v] = [(left + right) / 2, (top + maxVc) / 2];
      // Turns the centre back into picture coordinates, the inverse of the turn in blobSetBoxes.
      const centre = { x: u * cos - v * sin, y: u * sin + v * cos };
      return rotatedRect(centre, Math.max(40, right - left), Math.max(30, maxVc - top), angle);
    }),
  );
}

export function rotatedRect(centre: Point, width: number, height: number, angle: number): SheetCorners {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // Both arguments are -1 or 1 and pick a corner half a side away from the centre, before turning.
  const corner = (right: number, down: number) => {
    const [dx, dy] = [(right * width) / 2, (down * height) / 2];
    return { x: centre.x + dx * cos - dy * sin, y: centre.y + dx * sin + dy * cos };
  };
  return { tl: corner(-1, -1), tr: corner(1, -1), bl: corner(-1, 1), br: corner(1, 1) };
}
