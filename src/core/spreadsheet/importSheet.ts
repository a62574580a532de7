import { fullYear } from '@/ui/numbers';
import { isNetworkError } from '../backend/filters';
import { dayKey, MONTHS } from '../lib/dates';
import { messageOf } from '../lib/text';
import type { CellStyle, CellValue, SheetContent, SheetTask } from './workbookTask';

export const solidFill = (argb: string): CellStyle['fill'] => ({
  type: 'pattern',
  pattern: 'solid',
  fgColor: { argb },
});

/** Thin lines on all four sides. */
export function thinBorder(argb?: string): CellStyle['border'] {
  const line = { style: 'thin', ...(argb && { color: { argb } }) } as const;
  return { top: line, left: line, bottom: line, right: line };
}

const MIDDLE = { horizontal: 'center', vertical: 'middle' } as const;
const WHITE = { argb: 'FFFFFFFF' };

/** The row of column heads that stands out: bold and white on a colour. */
export const headStyles = (row: number, columns: number, argb: string): NonNullable<SheetTask['styles']> =>
  Array.from({ length: columns }, (_, column) => ({
    row,
    col: column + 1,
    font: { bold: true, size: 11, color: WHITE },
    fill: solidFill(argb),
    alignment: MIDDLE,
    border: thinBorder(),
  }));

/** A title across the whole sheet. */
export const titleStyle = (size: number): CellStyle => ({
  font: { name: 'Arial', size, bold: true, color: WHITE },
  fill: solidFill('FF4F46E5'),
  alignment: MIDDLE,
});

interface ImportTemplate {
  sheetName: string;
  title: string;
  warning: string;
  /** `example` stands in the first row that people overwrite. */
  columns: readonly { header: string; width: number; example: string }[];
}

/** The row that holds the column heads of every template. */
export const TEMPLATE_HEAD_ROW = 3;

/** The sheet that people fill in and send back: title, warning, column heads in row 3, an example below. */
export function importTemplate({ sheetName, title, warning, columns }: ImportTemplate): SheetTask {
  const across = (row: number) => ({ startRow: row, startCol: 1, endRow: row, endCol: columns.length });
  return {
    sheetName,
    headerRows: [
      { values: [title], style: titleStyle(14) },
      {
        values: [warning],
        style: {
          font: { italic: true, size: 10, color: { argb: 'FF854D0E' } },
          fill: solidFill('FFFEF08A'),
          alignment: { horizontal: 'left', vertical: 'middle' },
        },
      },
    ],
    // As text, or the spreadsheet would take the zeros off telephone numbers and the last digits off long ones.
    columns: columns.map(({ header, width }) => ({ header, width, key: header, numFmt: '@' })),
    rows: [Object.fromEntries(columns.map(({ header, example }) => [header, example]))],
    merges: [across(1), across(2)],
    styles: headStyles(TEMPLATE_HEAD_ROW, columns.length, 'FF0284C7'),
  };
}

/** People put a title or their school's name above the heads. */
const HEADS_WITHIN = 10;

/** How many rows stand above a sheet's column heads; -1 where none of the first rows holds them. */
export const rowsAboveHeads = (
  rows: SheetContent['rows'],
  areHeads: (cells: readonly string[]) => boolean,
): number =>
  rows.slice(0, HEADS_WITHIN).findIndex(cells => areHeads(cells.map(cell => String(cell ?? '').trim())));

export const UNKNOWN_HEADS = 'Judul kolom di file ini berbeda: salin datanya ke Template.';

export interface SheetRecord {
  /** The row's number as the spreadsheet shows it. */
  row: number;
  /** The filled cells under their column's head. */
  cells: Record<string, CellValue>;
}

/** Lists have a dash where there is nothing, and heads that reach over two rows. */
const isFilled = (value: CellValue, head: string) => {
  const text = String(value ?? '').trim();
  return /[^\s–—-]/.test(text) && text !== head;
};

