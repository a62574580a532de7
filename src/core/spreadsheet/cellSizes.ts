import type { CellValue, SheetTask } from './workbookTask';

/** In characters; longer texts are broken, or a note would push all other columns off the screen. */
const WIDEST = 60;
/** Letters and digits are of unlike width, and words leave part of their line empty. */
const SPARE = 1.1;
/** In points, for type of eleven. */
export const LINE_HEIGHT = 15;
/** In points: no row can be higher. */
const HIGHEST = 409;

const amounts = new Intl.NumberFormat('id');

/** Amounts may be shown in groups. */
function textOf(value: CellValue): string {
  if (typeof value === 'number') return amounts.format(value);
  return value instanceof Date ? '00/00/0000' : String(value ?? '');
}

/** As wide as a column's head and its longest value. */
export function contentWidth({ header, key }: SheetTask['columns'][number], rows: SheetTask['rows']): number {
  const longest = rows.reduce((most, row) => Math.max(most, textOf(row[key]).length), header.length);
  return Math.min(WIDEST, Math.ceil(longest * SPARE) + 2);
}

/** The height that a broken text takes, in points. */
export function textHeight(value: CellValue, width: number, size = 11): number {
  const room = (width * 11) / size;
  const lines = textOf(value)
    .split('\n')
    .reduce((sum, { length }) => sum + Math.max(1, Math.ceil((length * SPARE) / room)), 0);
  return Math.min(HIGHEST, (lines * LINE_HEIGHT * size) / 11);
}

/** Whether a text needs several lines. What is far longer than a note, as in a backup, is no reading matter. */
export const isNote = (value: CellValue): boolean =>
  typeof value === 'string' && value.length > WIDEST && value.length < 10 * WIDEST;
