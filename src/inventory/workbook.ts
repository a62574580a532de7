import type { RestsOn } from '@/core/backend/readAnew';
import { exportWorkbook } from '@/core/documents/exportWorkbook';
import type { CellValue, WorkbookTask } from '@/core/spreadsheet/workbookTask';

/** A row of a sheet under its column heads, in their order. */
export type SheetRow = Record<string, CellValue>;

/** Keeps a workbook as a file. */
export const keepWorkbook = (
  task: WorkbookTask | (() => Promise<WorkbookTask>),
  name: string,
  restsOn?: RestsOn,
): Promise<boolean> =>
  exportWorkbook(async () => ({ task: typeof task === 'function' ? await task() : task, name, restsOn }), {
    title: 'Gagal',
    text: 'File Excel belum dapat dibuat: ',
  });

/** Rows as a workbook of one plain sheet. */
export const plainSheet = (sheetName: string, rows: SheetRow[]): WorkbookTask => ({
  sheetName,
  columns: Object.keys(rows[0] ?? {}).map(header => ({ header, key: header })),
  rows,
});
