/*
 * Finds where a printed answer grid lies in a grey image by trying many placements and keeping the
 * one that scores best. Rough quadrilaterals come from the configured region, a usual spot low on
 * the page and boxes around bubble-like blobs, each tried with several column and row counts. The
 * best are scored again on all questions, one is refined in small steps, and then each column is
 * placed by itself. Where too few questions hit, the configured region is returned with snapped
 * false. Moving a finished placement by whole letters or rows is a separate step that looks at no
 * image.
 */
import { blobSetBoxes, findBubbleBlobSets, quadsFromBoxes } from './blobs';
import {
  type Adjustments,
  adjustQuad,
  type ColumnPlacement,
  optionPitch,
  type Shape,
  type Subject,
  scoreColumnFit,
  scoreGridFit,
  UNCHANGED,
} from './gridFit';
import type { GreyImage } from './image';
import { clamp, type GridPlacement } from './layout';
import { computeHomography, distance } from './locate';
import type { GridConfig, SheetCorners } from './types';

export interface GridSnapResult {
  /** The quadrilateral whose unit square carries `buildGridLayout`. */
  corners: SheetCorners;
  columns: number;
  rowsPerCol: number;
  placement: GridPlacement;
  /**
   * False when the corners are merely the configured region; columns and rowsPerCol may still come
   * from the best trial.
   */
  snapped: boolean;
}

/**
 * One rough trial. Its score and hits are taken per question tried, so that shapes tried on lists
 * of different length can be compared.
 */
interface Candidate {
  quad: SheetCorners;
  fromCluster: boolean;
  columns: number;
  rows: number;
  coarseScore: number;
  hitsRatio: number;
  aspectOk: boolean;
  weight: number;
}

/** How schools print grids of common lengths. */
const USUAL_SHAPES: Record<number, readonly Shape[]> = {
  50: [
    [4, 13],
    [5, 10],
    [2, 25],
  ],
  45: [
    [4, 13],
    [3, 15],
    [4, 12],
    [5, 9],
  ],
  40: [
    [4, 10],
    [4, 13],
    [2, 20],
    [5, 8],
  ],
  35: [
    [4, 9],
    [4, 10],
    [3, 12],
    [2, 18],
  ],
  30: [
    [3, 10],
    [2, 15],
    [4, 8],
    [4, 10],
  ],
  25: [
    [2, 13],
    [3, 9],
    [1, 25],
  ],
  20: [
    [2, 10],
    [4, 5],
    [1, 20],
  ],
};

/**
 * Shapes worth trying, the configured one first if it can hold all questions, at most five and
 * without repeats. For 22 questions in 2 columns of 11 this gives 2x11, 4x6, 3x8, 5x5 and 1x22.
 */
export function candidateGridShapes(questionCount: number, columns: number, rows: number): Shape[] {
  const shapes: Shape[] = [[columns, rows]];
  if (questionCount >= 36 && questionCount <= 49 && columns === 4) shapes.push([4, 13]);
  const usual = USUAL_SHAPES[questionCount];
  if (usual) shapes.push(...usual);
  else {
    for (const count of [columns, 4, 3, 2, 5, 1]) {
      const needed = Math.ceil(questionCount / count);
      if (needed >= 2 && needed <= 50) shapes.push([count, needed]);
    }
  }
  // Must come before the cut to five, or shapes too small for the exam would use up places. The
  // Map keeps the first position of a repeated shape, so the order of preference survives.
  const fitting = shapes.filter(([c, r]) => c >= 1 && c <= 5 && r >= 1 && c * r >= questionCount);
  return [...new Map(fitting.map(shape => [shape.join(), shape])).values()].slice(0, 5);
}

const range = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, at) => from + at);

/** For long exams every second question will do, with the ends of all columns. */
function thinned(questionCount: number, rows: number): number[] {
  // With 40 questions in columns of 10, the odd ones and 10, 20, 30 and 40 remain: 24 of 40. The
  // column ends matter because a grid that is a row off shows there first.
  const all = range(1, questionCount);
  if (questionCount <= 30) return all;
  return all.filter(
    number =>
      number % 2 === 1 || number === questionCount || (number - 1) % rows === 0 || number % rows === 0,
  );
}

