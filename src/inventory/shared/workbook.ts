import { exportWorkbook } from '@/core/documents/exportWorkbook';
import type { CellValue, WorkbookTask } from '@/core/spreadsheet/workbookTask';

/** A row of a sheet under its column heads, in their order. */
export type SheetRow = Record<string, CellValue>;

/** Keeps a workbook as a file. */
export const keepWorkbook = (task: WorkbookTask, fileName: string): Promise<boolean> =>
  exportWorkbook({ task, name: fileName }, { title: 'Gagal', text: 'File Excel belum dapat dibuat: ' });

/** Rows as a workbook of one plain sheet. */
export const keepRows = (sheetName: string, rows: SheetRow[], fileName: string): Promise<boolean> =>
  keepWorkbook(
    { sheetName, columns: Object.keys(rows[0] ?? {}).map(header => ({ header, key: header })), rows },
    fileName,
  );
