import { median, quantile } from './image';
import { type QuestionRow, type RingRows, stepOf } from './ringRows';
import type { Point } from './types';

/** More than any paper holds: a pattern on the table may go on for ever. */
const MOST_ROWS = 60;

/** The rows of a column by their number from the top, counted as on the paper. */
export type GridColumn = ReadonlyMap<number, QuestionRow>;

const plus = (a: Point, b: Point, times = 1): Point => ({ x: a.x + times * b.x, y: a.y + times * b.y });
const minus = (a: Point, b: Point): Point => plus(a, b, -1);
const firstOf = ({ places }: QuestionRow) => places[0]!;

/** The places of a row on the way from one to another; beyond the second for a share above 1. */
export const rowTowards = (from: QuestionRow, to: QuestionRow, share: number): Point[] =>
  from.places.map((place, at) => plus(place, minus(to.places[at]!, place), share));

/** How far the columns lean: perspective and a turned sheet tilt them otherwise than the rows. */
function leanOf(rows: readonly QuestionRow[], size: number): number {
  return median(
    rows.flatMap((row, at) => {
      let [nearest, lean] = [6 * size, Number.NaN];
      for (const other of rows.slice(at + 1)) {
        const { x, y } = minus(firstOf(other), firstOf(row));
        if (y < 0.6 * size || Math.hypot(x, y) >= nearest) continue;
        [nearest, lean] = [Math.hypot(x, y), x / y];
      }
      return Math.abs(lean) < 0.7 ? [lean] : [];
    }),
  );
}

/** Ties every row to the nearest one below it in the same column; `rows` are sorted from the top. */
function linkRows(rows: readonly QuestionRow[], size: number): QuestionRow[][] {
  const lean = leanOf(rows, size);
  const columns: QuestionRow[][] = [];
  for (const row of rows) {
    const above = columns.filter(column => {
      const last = column.at(-1)!;
      const { x, y } = minus(firstOf(row), firstOf(last));
      const wider = row.step.x / last.step.x;
      return y >= 0.6 * size && Math.abs(x - lean * y) <= 0.45 * row.step.x && wider > 0.8 && wider < 1.25;
    });
    if (above.length === 0) columns.push([row]);
    else
      above
        .reduce((low, other) => (firstOf(other.at(-1)!).y > firstOf(low.at(-1)!).y ? other : low))
        .push(row);
  }
  return columns.filter(({ length }) => length > 1);
}

/** The height of a row against the distance of its options: perspective changes both, their ratio hardly. */
const heightOf = (above: QuestionRow, below: QuestionRow) =>
  (2 * (firstOf(below).y - firstOf(above).y)) / (above.step.x + below.step.x);

const heightsOf = (rows: readonly QuestionRow[]) => rows.slice(1).map((row, at) => heightOf(rows[at]!, row));

/** Every second row may be missing: only the least heights are those of single rows. */
function singleHeight(heights: readonly number[]): number {
  const least = quantile(heights, 0.1);
  return median(heights.filter(height => height < 1.35 * least));
}

/** How far from each expected place of a row a ring stands; letters of a heading are smaller. */
function ringsNear(
  { blobs, sizePerStep }: RingRows,
  expected: readonly Point[],
  reach = 0.35,
): (Point | null)[] {
  const width = stepOf(expected).x;
  return expected.map(place => {
    let [nearest, offset] = [reach * width, null as Point | null];
    for (const blob of blobs) {
      const away = Math.hypot(blob.x - place.x, blob.y - place.y);
      if (away < nearest && blob.size > 0.8 * sizePerStep * width)
        [nearest, offset] = [away, minus(blob, place)];
    }
    return offset;
  });
}

/** The question whose options are expected there, when enough of its rings are. */
function rowAt(paper: RingRows, expected: readonly Point[], least: number): QuestionRow | null {
  const step = stepOf(expected);
  const found = ringsNear(paper, expected).filter(ring => ring !== null);
  const shift = { x: median(found.map(({ x }) => x)), y: median(found.map(({ y }) => y)) };
  // What lies elsewhere belongs to another row, or is a speck.
  const level = found.filter(({ x, y }) => Math.hypot(x - shift.x, y - shift.y) < 0.13 * step.x);
  return level.length < least ? null : { places: expected.map(place => plus(place, shift)), step };
}

/** Where the next row beyond the last one is expected; a longer way back errs less. */
function beyond(column: readonly QuestionRow[], last: number, inwards: 1 | -1): Point[] {
  const way = Math.min(3, column.length - 1);
  return rowTowards(column[last + inwards * way]!, column[last]!, 1 + 1 / way);
}

/**
 * Counts from neighbour to neighbour, with the rows between and beyond them of which only a part was found. Null when
 * nothing stands in a gap: nobody knows how many rows it hides.
 */
