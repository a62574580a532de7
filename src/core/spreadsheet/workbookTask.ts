/** What the screens ask the spreadsheet worker to build. Rows and columns count from 1. */

export interface CellStyle {
  /** How a number shows, such as `#,##0`. */
  numFmt?: string;
  font?: { name?: string; size?: number; bold?: boolean; italic?: boolean; color?: { argb: string } };
  fill?: { type: 'pattern'; pattern: 'solid'; fgColor: { argb: string } };
  alignment?: {
    horizontal?: 'left' | 'center' | 'right';
    vertical?: 'top' | 'middle' | 'bottom';
    wrapText?: boolean;
  };
  border?: Partial<
    Record<
      'top' | 'left' | 'bottom' | 'right',
      { style: 'hair' | 'thin' | 'medium' | 'double'; color?: { argb: string } }
    >
  >;
}

export type CellValue = string | number | boolean | Date | null | undefined;

interface CellRange {
  startRow: number;
  startCol: number;
  endRow: number;
  endCol: number;
}

export interface SheetTask {
  sheetName: string;
  /** Stands in the file's properties; the first sheet's holds. */
  creator?: string;
  /** Rows above the column headers. */
  headerRows?: { values: CellValue[]; style?: CellStyle }[];
  /**
   * `width` in characters, by default that of the contents, and with `grows` at least that; `numFmt` for the numbers that
   * people type below the rows.
   */
  columns: { header: string; key: string; width?: number; grows?: boolean; numFmt?: string }[];
  rows: Record<string, CellValue>[];
  merges?: CellRange[];
  /** Styles of single cells, applied last. */
  styles?: ({ row: number; col: number } & CellStyle)[];
  /** Rows 1 to this one stay in place while scrolling. */
  freezeRow?: number;
  /** The same for columns. */
  freezeCol?: number;
  /** In points, by row; a broken text that needs more has it. */
  heights?: Record<number, number>;
  /**
   * Columns whose cells are chosen from a list; `list` is the range that holds it, such as `Guru!$A$2:$A$99`, or the
   * quoted choices themselves. With a `refusal` nothing else can be typed.
   */
  choices?: {
    col: number;
    startRow: number;
    endRow: number;
    list: string;
    refusal?: { title: string; text: string };
  }[];
  /** A note on one cell: a bold heading and a line below. */
  notes?: { row: number; col: number; title: string; text: string }[];
  /** Locks the sheet but for the range where people write. Columns stay as they are. */
  protection?: { password: string; open: CellRange };
  /** For sheets that only serve the others. */
  hidden?: boolean;
  sheetOptions?: {
    /** In characters, for columns without a width of their own. */
    columnWidth?: number;
  };
}

export type WorkbookTask = SheetTask | SheetTask[];

export interface SheetContent {
  /** From the sheet's first row and column on; blank cells are empty texts. */
  rows: (string | number | boolean)[][];
  sheetNames: string[];
}

export type WorkerRequest =
  | { type: 'generate'; payload: WorkbookTask }
  | {
      type: 'parse';
      payload: { buffer: ArrayBuffer | Uint8Array; sheetIndex: number; fillsMerged: boolean };
    };

export type WorkerReply =
  | { type: 'progress'; percent: number }
  | { type: 'result'; buffer: ArrayBuffer }
  | ({ type: 'parse-result' } & SheetContent)
  | { type: 'error'; message: string };
