/*
 * Turns the rings of a picture into numbered answer bubbles, provided the paper shows the shape
 * that the request describes. Rings are grouped into rows, rows into columns, and the counts are
 * compared with the request; only a fit yields bubbles and corners. Rows and columns live in a
 * levelled frame, so each place is turned back by the paper's angle before it leaves. The search
 * begins with the clearest rings and goes on to paler ones while nothing matches.
 */
import { clamp, getOptionLetters } from './layout';
import { findRingColumns, type GridColumn, placesIn } from './ringColumns';
import { findRingRows, stepOf, turned } from './ringRows';
import type { RingBlob, RingSearch } from './rings';
import type { OptionLetter, Point, SheetCorners } from './types';

/** The shape that an exam expects, and how far the paper may differ from it. */
export interface RingGridRequest {
  jumlahSoal: number;
  cols: number;
  rowsPerCol: number;
  optionCount: number;
  allow4x13Fallback: boolean;
  allowLargerRowFallback: boolean;
  /**
   * Only an explicit false stops after the clear rings; left out, it allows the paler searches.
   */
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
  /**
   * Columns and rows both stay 0 when fewer than three rows were found, even if the status is
   * "mismatch".
   */
  printedCols: number;
  printedRows: number;
  printedOptions: number;
  bubbles: RingBubble[];
  measuredQuestions: number;
  matchedColumns: number;
  corners: SheetCorners | null;
  radius: number;
}

/**
 * Mismatches are spread from this too and share its one `bubbles` array, so nobody may add to that
 * array.
 */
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

/** Groups the rings of a picture into the expected grid, or tells which grid is there instead. */
export function matchRingGrid(found: readonly RingBlob[], request: RingGridRequest): RingGridResult {
  const options = clamp(request.optionCount || 4, 2, 5);
  const questions = Math.max(1, request.jumlahSoal);
  const wantedRows = Math.max(1, request.rowsPerCol);
  const wantedColumns = Math.max(1, request.cols);

  const paper = findRingRows(found, options);
  if (!paper) return NOTHING;
  const { size, printedOptions } = paper;
  // Too few even rows of the expected length. Chains of three to six rings still prove that some
  // grid is there.
  if (paper.rows.length < 3)
    return { ...NOTHING, status: paper.hasChains ? 'mismatch' : 'none', printedOptions };
  const columns = findRingColumns(paper);
  if (columns.length === 0) return NOTHING;
  const radius = size / 2;
  const printedCols = columns.length;
  // Rows count from 0, and a column may begin lower than its neighbours, so its number of entries
  // wouldn't do.
  const printedRows = Math.max(...columns.flatMap(column => [...column.keys()])) + 1;

  const is4x13 =
    request.allow4x13Fallback &&
    questions >= 36 &&
    questions <= 49 &&
    wantedColumns === 4 &&
    printedCols === 4 &&
    printedRows === 13;
  // For 10 wanted rows up to 16 pass, for 20 up to 30, as long as the paper has room for all
  // questions.
  const hasMoreRows =
    request.allowLargerRowFallback &&
    printedCols === wantedColumns &&
    printedRows > wantedRows &&
    printedRows <= Math.min(30, Math.max(wantedRows + 6, Math.ceil(1.6 * wantedRows))) &&
    printedRows * printedCols >= questions;
  const usedRows = is4x13 ? 13 : hasMoreRows ? printedRows : wantedRows;
  // 40 questions on 4 columns of 15 rows fill only 3; the fourth is cut off below.
  const usedColumns = Math.min(wantedColumns, Math.ceil(questions / usedRows));
  // A paper may leave out columns that its questions don't need, and a single column may end
  // early: 7 questions in columns of 10 show 7 rows.
  const fits =
    (printedCols === wantedColumns || printedCols === usedColumns) &&
    printedRows === Math.min(usedRows, questions) &&
    printedOptions === options;
  if (!fits)
    return {
      ...NOTHING,
      status: 'mismatch',
      printedCols,
      printedRows,
      printedOptions,
      radius,
    };

  const used = columns.slice(0, usedColumns);
  const letters = getOptionLetters(options);
  const bubbles: RingBubble[] = [];
  const measured = used.map(() => 0);
  for (let at = 0; at < Math.min(questions, used.length * usedRows); at++) {
    const column = Math.floor(at / usedRows);
    const row = at % usedRows;
    const isMeasured = used[column]!.has(row);
    if (isMeasured) measured[column]!++;
    const places = placesIn(used[column]!, row);
    // Taken from the row's own step, so that rings shrink and grow with the perspective.
    const r = (paper.sizePerStep * stepOf(places).x) / 2;
    for (const [place, point] of places.entries())
      bubbles.push({
        questionNumber: at + 1,
        option: letters[place]!,
        ...turned(point, paper.angle),
        r,
        measured: isMeasured,
      });
  }
  // The last column is judged by its own questions: 45 in columns of 20 leave it 5, of which 3
  // must be found.
  const matchedColumns = measured.filter((count, column) => {
    const size = Math.min(usedRows, questions - column * usedRows);
    return size > 0 && count >= Math.max(1, Math.ceil(0.55 * size));
  }).length;

  // Corners are ring centres at full column height; where the last column ends early, its bottom
  // place is extrapolated.
  const [left, right] = [used[0]!, used.at(-1)!];
  const corner = (column: GridColumn, row: number, option: number) =>
    turned(placesIn(column, row).at(option)!, paper.angle);
  const corners = {
    tl: corner(left, 0, 0),
    tr: corner(right, 0, -1),
    bl: corner(left, usedRows - 1, 0),
    br: corner(right, usedRows - 1, -1),
  };
  return {
    status: 'matched',
    printedCols,
    printedRows: is4x13 || hasMoreRows ? printedRows : wantedRows,
    printedOptions,
    bubbles,
    measuredQuestions: measured.reduce((sum, count) => sum + count, 0),
    matchedColumns,
    corners,
    radius,
  };
}

/** Looks for the expected grid, in paler and paler rings if it may; else tells what the clearest ones show. */
export function detectRingGrid(
  findRings: (search: RingSearch) => readonly RingBlob[],
  request: RingGridRequest,
): RingGridResult {
  let best = matchRingGrid(findRings('clear'), request);
  if (request.allowRelaxed === false) return best;
  for (const search of ['pale', 'faint'] as const) {
    if (best.status === 'matched') break;
    const found = matchRingGrid(findRings(search), request);
    // A mismatch in clearer rings outlasts one in paler rings; only a match replaces it.
    if (found.status === 'matched' || best.status === 'none') best = found;
  }
  return best;
}
