/*
 * Rates how well a grid of answer options lies on a grey picture, so that different placements can
 * be compared; higher is better. `adjustQuad` turns a set of adjustments into corners, and
 * `scoreGridFit` projects every option asked for through them and rewards one dark spot on light
 * paper. `scoreColumnFit` refines a single column on a projection that the caller already has.
 * Both use `outsidePenalty` against grids that are one option off. Questions count from 1 and run
 * down each column before the next begins.
 */
import { type GreyImage, meanAround } from './image';
import { clamp } from './layout';
import { computeHomography, distance, type Homography, projectPoint } from './locate';
import type { Point, SheetCorners } from './types';

/** Changes to a quadrilateral, in units of its top and left edge, and where the options stand in a column. */
export interface Adjustments {
  /**
   * The four corner shifts go along the top edge, as parts of its length; positive is towards the
   * right corner.
   */
  dTL: number;
  dTR: number;
  dBL: number;
  dBR: number;
  /**
   * Moves the top edge along the left one, as a part of its length; `dB` does so for the bottom
   * edge.
   */
  dT: number;
  dB: number;
  /**
   * In radians, about the mean of the corners, after all other changes.
   */
  rot: number;
  /**
   * Moves the left side up and the right side down by half of this each.
   */
  tiltY: number;
  /**
   * Makes the left side longer by this much and the right side shorter by as much.
   */
  keystoneY: number;
  /**
   * Where the first option's centre stands, in widths of a column; `bSpan` is the way from there
   * to the last one's. With 0.24 and 0.63, four options stand at 0.24, 0.45, 0.66 and 0.87.
   */
  bStart: number;
  bSpan: number;
}

export const UNCHANGED: Adjustments = {
  dTL: 0,
  dTR: 0,
  dBL: 0,
  dBR: 0,
  dT: 0,
  dB: 0,
  rot: 0,
  tiltY: 0,
  keystoneY: 0,
  bStart: 0.24,
  bSpan: 0.63,
};

export type Shape = readonly [columns: number, rows: number];

/**
 * Builds on the parallelogram that `tl`, `tr` and `bl` span; `br` isn't read, and even without
 * changes the fourth corner is derived from the other three.
 */
export function adjustQuad({ tl, tr, bl }: SheetCorners, by: Adjustments): SheetCorners {
  const [topX, topY, leftX, leftY] = [tr.x - tl.x, tr.y - tl.y, bl.x - tl.x, bl.y - tl.y];
  const { dT, dB, tiltY, keystoneY, rot } = by;
  const at = (a: number, b: number) => ({ x: tl.x + a * topX + b * leftX, y: tl.y + a * topY + b * leftY });
  const corners = {
    tl: at(by.dTL, dT - tiltY / 2 - keystoneY / 2),
    tr: at(1 + by.dTR, dT + tiltY / 2 + keystoneY / 2),
    bl: at(by.dBL, 1 + dB - tiltY / 2 + keystoneY / 2),
    br: at(1 + by.dBR, 1 + dB + tiltY / 2 - keystoneY / 2),
  };
  if (Math.abs(rot) <= 0.0001) return corners;
  const x = (corners.tl.x + corners.tr.x + corners.bl.x + corners.br.x) / 4;
  const y = (corners.tl.y + corners.tr.y + corners.bl.y + corners.br.y) / 4;
  const [cos, sin] = [Math.cos(rot), Math.sin(rot)];
  const turn = (point: Point) => ({
    x: x + (point.x - x) * cos - (point.y - y) * sin,
    y: y + (point.x - x) * sin + (point.y - y) * cos,
  });
  return { tl: turn(corners.tl), tr: turn(corners.tr), bl: turn(corners.bl), br: turn(corners.br) };
}

export interface Fit {
  /**
   * Has no fixed range and may be negative: it is good for comparing placements of the same
   * questions.
   */
  score: number;
  /** Questions with one clear mark on light paper. */
  hits: number;
}

/** The picture and the number of options that a grid is fitted to. */
export interface Subject {
  image: GreyImage;
  options: number;
}

/**
 * Far below what a few questions outside the picture cost, so a rejected placement loses to one
 * that was rated.
 */
const FAILED: Fit = { score: -1_000_000, hits: 0 };

const isInside = ({ width, height }: GreyImage, { x, y }: Point) =>
  x >= 4 && x < width - 4 && y >= 4 && y < height - 4;

