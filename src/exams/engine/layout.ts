import type { GridConfig, OptionLetter } from './types';

/** One answer bubble, in fractions of its sheet or grid; `radiusU` is a fraction of the width. */
export interface LayoutBubble {
  questionNumber: number;
  option: OptionLetter;
  u: number;
  v: number;
  radiusU: number;
}

export interface NisBubble {
  digitIndex: number;
  digitValue: number;
  u: number;
  v: number;
  radiusU: number;
}

export interface NisBlock {
  digits: number;
  /** Centre of the first digit's column. */
  left: number;
  /** Centre line of the zeros. */
  top: number;
  width: number;
  height: number;
}

export const DEFAULT_GRID_CONFIG: Readonly<GridConfig> = {
  columns: 2,
  rowsPerCol: 10,
  optionCount: 4,
  roiLeft: 0.05,
  roiTop: 0.08,
  roiWidth: 0.9,
  roiHeight: 0.84,
  threshold: 0.18,
  enableNisBubbles: false,
  nisDigits: 4,
  nisRoiLeft: 0.12,
  nisRoiTop: 0.05,
  nisRoiWidth: 0.34,
  nisRoiHeight: 0.11,
  smartDetect: true,
};

type StoredGridConfig = { [Field in keyof GridConfig]?: GridConfig[Field] | null };

/** Lays configurations over each other, field by field; a later one wins where it says anything. */
export function overlayGridConfigs(...configs: (StoredGridConfig | null | undefined)[]): Partial<GridConfig> {
  const said = configs.flatMap(config => Object.entries(config ?? {}));
  return Object.fromEntries(said.filter(([, value]) => value !== null && value !== undefined));
}

/** The block for the student's number on spare sheets. */
export const NIS_BLOCK_LAYOUT: Readonly<NisBlock> = {
  digits: 4,
  left: 0.062,
  top: 0.068,
  width: 0.152,
  height: 0.132,
};

/** Where the answers stand on a printed sheet, between its header and its footer. */
const FIRST_ROW = 0.265;
const LAST_ROW = 0.925;

export const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

export function getOptionLetters(optionCount: number): OptionLetter[] {
  return optionCount === 5 ? ['A', 'B', 'C', 'D', 'E'] : ['A', 'B', 'C', 'D'];
}

export function defaultColumnsFor(questionCount: number): number {
  if (questionCount <= 10) return 1;
  return questionCount <= 25 ? 2 : 4;
}

/**
 * The answers of the system's own sheet, between the centres of its corner squares. Printer, engine and overlay all
 * take them from here; the alternative only serves as a second reading.
 */
export function buildQrSheetLayout(
  questionCount: number,
  optionCount: number,
  alternative = false,
): LayoutBubble[] {
  const columns = defaultColumnsFor(questionCount);
  const rows = Math.ceil(questionCount / columns);
  const letters = getOptionLetters(optionCount);
  const [start, end] =
    columns === 1
      ? alternative
        ? [0.28, 0.72]
        : [0.26, 0.74]
      : alternative
        ? [0.085, 0.935]
        : [0.045, 0.965];
  const width = (end! - start!) / columns;
  const radiusU = Math.min(0.015, width * 0.082);
  return Array.from({ length: questionCount }, (_, at) => {
    const row = at % rows;
    const v = rows > 1 ? FIRST_ROW + (row * (LAST_ROW - FIRST_ROW)) / (rows - 1) : (FIRST_ROW + LAST_ROW) / 2;
    const first = start! + (Math.floor(at / rows) + 0.28) * width;
    return letters.map((option, place) => ({
      questionNumber: at + 1,
      option,
      u: first + (place * 0.62 * width) / (letters.length - 1),
      v,
      radiusU,
    }));
  }).flat();
}

export function buildNisBubbleLayout({ digits, left, top, width, height }: NisBlock): NisBubble[] {
  const radiusU = Math.min(0.0085, (width / Math.max(1, digits)) * 0.24);
  return Array.from({ length: digits * 10 }, (_, at) => {
    const digitIndex = Math.floor(at / 10);
    const digitValue = at % 10;
    const u = digits > 1 ? left + (digitIndex * width) / (digits - 1) : left + width / 2;
    return { digitIndex, digitValue, u, v: top + (digitValue * height) / 9, radiusU };
  });
}

/** Where the options stand within a column of a grid: option A, and from there to the last one, in column widths. */
export interface GridPlacement {
  bubblesStartFrac?: number;
  bubblesSpanFrac?: number;
  /** By column, where columns differ from each other. */
  colShiftsU?: readonly number[];
  colShiftsV?: readonly number[];
  colBStarts?: readonly number[];
  colBSpans?: readonly number[];
}

/** The answers of a grid printed by others; v runs from the first row's centre line to the last one's. */
export function buildGridLayout(
  questionCount: number,
  columns: number,
  rowsPerCol: number,
  optionCount: number,
  {
    bubblesStartFrac = 0.25,
    bubblesSpanFrac = 0.64,
    colShiftsU,
    colShiftsV,
    colBStarts,
    colBSpans,
  }: GridPlacement = {},
): LayoutBubble[] {
  const letters = getOptionLetters(optionCount);
  const width = 1 / columns;
  const radiusU = Math.min(0.018, width * 0.075);
  const bubbles: LayoutBubble[] = [];
  for (let at = 0; at < Math.min(questionCount, columns * rowsPerCol); at++) {
    const column = Math.floor(at / rowsPerCol);
    const first = (column + (colBStarts?.[column] ?? bubblesStartFrac)) * width + (colShiftsU?.[column] ?? 0);
    const step = ((colBSpans?.[column] ?? bubblesSpanFrac) * width) / (letters.length - 1);
    const v = (rowsPerCol > 1 ? (at % rowsPerCol) / (rowsPerCol - 1) : 0.5) + (colShiftsV?.[column] ?? 0);
    for (const [place, option] of letters.entries())
      bubbles.push({ questionNumber: at + 1, option, u: first + place * step, v, radiusU });
  }
  return bubbles;
}

/** Where a grid's answers are expected in the picture while nothing has been found yet. */
export function buildExternalGridLayout(
  questionCount: number,
  config: Partial<GridConfig>,
  placement: GridPlacement = {},
): LayoutBubble[] {
  const grid: GridConfig = { ...DEFAULT_GRID_CONFIG, ...overlayGridConfigs(config) };
  const columns = clamp(grid.columns || 2, 1, 5);
  const rows = Math.max(1, grid.rowsPerCol || Math.ceil(questionCount / columns));
  const insetX = grid.roiWidth * 0.025;
  const insetY = rows > 1 ? grid.roiHeight * 0.055 : 0;
  const width = Math.max(0.1, grid.roiWidth - 2 * insetX);
  const height = Math.max(0.1, grid.roiHeight - 2 * insetY);
  return buildGridLayout(questionCount, columns, rows, grid.optionCount || 4, placement).map(bubble => ({
    ...bubble,
    u: grid.roiLeft + insetX + bubble.u * width,
    v: grid.roiTop + insetY + bubble.v * height,
    radiusU: bubble.radiusU * width,
  }));
}
