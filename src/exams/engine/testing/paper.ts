/*
 * Draws shapes, text and pencil marks into the pixels of a flat sheet. Callers think in
 * millimetres; each shape gives `paint` a box and a function that says how strongly the colour
 * covers a point, and only `paint` blends pixels. Everything changes the given paper in place, so
 * what is drawn later lies on top. Marks alone use the random generator, and they take a draw for
 * each pixel they look at.
 */
import { normal, type Random } from './random';

export type Colour = readonly [red: number, green: number, blue: number];
export const BLACK: Colour = [15, 23, 42];
export const WHITE: Colour = [255, 255, 255];

/**
 * A sheet of 210 × 297 mm becomes 1260 × 1782 pixels, about 6.7 million bytes. Doubling this makes
 * four times the pixels, and changes how many random draws a mark takes.
 */
const PER_MM = 6;

/** A sheet of paper lying flat, drawn on in millimetres. */
export interface Paper {
  width: number;
  height: number;
  /** RGB, `perMm` pixels to the millimetre. */
  data: Uint8ClampedArray;
  /**
   * Pixels across and down, whereas `width` and `height` are millimetres. A pixel's red lies at
   * (row × columns + column) × 3.
   */
  columns: number;
  rows: number;
  perMm: number;
}

/**
 * The sheet starts at 250, a little darker than `WHITE`.
 */
export function makePaper(width: number, height: number): Paper {
  const [columns, rows] = [Math.round(width * PER_MM), Math.round(height * PER_MM)];
  return {
    width,
    height,
    columns,
    rows,
    perMm: PER_MM,
    data: new Uint8ClampedArray(columns * rows * 3).fill(250),
  };
}

/** Lays a colour over all pixels of a box, as strongly as `cover` says for each (in millimetres). */
export function paint(
  { data, columns, rows, perMm }: Paper,
  [left, top, right, bottom]: readonly [number, number, number, number],
  [red, green, blue]: Colour,
  cover: (x: number, y: number) => number,
): void {
  // Clipped to the sheet, so a shape may hang over its edge without wrapping into the next row.
  const endX = Math.min(columns - 1, Math.ceil(right * perMm));
  const endY = Math.min(rows - 1, Math.ceil(bottom * perMm));
  for (let row = Math.max(0, Math.floor(top * perMm)); row <= endY; row++) {
    for (let column = Math.max(0, Math.floor(left * perMm)); column <= endX; column++) {
      // Asked at the pixel's centre: column 60 is 60.5 / 6, about 10.08 mm. It is called for every
      // pixel of the clipped box, even outside the shape, so a box of another size shifts the
      // random draws of all later marks.
      const share = cover((column + 0.5) / perMm, (row + 0.5) / perMm);
      if (share <= 0) continue;
      const at = (row * columns + column) * 3;
      // A share of 0.4 of red 15 over 250 gives 250 × 0.6 + 15 × 0.4 = 156. Shares above 1 count
      // as 1.
      const rest = 1 - Math.min(1, share);
      data[at] = data[at]! * rest + red * (1 - rest);
      data[at + 1] = data[at + 1]! * rest + green * (1 - rest);
      data[at + 2] = data[at + 2]! * rest + blue * (1 - rest);
    }
  }
}

/** 1 inside, 0 outside, with an edge one pixel wide. */
const inside = (depth: number, perMm: number) => Math.min(1, Math.max(0, depth * perMm + 0.5));

export function drawBox(
  paper: Paper,
  left: number,
  top: number,
  right: number,
  bottom: number,
  colour: Colour,
) {
  // The product of both directions softens the corners too. A point 0.05 mm inside one edge gets
  // 0.05 × 6 + 0.5 = 0.8, one on the edge 0.5.
  const cover = (x: number, y: number) =>
    inside(Math.min(x - left, right - x), paper.perMm) * inside(Math.min(y - top, bottom - y), paper.perMm);
  paint(paper, [left - 1, top - 1, right + 1, bottom + 1], colour, cover);
}

/**
 * The line is centred on the given edges: 0.4 mm wide at left = 10, it covers 9.8 to 10.2. The
 * horizontal bars reach half a line further out, which closes the corners.
 */
export function drawFrame(
  paper: Paper,
  left: number,
  top: number,
  right: number,
  bottom: number,
  line: number,
  colour: Colour,
) {
  const half = line / 2;
  drawBox(paper, left - half, top - half, right + half, top + half, colour);
  drawBox(paper, left - half, bottom - half, right + half, bottom + half, colour);
  drawBox(paper, left - half, top, left + half, bottom, colour);
  drawBox(paper, right - half, top, right + half, bottom, colour);
}

