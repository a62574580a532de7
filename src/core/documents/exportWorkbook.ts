import type { WorkbookTask } from '../spreadsheet/workbookTask';
import { hybridDownloadBlob } from './hybridDownload';
import { runExport } from './runExport';

interface Planned {
  task: WorkbookTask;
  name: string;
}

/** Writes a workbook beside the screen and keeps it as a file; what it needs may still have to be read. */
export const exportWorkbook = (
  plan: Planned | (() => Promise<Planned>),
  failure: { title: string; text: string },
  loading = 'Menyiapkan Excel...',
): Promise<boolean> =>
  runExport({
    loading,
    build: async showProgress => {
      const { task, name } = typeof plan === 'function' ? await plan() : plan;
      const { generateExcelInWorker } = await import('../spreadsheet/excelWorker');
      return { file: await generateExcelInWorker(task, showProgress), name };
    },
    deliver: ({ file, name }) => hybridDownloadBlob(file, name),
    failure,
  });
