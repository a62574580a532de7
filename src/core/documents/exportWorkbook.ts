import { look, type RestsOn } from '../backend/readAnew';
import type { WorkbookTask } from '../spreadsheet/workbookTask';
import { hybridDownloadBlob } from './hybridDownload';
import { runExport } from './runExport';

interface Planned {
  task: WorkbookTask;
  name: string;
  /** As in `readAnew`; nothing for a template, and for what was just read for it. */
  restsOn?: RestsOn;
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
      const { task, name, restsOn } = typeof plan === 'function' ? await plan() : plan;
      // The screen goes on while the file is written.
      const file = { name, restsOn: look(restsOn) };
      const { generateExcelInWorker } = await import('../spreadsheet/excelWorker');
      return { ...file, content: await generateExcelInWorker(task, showProgress) };
    },
    deliver: ({ content, name, restsOn }) => hybridDownloadBlob(content, name, restsOn),
    failure,
  });