const WIDENED = { dTL: -0.025, dTR: 0.025, dBL: -0.025, dBR: 0.025, dT: -0.025, dB: 0.025 };
const TRIAL_ANGLES = [-0.3, -0.22, -0.14, -0.08, -0.035, 0, 0.035, 0.08, 0.14, 0.22, 0.3];

interface Start {
  quad: SheetCorners;
  rotations: readonly number[];
}

/** Where the grid is expected, in the configured region and low on an upright page. */
function expectedPlaces(
  { width, height }: GreyImage,
  config: GridConfig,
  rows: number,
  smart: boolean,
): Start[] {
  const insetX = config.roiWidth * 0.025;
  const insetY = rows > 1 || smart ? config.roiHeight * 0.055 : 0;
  const box = (left: number, top: number, right: number, bottom: number): SheetCorners => ({
    tl: { x: left * width, y: top * height },
    tr: { x: right * width, y: top * height },
    bl: { x: left * width, y: bottom * height },
    br: { x: right * width, y: bottom * height },
  });
  const region = box(
    config.roiLeft + insetX,
    config.roiTop + insetY,
    config.roiLeft + config.roiWidth - insetX,
    config.roiTop + config.roiHeight - insetY,
  );
  // Without smart detection the region is taken as configured: no turning and no second place.
  if (!smart) return [{ quad: region, rotations: [0] }];
  const places: Start[] = [
    { quad: region, rotations: config.roiHeight > 0.55 ? [-0.07, 0, 0.07] : [-0.14, -0.07, 0, 0.07, 0.14] },
  ];
  if (height >= 1.05 * width)
    places.push({ quad: box(0.1, 0.635, 0.9, 0.908), rotations: [-0.04, -0.02, 0, 0.02, 0.04] });
  return places;
}

/** The grid as configured, where the picture is expected to show it. */
export function expectedGrid(image: GreyImage, questionCount: number, config: GridConfig): GridSnapResult {
  // A missing or zero column count becomes 2, and missing rows follow from it: 45 questions in 2
  // columns need 23 rows.
  const columns = clamp(config.columns || 2, 1, 5);
  const rowsPerCol = Math.max(1, config.rowsPerCol || Math.ceil(questionCount / columns));
  // The configured region is the first place in the list in either mode, so it can be taken
  // without a check.
  const [region] = expectedPlaces(image, config, rowsPerCol, config.smartDetect !== false);
  return { corners: region!.quad, columns, rowsPerCol, placement: {}, snapped: false };
}