export function drawRing(paper: Paper, x: number, y: number, radius: number, line: number, colour: Colour) {
  const reach = radius + line;
  paint(paper, [x - reach, y - reach, x + reach, y + reach], colour, (px, py) =>
    inside(line / 2 - Math.abs(Math.hypot(px - x, py - y) - radius), paper.perMm),
  );
}

/** Letters and digits as strokes in a square from (0, 0) to (1, 1). */
const GLYPHS: Record<string, readonly (readonly number[])[]> = {
  A: [
    [0, 1, 0.5, 0, 1, 1],
    [0.2, 0.65, 0.8, 0.65],
  ],
  B: [
    [0.1, 0, 0.1, 1, 0.75, 1, 0.95, 0.75, 0.75, 0.5, 0.1, 0.5],
    [0.1, 0, 0.7, 0, 0.88, 0.25, 0.7, 0.5],
  ],
  C: [[0.95, 0.2, 0.65, 0, 0.3, 0, 0.05, 0.3, 0.05, 0.7, 0.3, 1, 0.65, 1, 0.95, 0.8]],
  D: [[0.1, 0, 0.1, 1, 0.6, 1, 0.95, 0.7, 0.95, 0.3, 0.6, 0, 0.1, 0]],
  E: [
    [0.9, 0, 0.1, 0, 0.1, 1, 0.9, 1],
    [0.1, 0.5, 0.75, 0.5],
  ],
  '0': [[0.3, 0, 0.7, 0, 0.9, 0.3, 0.9, 0.7, 0.7, 1, 0.3, 1, 0.1, 0.7, 0.1, 0.3, 0.3, 0]],
  '1': [[0.25, 0.2, 0.55, 0, 0.55, 1]],
  '2': [[0.1, 0.2, 0.4, 0, 0.8, 0.1, 0.85, 0.4, 0.1, 1, 0.9, 1]],
  '3': [[0.1, 0, 0.85, 0, 0.45, 0.4, 0.85, 0.6, 0.8, 0.9, 0.4, 1, 0.1, 0.9]],
  '4': [[0.7, 1, 0.7, 0, 0.1, 0.7, 0.95, 0.7]],
  '5': [[0.85, 0, 0.2, 0, 0.15, 0.45, 0.6, 0.4, 0.9, 0.65, 0.75, 0.95, 0.1, 1]],
  '6': [[0.75, 0, 0.25, 0.4, 0.1, 0.75, 0.4, 1, 0.8, 0.9, 0.85, 0.6, 0.5, 0.45, 0.15, 0.6]],
  '7': [[0.1, 0, 0.9, 0, 0.4, 1]],
  '8': [[0.5, 0.45, 0.15, 0.2, 0.5, 0, 0.85, 0.2, 0.5, 0.45, 0.1, 0.75, 0.5, 1, 0.9, 0.75, 0.5, 0.45]],
  '9': [[0.25, 1, 0.75, 0.6, 0.9, 0.25, 0.6, 0, 0.2, 0.1, 0.15, 0.4, 0.5, 0.55, 0.85, 0.4]],
  '.': [[0.1, 1, 0.15, 1]],
};

