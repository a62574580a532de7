import { median, quantile } from './image';
import { clamp, getOptionLetters } from './layout';
import { dominantBlobSize, type RingBlob } from './rings';
import type { OptionLetter, Point, SheetCorners } from './types';

/** The shape that an exam expects, and how far the paper may differ from it. */
export interface RingGridRequest {
  jumlahSoal: number;
  cols: number;
  rowsPerCol: number;
  optionCount: number;
  allow4x13Fallback: boolean;
  allowLargerRowFallback: boolean;
  allowRelaxed?: boolean;
}

export interface RingBubble extends Point {
  questionNumber: number;
  option: OptionLetter;
  r: number;
  /** False: its row was not found, the place follows from the others. */
  measured: boolean;
}

export interface RingGridResult {
  /** "mismatch": there is a grid, but not the expected one. */
  status: 'none' | 'mismatch' | 'matched';
  printedCols: number;
  printedRows: number;
  printedOptions: number;
  bubbles: RingBubble[];
  measuredQuestions: number;
  matchedColumns: number;
  corners: SheetCorners | null;
  radius: number;
}

const NOTHING: RingGridResult = {
  status: 'none',
  printedCols: 0,
  printedRows: 0,
  printedOptions: 0,
  bubbles: [],
  measuredQuestions: 0,
  matchedColumns: 0,
  corners: null,
  radius: 0,
};

/** A blob in the grid's own, upright frame. */
interface GridBlob extends RingBlob {
  rx: number;
  ry: number;
}

interface QuestionRow {
  blobs: GridBlob[];
  rx: number;
  ry: number;
}