/** Lays a grid over marks whose printed outlines can't be recognised: many rough trials, the best one refined. */
export function snapGrid(image: GreyImage, questionCount: number, config: GridConfig): GridSnapResult {
  const expected = expectedGrid(image, questionCount, config);
  const { columns: columns0, rowsPerCol: rows0 } = expected;
  const smart = config.smartDetect !== false;
  const subject: Subject = { image, options: config.optionCount || 4 };
  const all = range(1, questionCount);
  const places = expectedPlaces(image, config, rows0, smart);

  // Without smart detection there are no blob boxes, and just the configured shape is tried in its
  // region.
  const sets = smart ? findBubbleBlobSets(image) : [];
  const boxes = TRIAL_ANGLES.map(angle => ({ angle, boxes: blobSetBoxes(sets, angle) })).filter(
    ({ boxes }) => boxes.length > 0,
  );
  const candidates: Candidate[] = [];

  /** Adds every placement of these shapes that speaks for itself. */
  function scoreCandidateShapes(shapes: readonly Shape[]): void {
    // Each call adds to the same candidates and sorts them all again, so candidates[0] is the best
    // of every shape tried so far.
    for (const shape of shapes) {
      const [columns, rows] = shape;
      const list = thinned(questionCount, rows);
      // A mild leaning towards the configuration: 4% more for the same shape, 2% more for the same
      // columns, 4% less for other columns.
      const preference = columns !== columns0 ? 0.96 : rows === rows0 ? 1.04 : 1.02;
      const consider = (quad: SheetCorners, fromCluster: boolean) => {
        const fit = scoreGridFit(subject, quad, shape, UNCHANGED, list);
        if (fit.score <= 0) return;
        const top = distance(quad.tl, quad.tr);
        // The quadrilateral's top and bottom edges run through the first and last rows, so 10 rows
        // span 9 gaps.
        const pitch = rows > 1 ? distance(quad.tl, quad.bl) / (rows - 1) : 0;
        const ratio = optionPitch(top / columns, 0.63, subject.options) / Math.max(4, pitch);
        const tilt = Math.abs(Math.atan2(quad.tr.y - quad.tl.y, quad.tr.x - quad.tl.x));
        // Up to 0.1 radians of tilt costs nothing. At 0.3 the factor is 1 - 0.2 * 0.55 = 0.89, and
        // it does not fall below 0.75.
        const weight = preference * Math.max(0.75, 1 - Math.max(0, tilt - 0.1) * 0.55);
        candidates.push({
          quad,
          fromCluster,
          columns,
          rows,
          coarseScore: (fit.score / Math.max(1, list.length)) * weight,
          hitsRatio: fit.hits / Math.max(1, list.length),
          aspectOk: rows <= 1 || (ratio >= 0.33 && ratio <= 2.4),
          weight,
        });
      };
      for (const { quad, rotations } of places)
        for (const rot of rotations)
          for (const widened of [{}, WIDENED])
            consider(adjustQuad(quad, { ...UNCHANGED, ...widened, rot }), false);
      for (const { angle, boxes: found } of boxes)
        for (const quad of quadsFromBoxes(found, angle, columns, rows)) consider(quad, true);
    }
    candidates.sort((a, b) => b.coarseScore - a.coarseScore);
  }

  const shapes: Shape[] = smart ? candidateGridShapes(questionCount, columns0, rows0) : [[columns0, rows0]];
  scoreCandidateShapes(shapes.slice(0, 1));
  scoreCandidateShapes(shapes.slice(1).filter(([columns]) => columns === columns0));
  // Other column counts are tried only if the leader is doubtful: too few hits, odd proportions or
  // a low score. With 24 questions tried, 18 hits are needed to pass 0.72.
  const leader = candidates[0];
  if (!leader || leader.hitsRatio < 0.72 || !leader.aspectOk || leader.coarseScore < 115)
    scoreCandidateShapes(shapes.slice(1).filter(([columns]) => columns !== columns0));

  // Stands if no trial scored above zero, so that refining still has a quadrilateral to start
  // from.
  let base: Pick<Candidate, 'quad' | 'fromCluster' | 'columns' | 'rows'> = {
    quad: expected.corners,
    fromCluster: false,
    columns: columns0,
    rows: rows0,
  };
  let highest = Number.NEGATIVE_INFINITY;
  // Second round, now on all questions and with three guesses of where the letters lie in a
  // column. Only the winning candidate is kept, not its letter position: refine searches for that
  // anew.
  for (const candidate of shortlist(candidates, image)) {
    const { quad, columns, rows, weight } = candidate;
    for (const [bStart, bSpan] of [
      [0.22, 0.64],
      [0.24, 0.6],
      [0.26, 0.62],
    ] as const) {
      const fit = scoreGridFit(subject, quad, [columns, rows], { bStart, bSpan }, all);
      const value = (fit.score / Math.max(1, questionCount)) * weight;
      if (value > highest) [highest, base] = [value, candidate];
    }
  }
  const shape: Shape = [base.columns, base.rows];
  const { adjustments, hits } = refine(subject, base.quad, shape, base.fromCluster, questionCount);
  // Too few hits mean that the fit may be chance. The bar is 6 for 40 questions, 3 for 20, and 2
  // for short exams.
  if (hits < Math.max(2, Math.floor(0.16 * questionCount)))
    return { ...expected, columns: base.columns, rowsPerCol: base.rows };
  const corners = adjustQuad(base.quad, adjustments);
  const placement = fitColumns(subject, corners, shape, adjustments, questionCount);
  return { corners, columns: base.columns, rowsPerCol: base.rows, placement, snapped: true };
}

