/*
 * Finds the four dark squares at a sheet's corners in a grey picture and maps sheet fractions to
 * picture points. The search runs from coarse to fine: dark cells of a reduced grid are joined
 * into spots, sorted by picture corner, measured again at full resolution, and the best plausible
 * set of four wins. Its corners have the form that computeHomography takes, and projectPoint then
 * places a (u, v) with the result. A failed search still returns corners, so `found` has to be
 * checked before they are relied on.
 */
import { boxMean, eachComponent, type GreyImage, markCells, workingGrid } from './image';
import type { Point, SheetCorners } from './types';

export interface CornerSearchResult {
  found: boolean;
  corners: SheetCorners;
  /** 0 to 1. */
  confidence: number;
}

/** Maps the unit square onto the picture. */
export interface Homography {
  h0: number;
  h1: number;
  h2: number;
  h3: number;
  h4: number;
  h5: number;
  h6: number;
  h7: number;
  isAffine: boolean;
  corners: SheetCorners;
}

/**
 * Relaxed is looser in all four demands. With a local mean of 200, strict accepts greys below 135
 * (the share alone would allow 136) and relaxed greys below 148.
 */
const DEMANDS = {
  strict: { darkest: 135, share: 0.68, minSide: 0.013, contrast: 22 },
  relaxed: { darkest: 160, share: 0.74, minSide: 0.011, contrast: 17 },
};

type Box = readonly [left: number, top: number, right: number, bottom: number];

/** Something dark of a corner square's size. */
interface Spot {
  score: number;
  box: Box;
}

interface Marker extends Point {
  score: number;
  /**
   * Square root of the dark pixel count, so turning the square does not change it as it would a
   * bounding box.
   */
  side: number;
  squareness: number;
}

const SLOTS = ['tl', 'tr', 'bl', 'br'] as const;
type Slot = (typeof SLOTS)[number];

/** The corner of the picture that a place belongs to, and its distance; the middle bands belong to none. */
function slotOf(p: number, q: number): { slot: Slot; distance: number } | null {
  const left = p < 0.46;
  const upper = q < 0.48;
  if ((!left && p <= 0.54) || (!upper && q <= 0.52)) return null;
  // Measured in fractions of the picture: (0.1, 0.9) belongs to `bl` at distance 0.14.
  const distance = Math.hypot(left ? p : 1 - p, upper ? q : 1 - q);
  return { slot: `${upper ? 't' : 'b'}${left ? 'l' : 'r'}`, distance };
}

/** Finds the four solid squares at the corners of the system's own sheet. */
export function findCornerMarkers(image: GreyImage, relaxed: boolean): CornerSearchResult {
  const { darkest, share, minSide, contrast: minContrast } = DEMANDS[relaxed ? 'relaxed' : 'strict'];
  const grid = workingGrid(image, 320);
  const { scale, short } = grid;
  const mask = markCells(
    image,
    grid,
    'corner mask',
    Math.max(6, Math.round(short * 0.08)),
    (grey, mean) => grey < darkest && grey < mean * share,
  );
  // Both limits are in cells. A short side of 320 gives 4 to 36.
  const smallest = Math.max(3, Math.floor(short * minSide));
  const largest = Math.max(12, Math.ceil(short * 0.11));
  const slots: Record<Slot, Spot[]> = { tl: [], tr: [], bl: [], br: [] };
  // Cells touching only at a corner stay apart, so a speck there does not widen a square's box.
  // The record is reused for the next component, hence only numbers derived from it are kept.
  eachComponent(mask, grid.width, grid.height, { neighbours: 4, fromBorder: false }, component => {
    const width = component.right - component.left + 1;
    const height = component.bottom - component.top + 1;
    if (Math.min(width, height) < smallest || Math.max(width, height) > largest) return;
    const aspect = width / height;
    const fill = component.count / (width * height);
    // A disc fills 0.79 of its box and passes, to be sorted out later by shape. A square turned by
    // 45 degrees fills only half and is dropped.
    if (aspect < 0.55 || aspect > 1.85 || fill < 0.52) return;

    const [x0, y0] = [component.left / scale, component.top / scale];
    // `right` and `bottom` are the last cells inside, so one is added to reach the far edge.
    const [x1, y1] = [(component.right + 1) / scale, (component.bottom + 1) / scale];
    const margin = Math.max(4, 0.65 * (x1 - x0));
    // The outer box includes the spot itself, which lowers the result: a square of 40 on paper of
    // 200 gives about 130, not 160.
    const contrast =
      boxMean(image, x0 - margin, y0 - margin, x1 + margin, y1 + margin) - boxMean(image, x0, y0, x1, y1);
    if (contrast < minContrast) return;

    const centre = {
      x: component.sumX / component.count / scale,
      y: component.sumY / component.count / scale,
    };
    const place = slotOf(centre.x / image.width, centre.y / image.height);
    if (!place) return;
    const base = fill * 50 + (1 - Math.abs(1 - aspect)) * 30 + Math.min(40, contrast * 0.4);
    // Nearness to the picture's corner adds up to 25 points, enough to decide between similar
    // spots but not to outweigh a poor shape.
    const score = base + (1 - place.distance) * 25;
    slots[place.slot].push({ score, box: [x0, y0, x1, y1] });
  });

  // The margin is one grid cell in source pixels, since the coarse box may be off by about that
  // much.
  const markers = SLOTS.map(slot => squaresAmong(image, slots[slot], 1 / scale));
  const best = bestQuadruple(markers, image);
  if (!best) return notFound(image);
  const [tl, tr, bl, br] = best.map(pointOf) as [Point, Point, Point, Point];
  const score = best.reduce((sum, marker) => sum + marker.score, 0) / 4;
  // A mean score of 105 or more counts as full confidence.
  return { found: true, corners: { tl, tr, bl, br }, confidence: Math.min(1, score / 105) };
}