/** Distance to a stroke's path. */
function strokeDistance(stroke: readonly number[], x: number, y: number): number {
  let nearest = Number.POSITIVE_INFINITY;
  // Steps by one point, as neighbouring segments share it: six numbers are three points and two
  // segments.
  for (let at = 0; at + 3 < stroke.length; at += 2) {
    const [x0, y0, x1, y1] = [stroke[at]!, stroke[at + 1]!, stroke[at + 2]!, stroke[at + 3]!];
    const [dx, dy] = [x1 - x0, y1 - y0];
    // Held between 0 and 1, which gives strokes round ends. `|| 1` avoids dividing by zero when
    // two points coincide.
    const along = Math.min(1, Math.max(0, ((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy || 1)));
    nearest = Math.min(nearest, Math.hypot(x - x0 - along * dx, y - y0 - along * dy));
  }
  return nearest;
}

/** Writes a text of the given type size, its capitals centred on a line; returns its width. */
export function write(
  paper: Paper,
  text: string,
  x: number,
  y: number,
  size: number,
  colour: Colour,
  align: 'left' | 'centre' | 'right' = 'left',
  bold = true,
): number {
  // The last letter has no gap after it: at size 4, three letters take 3 × 2.64 - 0.56 = 7.36 mm.
  const [high, wide, advance] = [0.72 * size, 0.52 * size, 0.66 * size];
  const width = text.length * advance - (advance - wide);
  const start = align === 'left' ? x : align === 'right' ? x - width : x - width / 2;
  const line = (bold ? 0.15 : 0.1) * size;
  for (const [at, letter] of [...text].entries()) {
    const [left, top] = [start + at * advance, y - high / 2];
    // A character without a glyph draws nothing but still takes up its advance.
    for (const stroke of GLYPHS[letter] ?? []) {
      // Scaled to millimetres before distances are measured, so that strokes are equally thick in
      // both directions though letters are higher than wide.
      const path = stroke.map((value, place) => (place % 2 === 0 ? left + value * wide : top + value * high));
      paint(paper, [left - line, top - line, left + wide + line, top + high + line], colour, (px, py) =>
        inside(line / 2 - strokeDistance(path, px, py), paper.perMm),
      );
    }
  }
  return width;
}

export type MarkKind = 'full' | 'weak' | 'small' | 'hasty' | 'pen' | 'cross' | 'erased';

/** How dark and how large people mark: a soft pencil, a hard one, in a hurry, with a pen; and what an eraser leaves. */
const MARKS: Record<
  MarkKind,
  { cover: number; size: number; grain: number; wander: number; colour: Colour }
> = {
  full: { cover: 0.85, size: 1, grain: 0.12, wander: 0.08, colour: [62, 62, 66] },
  weak: { cover: 0.5, size: 0.95, grain: 0.2, wander: 0.1, colour: [95, 95, 98] },
  small: { cover: 0.8, size: 0.66, grain: 0.12, wander: 0.16, colour: [66, 66, 70] },
  hasty: { cover: 0.95, size: 0.95, grain: 0.9, wander: 0.14, colour: [60, 60, 64] },
  pen: { cover: 0.97, size: 1.02, grain: 0.05, wander: 0.06, colour: [28, 34, 88] },
  cross: { cover: 0.9, size: 1.1, grain: 0.1, wander: 0.12, colour: [40, 42, 70] },
  erased: { cover: 0.13, size: 1.15, grain: 0.5, wander: 0.1, colour: [90, 90, 94] },
};

/** Marks a bubble the way a hand does. */
export function drawMark(paper: Paper, x: number, y: number, radius: number, kind: MarkKind, random: Random) {
  // `size` and `wander` are in bubble radii; `grain` is the share of colour lost between strokes.
  const { cover, size, grain, wander, colour } = MARKS[kind];
  const [cx, cy] = [x + normal(random) * wander * radius, y + normal(random) * wander * radius];
  const reach = radius * size * (1 + 0.05 * normal(random));
  const [squeeze, tilt, phase] = [1 + 0.08 * normal(random), random() * Math.PI, random() * 6];
  const [cos, sin] = [Math.cos(tilt), Math.sin(tilt)];
  const strength = Math.min(1, cover * (1 + 0.06 * normal(random)));
  // Strokes lie 0.45 mm apart, so a hasty mark shows paper between them.
  paint(paper, [cx - 2 * reach, cy - 2 * reach, cx + 2 * reach, cy + 2 * reach], colour, (px, py) => {
    // The pixel in the mark's own tilted axes, so that strokes and squeeze follow the hand's
    // direction.
    const [along, across] = [(px - cx) * cos + (py - cy) * sin, (py - cy) * cos - (px - cx) * sin];
    // Five waves of 6 % around the outline; a whole number of them lets it close without a jump.
    const edge = reach * (1 + 0.06 * Math.sin(5 * Math.atan2(across, along) + phase));
    const stroke = 0.5 + 0.5 * Math.sin((across / 0.45) * 2 * Math.PI + phase);
    let depth = edge - Math.hypot(along * squeeze, across / squeeze);
    // Two diagonal lines, each 0.6 mm wide. The smaller depth wins, so their arms end at the
    // outline.
    if (kind === 'cross')
      depth = Math.min(
        depth,
        0.3 - Math.min(Math.abs(px - cx - py + cy), Math.abs(px - cx + py - cy)) * Math.SQRT1_2,
      );
    // At full `stroke`, a hasty mark keeps 10 to 37 % of its strength, a full one at least 88 %.
    return inside(depth, paper.perMm) * strength * (1 - grain * stroke * (0.7 + 0.3 * random()));
  });
}
