import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { runExport } from '@/core/documents/runExport';
import type { CellValue, WorkbookTask } from '@/core/spreadsheet/workbookTask';

/** A row of a sheet under its column heads, in their order. */
export type SheetRow = Record<string, CellValue>;

/** Keeps a workbook as a file. */
export const keepWorkbook = (task: WorkbookTask, fileName: string): Promise<boolean> =>
  runExport({
    loading: 'Menyiapkan Excel...',
    build: async showProgress => {
      const { generateExcelInWorker } = await import('@/core/spreadsheet/excelWorker');
      return generateExcelInWorker(task, showProgress);
    },
    deliver: file => hybridDownloadBlob(file, fileName),
    failure: { title: 'Gagal', text: 'Berkas Excel belum dapat dibuat: ' },
  });

/** Rows as a workbook of one plain sheet. */
export const keepRows = (sheetName: string, rows: SheetRow[], fileName: string): Promise<boolean> =>
  keepWorkbook(
    { sheetName, columns: Object.keys(rows[0] ?? {}).map(header => ({ header, key: header })), rows },
    fileName,
  );