interface GridColumn {
  rows: QuestionRow[];
  top: number;
  bottom: number;
  rx: number;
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

/** Calls for every blob to the right in the same printed row; `blobs` are sorted by `ry`. */
function eachToTheRight(
  blobs: readonly GridBlob[],
  size: number,
  reach: number,
  found: (from: number, to: number, gap: number) => void,
): void {
  for (let from = 0; from < blobs.length; from++) {
    for (const step of [-1, 1]) {
      for (let to = from + step; to >= 0 && to < blobs.length; to += step) {
        if (Math.abs(blobs[to]!.ry - blobs[from]!.ry) > 0.45 * size) break;
        const gap = blobs[to]!.rx - blobs[from]!.rx;
        if (gap > 0.6 * size && gap <= reach) found(from, to, gap);
      }
    }
  }
}

/** A question's number may be nearly as large as its rings, and tie two columns together. */
function splitAtNumbers(chain: readonly GridBlob[]): GridBlob[][] {
  const usual = median(chain.map(({ size }) => size));
  const rows: GridBlob[][] = [[]];
  for (const blob of chain) {
    if (chain.length > 3 && blob.size < 0.85 * usual) rows.push([]);
    else rows.at(-1)!.push(blob);
  }
  return rows.filter(row => row.length > 0);
}

/** Rows of rings: each blob is tied to its nearest neighbour on the right, unless that one has a nearer partner. */
function linkChains(blobs: readonly GridBlob[], size: number, pitch: number): GridBlob[][] {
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
  const chains: GridBlob[][] = [];
  for (let start = 0; start < blobs.length; start++) {
    if (previous[start]! >= 0) continue;
    const chain: GridBlob[] = [];
    for (let at = start; at >= 0 && chain.length < 40; at = next[at]!) chain.push(blobs[at]!);
    chains.push(...splitAtNumbers(chain));
  }
  return chains;
}

/** The number of options that the paper shows: the exam's, unless rows of another length clearly prevail. */
function printedOptionsOf(
  chains: readonly GridBlob[][],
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

/** Columns of question rows, each cut down to its longest run without a large gap. */
function findColumns(rows: readonly QuestionRow[], size: number, pitch: number) {
  const groups: QuestionRow[][] = [];
  for (const row of [...rows].sort((a, b) => a.rx - b.rx)) {
    const last = groups.at(-1);
    if (last && row.rx - last.at(-1)!.rx <= 1.6 * pitch) last.push(row);
    else groups.push([row]);
  }
  for (const group of groups) group.sort((a, b) => a.ry - b.ry);
  const gaps = groups.flatMap(gapsOf).filter(gap => gap > 0.8 * size);
  const rowPitch = quantile(gaps, 0.35);
  const columns = groups.flatMap((group): GridColumn[] => {
    const runs: QuestionRow[][] = [[]];
    for (const row of group) {
      const last = runs.at(-1)!.at(-1);
      const gap = last ? row.ry - last.ry : Number.POSITIVE_INFINITY;
      if (last && gap > 2.6 * rowPitch) runs.push([row]);
      else if (gap >= 0.5 * rowPitch) runs.at(-1)!.push(row);
    }
    const run = runs.reduce((longest, other) => (other.length > longest.length ? other : longest));
    if (run.length < 2) return [];
    return [{ rows: run, top: run[0]!.ry, bottom: run.at(-1)!.ry, rx: median(run.map(({ rx }) => rx)) }];
  });
  return { columns, rowPitch: gaps.length > 0 ? rowPitch : 0 };
}

const gapsOf = (rows: readonly QuestionRow[]) => rows.slice(1).map((row, at) => row.ry - rows[at]!.ry);

/** The columns that begin and end with the fullest one, and the place of every found row within them. */
function placeRows(columns: readonly GridColumn[], rowPitch: number): Map<number, QuestionRow>[] {
  const fullest = columns.reduce((most, other) => (other.rows.length > most.rows.length ? other : most));
  const aligned = columns
    .filter(
      ({ top, bottom }) =>
        Math.abs(top - fullest.top) <= 1.6 * rowPitch && bottom - fullest.bottom <= 1.6 * rowPitch,
    )
    .sort((a, b) => a.rx - b.rx);
  const commonTop = median(aligned.map(({ top }) => top));
  return aligned.map(({ rows, top }) => {
    const pitch = median(gapsOf(rows).filter(gap => gap < 1.5 * rowPitch)) || rowPitch;
    const offset = Math.max(0, Math.round((top - commonTop) / pitch));
    const placed = new Map<number, QuestionRow>();
    for (const row of rows) {
      const index = Math.round((row.ry - top) / pitch) + offset;
      if (index >= 0 && !placed.has(index)) placed.set(index, row);
    }
    return placed;
  });
}

/** Where an option stands in any row of its column, from the rows that were found. */
type Line = ((row: number) => Point) | null;

function fitLine(points: readonly (Point & { row: number })[], angle: number, rowPitch: number): Line {
  const first = points[0];
  if (!first) return null;
  if (points.length === 1) {
    const [dx, dy] = [-Math.sin(angle) * rowPitch, Math.cos(angle) * rowPitch];
    return row => ({ x: first.x + (row - first.row) * dx, y: first.y + (row - first.row) * dy });
  }
  const meanOf = (value: (point: Point & { row: number }) => number) =>
    points.reduce((sum, point) => sum + value(point), 0) / points.length;
  const [row0, x0, y0] = [meanOf(({ row }) => row), meanOf(({ x }) => x), meanOf(({ y }) => y)];
  const spread = meanOf(({ row }) => (row - row0) ** 2);
  const dx = spread > 0 ? meanOf(({ row, x }) => (row - row0) * (x - x0)) / spread : 0;
  const dy = spread > 0 ? meanOf(({ row, y }) => (row - row0) * (y - y0)) / spread : rowPitch;
  return row => ({ x: x0 + (row - row0) * dx, y: y0 + (row - row0) * dy });
}

/** Groups the rings of a picture into the expected grid, or tells which grid is there instead. */
export function matchRingGrid(found: readonly RingBlob[], request: RingGridRequest): RingGridResult {
  const options = clamp(request.optionCount || 4, 2, 5);
  const questions = Math.max(1, request.jumlahSoal);
  const wantedRows = Math.max(1, request.rowsPerCol);
  const wantedColumns = Math.max(1, request.cols);

  if (found.length < 3 * options) return NOTHING;
  const size = dominantBlobSize(found);
  const alike = found.filter(blob => blob.size >= 0.72 * size && blob.size <= 1.38 * size);
  if (alike.length < 3 * options) return NOTHING;

  const angle = gridAngle(alike, size);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const blobs = alike
    .map(blob => ({ ...blob, rx: blob.x * cos + blob.y * sin, ry: -blob.x * sin + blob.y * cos }))
    .sort((a, b) => a.ry - b.ry);

  const nearest = new Float64Array(blobs.length).fill(Number.POSITIVE_INFINITY);
  eachToTheRight(blobs, size, 5 * size, (from, _, gap) => {
    nearest[from] = Math.min(nearest[from]!, gap);
  });
  const gaps = [...nearest].filter(gap => gap < 5 * size);
  if (gaps.length < options) return NOTHING;
  const pitch = quantile(gaps, 0.4);

  const chains = linkChains(blobs, size, pitch);
  const rows = chains
    .filter(chain => chain.length === options)
    .map(chain => ({
      blobs: chain,
      rx: chain[0]!.rx,
      ry: chain.reduce((sum, { ry }) => sum + ry, 0) / options,
    }));
  const printed = printedOptionsOf(chains, options);
  const radius = size / 2;
  if (rows.length < 3)
    return { ...NOTHING, status: printed.any ? 'mismatch' : 'none', printedOptions: printed.options };

  const { columns, rowPitch } = findColumns(rows, size, pitch);
  if (columns.length === 0 || rowPitch === 0) return NOTHING;
  const placed = placeRows(columns, rowPitch);
  const printedCols = placed.length;
  const printedRows = Math.max(...placed.flatMap(column => [...column.keys()])) + 1;

  const is4x13 =
    request.allow4x13Fallback &&
    questions >= 36 &&
    questions <= 49 &&
    wantedColumns === 4 &&
    printedCols === 4 &&
    printedRows === 13;
  const hasMoreRows =
    request.allowLargerRowFallback &&
    printedCols === wantedColumns &&
    printedRows > wantedRows &&
    printedRows <= Math.min(30, Math.max(wantedRows + 6, Math.ceil(1.6 * wantedRows))) &&
    printedRows * printedCols >= questions;
  const rowsFound = placed.reduce((sum, column) => sum + column.size, 0);
  const lacksOneRow =
    wantedRows >= 5 &&
    printedRows === wantedRows - 1 &&
    rowsFound >= Math.max(4, Math.ceil(0.72 * questions));
  const usedRows = is4x13 ? 13 : hasMoreRows ? printedRows : wantedRows;
  const usedColumns = Math.min(wantedColumns, Math.ceil(questions / usedRows));
  const fits =
    (printedCols === wantedColumns || printedCols === usedColumns) &&
    (printedRows === usedRows || lacksOneRow) &&
    printedRows <= usedRows &&
    printed.options === options;
  if (!fits)
    return {
      ...NOTHING,
      status: 'mismatch',
      printedCols,
      printedRows,
      printedOptions: printed.options,
      radius,
    };

  const used = placed.slice(0, usedColumns);
  const lines = used.map(column =>
    Array.from({ length: options }, (_, option) =>
      fitLine(
        [...column].map(([row, { blobs }]) => ({ row, x: blobs[option]!.x, y: blobs[option]!.y })),
        angle,
        rowPitch,
      ),
    ),
  );
  const letters = getOptionLetters(options);
  const bubbles: RingBubble[] = [];
  const measured = used.map(() => 0);
  for (let at = 0; at < Math.min(questions, used.length * usedRows); at++) {
    const column = Math.floor(at / usedRows);
    const row = at % usedRows;
    const known = used[column]!.get(row);
    if (known) measured[column]!++;
    for (const [place, option] of letters.slice(0, options).entries()) {
      const point = known?.blobs[place] ?? lines[column]![place]?.(row);
      if (point)
        bubbles.push({
          questionNumber: at + 1,
          option,
          x: point.x,
          y: point.y,
          r: radius,
          measured: Boolean(known),
        });
    }
  }
  const matchedColumns = measured.filter((count, column) => {
    const size = Math.min(usedRows, questions - column * usedRows);
    return size > 0 && count >= Math.max(1, Math.ceil(0.55 * size));
  }).length;

  const at = (line: Line | undefined, row: number) => line?.(row);
  const tl = at(lines[0]?.[0], 0);
  const tr = at(lines.at(-1)?.at(-1), 0);
  const bl = at(lines[0]?.[0], usedRows - 1);
  const br = at(lines.at(-1)?.at(-1), usedRows - 1);
  return {
    status: 'matched',
    printedCols,
    printedRows: is4x13 || hasMoreRows ? printedRows : wantedRows,
    printedOptions: printed.options,
    bubbles,
    measuredQuestions: measured.reduce((sum, count) => sum + count, 0),
    matchedColumns,
    corners: tl && tr && bl && br ? { tl, tr, bl, br } : null,
    radius,
  };
}

export function detectRingGrid(
  findRings: (relaxed: boolean) => readonly RingBlob[],
  request: RingGridRequest,
): RingGridResult {
  const strict = matchRingGrid(findRings(false), request);
  if (strict.status === 'matched' || request.allowRelaxed === false) return strict;
  const relaxed = matchRingGrid(findRings(true), request);
  return relaxed.status !== 'matched' && strict.status === 'mismatch' ? strict : relaxed;
}