/** A filled bubble is as dark and as large as a corner square; only its shape tells them apart. */
function squaresAmong(image: GreyImage, spots: Spot[], margin: number): Marker[] {
  // Eight per corner keep the later search to at most 8^4 = 4096 combinations.
  return spots
    .sort((a, b) => b.score - a.score)
    .slice(0, 8)
    .flatMap(({ score, box }) => {
      const shape = measureShape(image, box, margin);
      return shape.squareness >= 0.2 ? [{ ...shape, score }] : [];
    });
}

/**
 * Looks at a dark spot at full resolution. Its outline's fourth harmonic is 0.43 for a square, whichever way it is
 * turned and however blurred, and near 0 for anything round.
 */
function measureShape(image: GreyImage, [x0, y0, x1, y1]: Box, margin: number) {
  const { gray, width, height } = image;
  const [w, h] = [x1 - x0, y1 - y0];
  const core = boxMean(image, x0 + w / 4, y0 + h / 4, x1 - w / 4, y1 - h / 4);
  // This box has four times the spot's area. With a core of 40 and paper of 200 it averages 160,
  // and the limit becomes 20 + 600 / 6 = 120, halfway between the two.
  const around = boxMean(image, x0 - w / 2, y0 - h / 2, x1 + w / 2, y1 + h / 2);
  // The square itself covers a quarter of its surroundings.
  const limit = core / 2 + (4 * around - core) / 6;
  const [left, right] = [Math.max(0, Math.floor(x0 - margin)), Math.min(width - 1, Math.ceil(x1 + margin))];
  const [top, bottom] = [Math.max(0, Math.floor(y0 - margin)), Math.min(height - 1, Math.ceil(y1 + margin))];
  let [count, sumX, sumY] = [0, 0, 0];
  for (let y = top; y <= bottom; y++)
    for (let x = left; x <= right; x++) {
      if (gray[y * width + x]! >= limit) continue;
      count++;
      sumX += x;
      sumY += y;
    }
  // Without a pixel below the limit these are NaN, but `total` then stays 0, squareness becomes 0
  // and the spot is dropped.
  const [x, y] = [sumX / count, sumY / count];
  let [real, imaginary, total, spread] = [0, 0, 0, 0];
  for (let row = top; row <= bottom; row++)
    for (let column = left; column <= right; column++) {
      if (gray[row * width + column]! >= limit) continue;
      const [dx, dy] = [column - x, row - y];
      // Squaring (dx, dy) as a complex number twice gives its fourth power. Over a disc these
      // powers cancel; over a square they add up, and turning it changes only the direction of the
      // sum, not its length.
      const [a, b] = [dx * dx - dy * dy, 2 * dx * dy];
      real += a * a - b * b;
      imaginary += 2 * a * b;
      total += (dx * dx + dy * dy) ** 2;
      // A solid square gives 6 * spread = count². A QR corner pattern of 7 modules, with 33 dark
      // ones, gives 1857 against 1089, a factor of 1.7 and so over the limit of 1.25.
      spread += dx * dx + dy * dy;
    }
  // The squares in the corners of a QR code are as large, but hollow.
  const isSolid = 6 * spread < 1.25 * count ** 2;
  return {
    x,
    y,
    side: Math.sqrt(count),
    squareness: isSolid && total > 0 ? Math.hypot(real, imaginary) / total : 0,
  };
}