/** Rates a placement: one dark option a question, light paper around it, nothing dark beyond the options. */
export function scoreGridFit(
  { image, options }: Subject,
  quad: SheetCorners,
  [columns, rows]: Shape,
  { bStart, bSpan }: Pick<Adjustments, 'bStart' | 'bSpan'>,
  questions: readonly number[],
): Fit {
  const { width, height } = image;
  for (const { x, y } of [quad.tl, quad.tr, quad.bl, quad.br])
    if (x < 2 || x > width - 2 || y < 2 || y > height - 2) return FAILED;
  const top = distance(quad.tl, quad.tr);
  const left = distance(quad.tl, quad.bl);
  // A grid this small in the picture is rejected before anything is measured.
  if (top < 0.24 * width || left < 0.16 * height) return FAILED;

  const H = computeHomography(quad);
  const columnWidth = top / columns;
  const ratio =
    optionPitch(columnWidth, bSpan, options) / Math.max(4, rows > 1 ? left / (rows - 1) : left * 0.5);
  // Compares the distance between options with that between rows. Options 42 px apart in rows 50
  // px apart give 0.84 and a small bonus; a very squeezed or stretched grid keeps 0.42 of its
  // score.
  const likelihood =
    rows === 1 ? 1 : ratio < 0.33 || ratio > 2.4 ? 0.42 : ratio >= 0.65 && ratio <= 1.55 ? 1.04 : 1;
  const half = clamp(0.032 * columnWidth, 1.5, 6);
  const around = Math.max(3.5, 2.2 * half);
  // In widths of the whole grid, as the projection expects, hence the division by `columns`.
  const step = options > 1 ? bSpan / (columns * (options - 1)) : 0;

  let [score, hits] = [0, 0];
  for (const question of questions) {
    // With 10 rows, question 12 is in column 1, row 1, both counted from 0. Questions beyond the
    // last column are skipped.
    const column = Math.floor((question - 1) / rows);
    if (column >= columns) continue;
    const row = (question - 1) % rows;
    // The first row lies on the top edge and the last on the bottom edge: the corners mark the
    // centres of the outer rows, not a frame around them.
    const v = rows > 1 ? row / (rows - 1) : 0.5;
    const first = (column + bStart) / columns;

    let [sum, darkest, second, isOut] = [0, 255, 255, false];
    let [darkX, darkY] = [0, 0];
    for (let option = 0; option < options; option++) {
      const point = projectPoint(H, first + option * step, v);
      if (!isInside(image, point)) {
        isOut = true;
        break;
      }
      const mean = meanAround(image, point.x, point.y, half);
      sum += mean;
      if (mean < darkest) {
        second = darkest;
        darkest = mean;
        darkX = point.x;
        darkY = point.y;
      } else if (mean < second) second = mean;
    }
    // One option outside the picture discards the whole question, at a fixed cost.
    if (isOut) {
      score -= 40;
      continue;
    }
    // The mean of all options but the darkest. Values of 200, 200, 80 and 200 give paper 200 and
    // contrast 120.
    const paper = (sum - darkest) / Math.max(1, options - 1);
    if (paper < 48) continue;
    const contrast = Math.max(0, paper - darkest);
    // A mark is lighter all around, while a large dark patch is dark in the wider window too and
    // earns little here.
    const surround = contrast >= 15 ? Math.max(0, meanAround(image, darkX, darkY, around) - darkest) : 0;
    score += contrast + 0.45 * Math.max(0, second - darkest) + 0.65 * surround;

    // Without a clear mark among the options, the real one may lie just beside them.
    if (step > 0.01 && contrast < 18)
      score -= outsidePenalty({ image, H, first, step, options, v, half, paper, after: 75, before: 40 });
    // A blank question can still earn up to 10 points, if its options are darker than the gap
    // towards the next row, or the previous one for the last row.
    if (contrast < 15 && rows > 1) {
      const gapV = clamp(v + (row === rows - 1 ? -0.5 : 0.5) / (rows - 1), 0, 1);
      const gap = projectPoint(H, first + (step * (options - 1)) / 2, gapV);
      const lead = meanAround(image, gap.x, gap.y, 1.4 * half, 0.8 * half) - sum / Math.max(1, options);
      if (lead >= 7) score += Math.min(10, 0.8 * lead);
    }
    if (contrast >= 17 && surround >= 10) {
      hits++;
      // The outer rows count more, which favours grids whose ends land on marks.
      score += row === 0 || row === rows - 1 ? 140 : 95;
    }
  }
  return { score: score * likelihood, hits };
}