/** The filled rows below a sheet's column heads. */
export function recordsBelow(rows: SheetContent['rows'], headRow = TEMPLATE_HEAD_ROW): SheetRecord[] {
  const heads = rows[headRow - 1]?.map(head => String(head).trim()) ?? [];
  return rows.slice(headRow).flatMap((values, index) => {
    const filled = heads.flatMap((head, column) => {
      const value = values[column];
      return head && isFilled(value, head) ? [[head, value] as const] : [];
    });
    return filled.length > 0 ? [{ row: headRow + 1 + index, cells: Object.fromEntries(filled) }] : [];
  });
}

const FIRST_SERIAL = 10_000;
const DAY_MS = 86_400_000;
const FIGURES = /^(\d{1,2})[./-](\d{1,2})[./-](\d\d(?:\d\d)?)$/;
const SPOKEN_DAY = /^(\d{1,2})[\s-]+([a-z]{3,})\.?[\s-]+(\d\d(?:\d\d)?)$/i;
const MONTH_STARTS = MONTHS.map(name => name.slice(0, 3).toLowerCase());
/** Spreadsheets write "17-Agt-10" or "17-Aug-10", and many people "Pebruari" and "Nopember". */
const ALSO: Record<string, string> = {
  peb: 'feb',
  may: 'mei',
  agt: 'agu',
  ags: 'agu',
  aug: 'agu',
  oct: 'okt',
  nop: 'nov',
  dec: 'des',
};

/** The day in a cell as YYYY-MM-DD: a date of the spreadsheet, or one typed with figures or a month's name. Else null. */
export function cellDay(value: CellValue): string | null {
  const text = String(value ?? '').trim();
  const serial = Number(text);
  // Spreadsheets count days from the end of 1899.
  if (serial > FIRST_SERIAL && serial < 100_000)
    return new Date(Math.floor(serial - 25_569) * DAY_MS).toISOString().slice(0, 10);
  const [, day, name = '', year = ''] = SPOKEN_DAY.exec(text) ?? [];
  const start = name.slice(0, 3).toLowerCase();
  const month = MONTH_STARTS.indexOf(ALSO[start] ?? start) + 1;
  if (month > 0) return dayKey(`${fullYear(year)}-${month}-${day}`);
  return dayKey(text.replace(FIGURES, (_, day, month, year) => `${fullYear(year)}-${month}-${day}`));
}

/** The zero that a spreadsheet takes off a mobile number comes back. */
export const cellPhone = (value: CellValue): string =>
  String(value ?? '')
    .trim()
    .replace(/^8\d{8,11}$/, '0$&');

/** Spreadsheets keep 15 digits of a number, and write "1,98E+17" into text files: what comes after is lost for good. */
export const hasLostDigits = (value: CellValue): boolean =>
  typeof value === 'number' ? value >= 1e15 : /^\d([.,]\d+)?E\+?\d+$/i.test(String(value).trim());

interface BatchOptions {
  size?: number;
  onProgress?: (done: number) => void;
}

export interface RefusedRow<Row> {
  row: Row;
  reason: string;
}

/**
 * Writes rows in batches and tells which were refused, and why. A refused batch is repeated row by row, so that one bad
 * row costs one row. Once the connection is lost the rest isn't tried: the same file can be imported again.
 */
export async function writeInBatches<Row>(
  rows: readonly Row[],
  write: (batch: Row[]) => Promise<unknown>,
  { size = 100, onProgress }: BatchOptions = {},
): Promise<RefusedRow<Row>[]> {
  const refused: RefusedRow<Row>[] = [];
  let done = 0;
  async function writeFrom(batch: Row[]): Promise<void> {
    try {
      await write(batch);
    } catch (error) {
      if (isNetworkError(error)) throw error;
      if (batch.length === 1) refused.push({ row: batch[0]!, reason: messageOf(error) });
      else for (const row of batch) await writeFrom([row]);
      if (batch.length > 1) return;
    }
    done += batch.length;
    onProgress?.(done);
  }
  try {
    for (let start = 0; start < rows.length; start += size) await writeFrom(rows.slice(start, start + size));
  } catch {
    const reason = 'Koneksi terputus. Impor file yang sama sekali lagi untuk melanjutkan.';
    refused.push(...rows.slice(done).map(row => ({ row, reason })));
  }
  return refused;
}