function countRows(paper: RingRows, rows: readonly QuestionRow[], usual: number): QuestionRow[] | null {
  const column = [rows[0]!];
  for (const row of rows.slice(1)) {
    const above = column.at(-1)!;
    const steps = Math.round(heightOf(above, row) / usual);
    for (let step = 1; step < steps; step++) {
      const between = rowAt(paper, rowTowards(above, row, step / steps), 1);
      if (!between) return null;
      column.push(between);
    }
    if (steps > 0) column.push(row);
  }
  const hidesRow = (row: QuestionRow, at: number) =>
    at > 0 && ringsNear(paper, rowTowards(column[at - 1]!, row, 0.5), 0.12).some(ring => ring !== null);
  if (column.length < 2 || column.some(hidesRow)) return null;
  // Beyond the last whole row one ring may be anything.
  const least = Math.max(2, rows[0]!.places.length - 2);
  const below = () => rowAt(paper, beyond(column, column.length - 1, -1), least);
  for (let row = below(); row && column.length < MOST_ROWS; row = below()) column.push(row);
  const above = () => rowAt(paper, beyond(column, 0, 1), least);
  for (let row = above(); row && column.length < MOST_ROWS; row = above()) column.unshift(row);
  return column;
}

/** How many rows lower a column begins than its neighbour, whose rows are followed across the gap between them. */
function rowsBelow(neighbour: readonly QuestionRow[], column: readonly QuestionRow[]): number {
  const offsets = neighbour.flatMap((row, at) => {
    const heights = column.map(other => {
      const { x, y } = minus(firstOf(other), firstOf(row));
      // Bent paper turns the line on its way.
      return y - (x * (row.step.y / row.step.x + other.step.y / other.step.x)) / 2;
    });
    const below = heights.findIndex(height => height > 0);
    const next = below < 0 ? heights.length - 1 : Math.max(1, below);
    const [high, low] = [heights[next - 1]!, heights[next]!];
    const place = next - 1 - high / (low - high);
    return place > -0.5 && place < column.length - 0.5 ? [at - place] : [];
  });
  return offsets.length > 0 ? median(offsets) : Number.NaN;
}

/** Numbers the rows of all columns from one line on; what doesn't begin beside the longest column is another block. */
function levelColumns(columns: readonly QuestionRow[][]): GridColumn[] {
  const sorted = [...columns].sort((a, b) => firstOf(a[0]!).x - firstOf(b[0]!).x);
  const longest = sorted.reduce((most, other) => (other.length > most.length ? other : most));
  const at = sorted.indexOf(longest);
  const found = [{ rows: longest, top: 0 }];
  for (const side of [sorted.slice(0, at).reverse(), sorted.slice(at + 1)]) {
    let neighbour = found[0]!;
    for (const rows of side) {
      const top = neighbour.top + rowsBelow(neighbour.rows, rows);
      if (!(Math.abs(top) < 1.5 && Math.abs(top - Math.round(top)) < 0.3)) continue;
      neighbour = { rows, top: Math.round(top) };
      found.push(neighbour);
    }
  }
  const highest = Math.min(...found.map(({ top }) => top));
  return found
    .sort((a, b) => firstOf(a.rows[0]!).x - firstOf(b.rows[0]!).x)
    .map(({ rows, top }) => new Map(rows.map((row, at) => [at + top - highest, row])));
}

/** Where the options of any row stand, found or not: then its column's nearest rows lead there. */
export function placesIn(column: GridColumn, row: number): Point[] {
  const known = column.get(row);
  if (known) return known.places;
  const numbers = [...column.keys()].sort((a, b) => Math.abs(a - row) - Math.abs(b - row));
  const [near, next] = [numbers[0]!, numbers[Math.min(3, numbers.length - 1)]!];
  return rowTowards(column.get(near)!, column.get(next)!, (row - near) / (next - near));
}

/** The columns of a grid, from left to right; none when one of them can't be counted. */
export function findRingColumns(paper: RingRows): GridColumn[] {
  const linked = linkRows(paper.rows, paper.size);
  if (linked.length === 0) return [];
  const counted = linked.map(rows => {
    const own = heightsOf(rows);
    return countRows(paper, rows, singleHeight(own.length > 2 ? own : linked.flatMap(heightsOf)));
  });
  const longest = Math.max(...linked.map(({ length }) => length));
  if (linked.some(({ length }, at) => 2 * length > longest && !counted[at])) return [];
  const columns = levelColumns(counted.filter(column => column !== null));
  // Half a row beyond the others may be a whole one in a shadow, and all numbers would be wrong.
  const height = Math.max(...columns.flatMap(column => [...column.keys()])) + 1;
  const isOpen = columns.some(column =>
    [-1, height].some(row => ringsNear(paper, placesIn(column, row)).some(ring => ring !== null)),
  );
  return isOpen ? [] : columns;
}