/** The best four squares that may belong to one sheet. */
function bestQuadruple(markers: readonly Marker[][], image: GreyImage): Marker[] | null {
  const [topLeft, topRight, bottomLeft, bottomRight] = markers as [Marker[], Marker[], Marker[], Marker[]];
  // Stays null when any corner has no candidate, as the nested loops then never reach a full set.
  let best: Marker[] | null = null;
  let highest = Number.NEGATIVE_INFINITY;
  for (const tl of topLeft)
    for (const tr of topRight)
      for (const bl of bottomLeft)
        for (const br of bottomRight) {
          const score = tl.score + tr.score + bl.score + br.score;
          const sides = [tl.side, tr.side, bl.side, br.side];
          const areAlike = Math.max(...sides) <= 1.6 * Math.min(...sides);
          // The cheap score test comes first; on equal scores the earlier set stays.
          if (score <= highest || !areAlike || !isSheetLike({ tl, tr, bl, br }, image)) continue;
          highest = score;
          best = [tl, tr, bl, br];
        }
  return best;
}

const pointOf = ({ x, y }: Point): Point => ({ x, y });

function notFound({ width, height }: GreyImage): CornerSearchResult {
  const [left, right, top, bottom] = [0.08 * width, 0.92 * width, 0.08 * height, 0.92 * height];
  const corners = {
    tl: { x: left, y: top },
    tr: { x: right, y: top },
    bl: { x: left, y: bottom },
    br: { x: right, y: bottom },
  };
  return { found: false, corners, confidence: 0 };
}

function isSheetLike({ tl, tr, bl, br }: SheetCorners, { width, height }: GreyImage): boolean {
  const [top, bottom] = [tr.x - tl.x, br.x - bl.x];
  const [left, right] = [bl.y - tl.y, br.y - tr.y];
  // Also rejects negative and zero lengths, from swapped or coinciding corners, before the
  // divisions below.
  if (Math.min(top, bottom) <= 0.28 * width || Math.min(left, right) <= 0.28 * height) return false;
  if (Math.min(top, bottom) / Math.max(top, bottom) < 0.55) return false;
  if (Math.min(left, right) / Math.max(left, right) < 0.55) return false;
  return Math.max(top, bottom, left, right) / Math.max(1, Math.min(top, bottom, left, right)) <= 2.8;
}

/** The perspective that puts the unit square's corners onto the given ones. */
export function computeHomography(corners: SheetCorners): Homography {
  const { tl, tr, bl, br } = corners;
  const [dx1, dy1, dx2, dy2] = [tr.x - br.x, tr.y - br.y, bl.x - br.x, bl.y - br.y];
  // Both sums are zero when the corners form a parallelogram; no perspective terms are needed
  // then.
  const sx = tl.x - tr.x + br.x - bl.x;
  const sy = tl.y - tr.y + br.y - bl.y;
  const isAffine = Math.abs(sx) < 0.0001 && Math.abs(sy) < 0.0001;
  const det = dx1 * dy2 - dx2 * dy1;
  // Here `tr`, `br` and `bl` lie nearly on one line and the division would blow up. The zeros tell
  // projectPoint to interpolate between the corners instead.
  if (!isAffine && Math.abs(det) < 0.00001)
    return { h0: 0, h1: 0, h2: 0, h3: 0, h4: 0, h5: 0, h6: 0, h7: 0, isAffine: true, corners };
  const h6 = isAffine ? 0 : (sx * dy2 - sy * dx2) / det;
  // For corners (0, 0), (100, 0), (0, 100) and `br` at (80, 100), h6 is 0 and h7 is -2000 / -8000
  // = 0.25. Projecting (1, 1) then gives (100 / 1.25, 125 / 1.25) = (80, 100).
  const h7 = isAffine ? 0 : (dx1 * sy - dy1 * sx) / det;
  return {
    h0: tr.x - tl.x + h6 * tr.x,
    h1: bl.x - tl.x + h7 * bl.x,
    h2: tl.x,
    h3: tr.y - tl.y + h6 * tr.y,
    h4: bl.y - tl.y + h7 * bl.y,
    h5: tl.y,
    h6,
    h7,
    isAffine,
    corners,
  };
}

export function projectPoint(H: Homography, u: number, v: number): Point {
  const w = H.h6 * u + H.h7 * v + 1;
  // A parallelogram turned by exactly a quarter has these zeros too; interpolation gives the same
  // points there.
  const isDegenerate = H.h0 === 0 && H.h4 === 0 && H.h6 === 0 && H.h7 === 0;
  if (isDegenerate || Math.abs(w) < 0.00001) return bilinearPoint(H.corners, u, v);
  return { x: (H.h0 * u + H.h1 * v + H.h2) / w, y: (H.h3 * u + H.h4 * v + H.h5) / w };
}

/**
 * The weights sum to 1 and each corner is met exactly, but spacing stays even along the edges,
 * without foreshortening. The centre is the plain mean of the four corners.
 */
export function bilinearPoint({ tl, tr, bl, br }: SheetCorners, u: number, v: number): Point {
  const [a, b, c, d] = [(1 - u) * (1 - v), u * (1 - v), (1 - u) * v, u * v];
  return { x: a * tl.x + b * tr.x + c * bl.x + d * br.x, y: a * tl.y + b * tr.y + c * bl.y + d * br.y };
}

export const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);