/**
 * A single option has no neighbour; a fifth of the column stands in for the distance.
 */
export const optionPitch = (columnWidth: number, span: number, options: number) =>
  options > 1 ? (columnWidth * span) / (options - 1) : columnWidth * 0.2;

interface OptionRow extends Subject {
  H: Homography;
  /** Where the first option stands and how far it is to the next, in widths of the grid. */
  first: number;
  step: number;
  /** How far down the grid. */
  v: number;
  /** Half an option's width in the picture. */
  half: number;
  /** How light the paper is. */
  paper: number;
  /** What something dark costs beyond the last option, and before the first. */
  after: number;
  before: number;
}

/** Something dark one step beside the options: the grid is probably off by one. */
function outsidePenalty(row: OptionRow): number {
  const { image, H, first, step, options, v, half, paper, after, before } = row;
  let penalty = 0;
  const beyond = projectPoint(H, first + options * step, v);
  if (isInside(image, beyond)) {
    const mean = meanAround(image, beyond.x, beyond.y, half);
    // Both conditions must hold. On paper of 200 a spot of 100 costs 220 plus `after`; the side
    // before the first option has stricter limits and a lower factor.
    if (mean < Math.min(150, 0.75 * paper) && paper - mean >= 22) penalty += 2.2 * (paper - mean) + after;
  }
  const ahead = projectPoint(H, first - step, v);
  if (isInside(image, ahead)) {
    const mean = meanAround(image, ahead.x, ahead.y, half);
    if (mean < Math.min(140, 0.7 * paper) && paper - mean >= 26) penalty += 1.4 * (paper - mean) + before;
  }
  return penalty;
}

export interface ColumnPlacement {
  /**
   * Shifts are parts of the whole grid's width and height, while `start` and `span` are in widths
   * of one column.
   */
  shiftU: number;
  shiftV: number;
  start: number;
  span: number;
}

/** Rates the placement of one column within a grid that already lies on the picture. */
export function scoreColumnFit(
  { image, options }: Subject,
  H: Homography,
  columnWidth: number,
  [columns, rows]: Shape,
  column: number,
  { shiftU, shiftV, start, span }: ColumnPlacement,
  questions: readonly number[],
): number {
  const half = clamp(0.044 * columnWidth, 1.8, 7);
  const step = options > 1 ? span / (columns * (options - 1)) : 0;
  const first = (column + start) / columns + shiftU;
  let score = 0;
  for (const question of questions) {
    const row = (question - 1) % rows;
    const v = (rows > 1 ? row / (rows - 1) : 0.5) + shiftV;
    let [sum, darkest, second] = [0, 255, 255];
    for (let option = 0; option < options; option++) {
      const point = projectPoint(H, first + option * step, v);
      // Outside the picture counts as white instead of discarding the question, so it can't pass
      // for a mark.
      const mean = isInside(image, point) ? meanAround(image, point.x, point.y, half) : 255;
      sum += mean;
      if (mean < darkest) {
        second = darkest;
        darkest = mean;
      } else if (mean < second) second = mean;
    }
    const paper = (sum - darkest) / Math.max(1, options - 1);
    if (paper < 48) continue;
    const contrast = Math.max(0, paper - darkest);
    score += contrast + 0.35 * Math.max(0, second - darkest);
    if (contrast >= 17) score += 75;
    // With a single option, or options this close together, looking one step aside tells nothing.
    if (step <= 0.008) continue;
    if (contrast < 18)
      score -= outsidePenalty({ image, H, first, step, options, v, half, paper, after: 80, before: 45 });
    if (rows > 1 && options > 1) {
      const middle = first + (step * (options - 1)) / 2;
      const gap = projectPoint(H, middle, v + (row === rows - 1 ? -0.5 : 0.5) / (rows - 1));
      const ends = [projectPoint(H, first, v), projectPoint(H, first + step * (options - 1), v)];
      // The shift may push these points off the picture; the question then keeps what it has
      // earned so far.
      if (![gap, ...ends].every(point => isInside(image, point))) continue;
      const light = meanAround(image, gap.x, gap.y, 1.4 * half, 0.8 * half);
      // Each end of the row that is darker than the gap earns 14, marked or not, which ties both
      // `start` and `span` to the options.
      for (const { x, y } of ends) if (light - meanAround(image, x, y, 1.2 * half) >= 4) score += 14;
    }
  }
  return score;
}