/** The best candidates, without near-copies and with room for every shape. */
function shortlist(sorted: readonly Candidate[], { width, height }: GreyImage): Candidate[] {
  const taken: Candidate[] = [];
  for (const candidate of sorted) {
    if (taken.length >= 44) break;
    // Only candidates of the same shape count as near-copies, since another shape on the same spot
    // is a different reading. Twelve per shape keeps one shape from filling all 44 places.
    const alike = taken.filter(
      ({ columns, rows }) => columns === candidate.columns && rows === candidate.rows,
    );
    const isNear = ({ quad }: Candidate) =>
      Math.abs(quad.tl.x - candidate.quad.tl.x) <= 0.025 * width &&
      Math.abs(quad.tr.x - candidate.quad.tr.x) <= 0.025 * width &&
      Math.abs(quad.tl.y - candidate.quad.tl.y) <= 0.025 * height &&
      Math.abs(quad.br.y - candidate.quad.br.y) <= 0.025 * height;
    if (alike.length < 12 && !alike.some(isNear)) taken.push(candidate);
  }
  return taken;
}

type Change = Partial<Adjustments>;

/** Improves a placement in fixed steps, from coarse to fine; each step keeps what scores strictly higher. */
function refine(
  subject: Subject,
  base: SheetCorners,
  shape: Shape,
  fromCluster: boolean,
  questionCount: number,
): { adjustments: Adjustments; hits: number } {
  const rows = shape[1];
  const all = range(1, questionCount);
  // The evaluate function reads this variable at each call. Whoever swaps the list must compute
  // best again, as scores over different lists can't be compared.
  let questions = questionCount <= 50 ? all : thinned(questionCount, rows);
  let now = UNCHANGED;
  const evaluate = (adjustments: Adjustments) =>
    scoreGridFit(subject, adjustQuad(base, adjustments), shape, adjustments, questions);
  let best = evaluate(now);

  // Every trial starts from the placement at the stage's beginning, so changes within one stage
  // don't add up. They hold final values, not steps: callers add the current value themselves.
  // With keepsHits, a better score must not cost a hit.
  const stage = (changes: readonly Change[], keepsHits = false) => {
    const from = now;
    for (const change of changes) {
      const trial = { ...from, ...change };
      const fit = evaluate(trial);
      if (fit.score > best.score && (!keepsHits || fit.hits >= best.hits)) [now, best] = [trial, fit];
    }
  };

  stage(
    [-0.04, -0.02, -0.01, 0, 0.01, 0.02, 0.04].flatMap(rot => [
      { rot, bStart: 0.22, bSpan: 0.64 },
      { rot, bStart: 0.25, bSpan: 0.61 },
    ]),
  );
  // Quadrilaterals built from blobs already lie close, so they are searched over a narrower reach.
  const tops = fromCluster ? [-0.05, -0.025, 0, 0.025, 0.05] : [-0.08, -0.04, 0, 0.04, 0.08];
  const bottoms = fromCluster ? tops : [-0.08, -0.04, 0, 0.04, 0.09];
  stage(tops.flatMap(dT => bottoms.flatMap(dB => [-0.04, 0, 0.04].map(tiltY => ({ dT, dB, tiltY })))));

  if (rows >= 5) {
    // A grid that sits one row too high fits almost as well as the right one.
    const shifted = { ...now, dT: now.dT + 1 / (rows - 1) };
    // The comparison uses all questions, then puts the earlier list back. The shifted grid must
    // win by hits, or by more than 20 points if hits are equal.
    const list = questions;
    questions = all;
    const [here, there] = [evaluate(now), evaluate(shifted)];
    questions = list;
    if (there.hits > here.hits || (there.hits === here.hits && there.score > here.score + 20))
      [now, best] = [shifted, there];
  }

  // Taken before the stage, so that its 15 trials shift the corners against one value: what is
  // added on the left is taken off on the right.
  const { dTL, dTR, dBL, dBR } = now;
  stage(
    [-0.04, 0, 0.04, 0.075, 0.11].flatMap(e =>
      [-0.04, 0, 0.04].map(f => ({ dTL: dTL + e, dTR: dTR - e, dBL: dBL + f, dBR: dBR - f })),
    ),
    true,
  );
  const single = (field: keyof Adjustments, steps: readonly number[], limit = Number.POSITIVE_INFINITY) =>
    steps.map(e => ({ [field]: clamp(now[field] + e, -limit, limit) }));
  stage(single('dTL', [-0.015, 0, 0.035, 0.065, 0.09]), true);
  stage(single('dTR', [-0.09, -0.065, -0.035, 0, 0.015]), true);
  stage(single('dBL', [-0.035, 0, 0.035]), true);
  stage(single('dBR', [-0.035, 0, 0.035]), true);

  const sides = fromCluster ? [-0.04, -0.02, 0, 0.02, 0.04] : [-0.07, -0.035, 0, 0.035, 0.07];
  const corners = now;
  // Both left corners move by e and both right ones by f, together with the letter position,
  // because an error in one can hide an error in the other: 5 * 5 * 5 = 125 trials.
  stage(
    sides.flatMap(e =>
      sides.flatMap(f =>
        (
          [
            [0.2, 0.63],
            [0.23, 0.63],
            [0.26, 0.62],
            [0.29, 0.6],
            [0.18, 0.66],
          ] as const
        ).map(([bStart, bSpan]) => ({
          dTL: corners.dTL + e,
          dBL: corners.dBL + e,
          dTR: corners.dTR + f,
          dBR: corners.dBR + f,
          bStart,
          bSpan,
        })),
      ),
    ),
  );

  // From here on all questions count, so best is measured afresh; the hits returned at the end can
  // then be compared with the full question count.
  questions = all;
  best = evaluate(now);
  const limit = fromCluster ? 0.15 : 0.2;
  const wide = [-0.025, -0.012, -0.005, 0.005, 0.012, 0.025];
  const fine = [-0.02, -0.008, 0.008, 0.02];
  const hold = (value: number) => clamp(value, -limit, limit);
  // The second pass starts from what the first one found, as a later field can make a better value
  // possible for an earlier one.
  for (let pass = 0; pass < 2; pass++) {
    const { dTL, dTR, dBL, dBR } = now;
    stage(
      wide.map(e => ({ dTL: hold(dTL + e), dTR: hold(dTR + e), dBL: hold(dBL + e), dBR: hold(dBR + e) })),
    );
    const { dT, dB } = now;
    stage(wide.map(e => ({ dT: dT + e, dB: dB + e })));
    stage(single('dT', fine));
    stage(single('dB', fine));
    for (const corner of ['dTL', 'dTR', 'dBL', 'dBR'] as const) stage(single(corner, fine, limit));
    stage(single('rot', [-0.025, -0.01, 0.01, 0.025]));
    stage(single('tiltY', fine));
    stage(single('keystoneY', [-0.035, -0.015, 0.015, 0.035]));
    const { bStart } = now;
    stage([-0.02, -0.01, 0.01, 0.02].map(e => ({ bStart: clamp(bStart + e, 0.19, 0.32) })));
    const { bSpan } = now;
    stage([-0.02, -0.01, 0.01, 0.02].map(e => ({ bSpan: clamp(bSpan + e, 0.55, 0.72) })));
  }
  return { adjustments: now, hits: best.hits };
}

