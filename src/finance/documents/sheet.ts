import type { MasterKopConfig } from '@/core/lib/letterhead';
import { solidFill } from '@/core/spreadsheet/importSheet';
import type { CellStyle, CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';

const MIDDLE = { horizontal: 'center', vertical: 'middle' } as const;
const colored = (argb: string): CellStyle['font'] => ({ color: { argb } });

export const WHOLE = '#,##0';

export const SHEET_INK = 'FF1E293B';
export const SHEET_GREEN = 'FF10B981';
export const SHEET_RED = 'FFE11D48';
export const SHEET_TEAL = 'FF0F766E';

export interface SheetColumn<Row> {
  header: string;
  width: number;
  value: (row: Row, index: number) => CellValue;
  /** Amounts are numbers: an auditor sums them. */
  isMoney?: boolean;
  align?: 'center';
  /** Colour and weight by the row's own figures. */
  font?: (row: Row) => { argb: string; bold?: boolean } | undefined;
}

interface ReportSheet<Row> {
  name: string;
  kop: MasterKopConfig;
  /** In place of the address, where none is known. */
  subtitle: string;
  /** What the report shows, above its columns. */
  line: string;
  lineBold?: boolean;
  /** How far the heading reaches; all columns by default. */
  across?: number;
  columns: readonly SheetColumn<Row>[];
  rows: readonly Row[];
  border?: CellStyle['border'];
  headBorder?: CellStyle['border'];
}

const HEAD_ROW = 6;
export const FIRST_ROW = HEAD_ROW + 1;

/** A report as a sheet: letterhead in rows 1 and 2, what it shows in row 4, columns in row 6. */
export function reportSheet<Row>(report: ReportSheet<Row>): SheetTask {
  const { name, kop, subtitle, line, lineBold = true, columns, rows, border, headBorder } = report;
  const across = report.across ?? columns.length;
  // A year has a quarter of a million cells: those that look alike share one style.
  const shared = new Map<string, CellStyle>();
  const look = (column: SheetColumn<Row>, row: Row): CellStyle => {
    const font = column.font?.(row);
    const key = `${column.isMoney} ${column.align} ${font?.argb} ${font?.bold}`;
    let style = shared.get(key);
    if (!style) {
      style = {
        ...(column.isMoney && { numFmt: WHOLE }),
        ...(column.align && { alignment: { horizontal: column.align } }),
        ...(font && { font: { bold: font.bold, color: { argb: font.argb } } }),
        ...(border && { border }),
      };
      shared.set(key, style);
    }
    return style;
  };
  return {
    sheetName: name,
    headerRows: [
      {
        values: [[kop.baris1, kop.baris2, kop.namaSekolah].filter(Boolean).join(' ')],
        style: { font: { bold: true, size: 16, ...colored(SHEET_INK) }, alignment: MIDDLE },
      },
      {
        values: [kop.alamatSekolah || subtitle],
        style: { font: { size: 11, ...colored('FF64748B') }, alignment: MIDDLE },
      },
      { values: [] },
      {
        values: [line],
        style: { font: { italic: true, bold: lineBold, ...colored('FF475569') }, alignment: MIDDLE },
      },
      { values: [] },
    ],
    columns: columns.map(({ header, width }, index) => ({ header, width, key: String(index) })),
    rows: rows.map((row, index) =>
      Object.fromEntries(columns.map((column, at) => [at, column.value(row, index)])),
    ),
    merges: [1, 2, 4].map(row => ({ startRow: row, startCol: 1, endRow: row, endCol: across })),
    styles: [
      ...columns.map((_, index) => ({
        row: HEAD_ROW,
        col: index + 1,
        font: { bold: true, color: { argb: 'FFFFFFFF' } },
        fill: solidFill(SHEET_INK),
        alignment: MIDDLE,
        border: headBorder,
      })),
      ...rows.flatMap((row, index) =>
        columns.map((column, at) => ({ row: FIRST_ROW + index, col: at + 1, ...look(column, row) })),
      ),
    ],
    freezeRow: HEAD_ROW,
  };
}

/** The number of a column, from 1, by what stands above it: another one may come before it. */
export function columnOf(sheet: SheetTask, header: string): number {
  const index = sheet.columns.findIndex(column => column.header === header);
  if (index < 0) throw new Error(`No column "${header}"`);
  return index + 1;
}

/** Cells below the rows, each by its column's header: sums, signatures. */
export function addRows(
  sheet: SheetTask,
  rows: readonly {
    cells: Record<string, CellValue>;
    style?: CellStyle;
    styles?: Record<string, CellStyle>;
  }[],
): SheetTask {
  const first = (sheet.headerRows?.length ?? 0) + 1 + sheet.rows.length + 1;
  return {
    ...sheet,
    rows: [
      ...sheet.rows,
      ...rows.map(({ cells }) =>
        Object.fromEntries(
          Object.entries(cells).map(([header, value]) => [
            sheet.columns[columnOf(sheet, header) - 1]!.key,
            value,
          ]),
        ),
      ),
    ],
    styles: [
      ...(sheet.styles ?? []),
      ...rows.flatMap(({ cells, style, styles }, index) =>
        Object.keys(cells).map(header => ({
          row: first + index,
          col: columnOf(sheet, header),
          ...style,
          ...styles?.[header],
        })),
      ),
    ],
  };
}