/** Columns printed as blocks of their own rarely stand at equal distances: each is placed by itself. */
function fitColumns(
  subject: Subject,
  corners: SheetCorners,
  shape: Shape,
  { bStart, bSpan }: Adjustments,
  questionCount: number,
): GridPlacement {
  const [columns, rows] = shape;
  const H = computeHomography(corners);
  const columnWidth = distance(corners.tl, corners.tr) / columns;
  // Questions run down each column. 45 in 4 columns of 13 give 1-13, 14-26, 27-39 and 40-45; a
  // column past the last question gets an empty list.
  const lists = range(0, columns - 1).map(column =>
    range(column * rows + 1, Math.min(questionCount, (column + 1) * rows)),
  );
  const score = (column: number, placement: ColumnPlacement) =>
    scoreColumnFit(subject, H, columnWidth, shape, column, placement, lists[column]!);

  // One letter's distance as a fraction of the grid's width: a span of 0.64 with 4 columns and 4
  // letters gives 0.64 / 12, about 0.053. A single letter has no distance, hence 0.
  const step = subject.options > 1 ? bSpan / (columns * (subject.options - 1)) : 0;
  const long = lists.flatMap((list, column) => (list.length >= 4 ? [column] : []));
  let common = 0;
  // The columns may all sit half a letter or a whole one aside. The longer columns decide this
  // together, as a short one could be misled by a few marks.
  if (step > 0.005 && long.reduce((sum, column) => sum + lists[column]!.length, 0) >= 6) {
    let highest = Number.NEGATIVE_INFINITY;
    for (const m of [-1, -0.5, 0, 0.5, 1]) {
      const placement = { shiftU: m * step, shiftV: 0, start: bStart, span: bSpan };
      const sum = long.reduce((total, column) => total + score(column, placement), 0);
      if (sum > highest) [highest, common] = [sum, m * step];
    }
  }

  const placed = lists.map((list, column): ColumnPlacement => {
    const isLong = list.length >= 4;
    let best: ColumnPlacement = { shiftU: common, shiftV: 0, start: bStart, span: bSpan };
    // Nothing to measure here, so an empty column takes the common shift.
    if (list.length === 0) return best;
    let highest = Number.NEGATIVE_INFINITY;
    const consider = (placement: ColumnPlacement) => {
      const value = score(column, placement);
      if (value > highest) [highest, best] = [value, placement];
    };
    // A column of fewer than 4 questions gets a single trial, as it holds too little to choose
    // between 45.
    for (const e of isLong ? [-0.04, -0.02, 0, 0.02, 0.04] : [0]) {
      for (const byStart of isLong ? [-0.025, 0, 0.025] : [0]) {
        for (const bySpan of isLong ? [-0.02, 0, 0.02] : [0]) {
          const start = clamp(bStart + byStart, 0.18, 0.35);
          // Keeps the last letter within 0.94 of the column. The latest start, 0.35, leaves 0.59,
          // still above the least span of 0.54.
          const span = Math.max(0.54, Math.min(0.73, 0.94 - start, bSpan + bySpan));
          consider({ shiftU: common + e / columns, shiftV: 0, start, span });
        }
      }
    }
    // Held fixed, so that the vertical trials all vary the best sideways placement and not each
    // other.
    const level = best;
    if (isLong) for (const shiftV of [-0.016, -0.008, 0.008, 0.016]) consider({ ...level, shiftV });
    return best;
  });
  return {
    bubblesStartFrac: bStart,
    bubblesSpanFrac: bSpan,
    colShiftsU: placed.map(({ shiftU }) => shiftU),
    colShiftsV: placed.map(({ shiftV }) => shiftV),
    colBStarts: placed.map(({ start }) => start),
    colBSpans: placed.map(({ span }) => span),
  };
}

/** The same grid, further on by some letters and rows. */
export function shiftPlacement(
  placement: GridPlacement,
  columns: number,
  rowsPerCol: number,
  optionCount: number,
  letters: number,
  rows: number,
): GridPlacement {
  const each = range(0, columns - 1);
  return {
    ...placement,
    colShiftsU: each.map(column => {
      // The span is a fraction of one column, so a letter's step is divided by the columns too. It
      // needs at least two letters, as it divides by the gaps between them.
      const span = placement.colBSpans?.[column] ?? placement.bubblesSpanFrac ?? 0.64;
      return (placement.colShiftsU?.[column] ?? 0) + (letters * span) / (columns * (optionCount - 1));
    }),
    colShiftsV: each.map(
      column => (placement.colShiftsV?.[column] ?? 0) + rows / Math.max(1, rowsPerCol - 1),
    ),
  };
}
