import type { jsPDF } from 'jspdf';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { runExport } from '@/core/documents/runExport';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import type { FinishedPdf } from './BKUPdfPreviewModal';

/** A long document holds up the page: the busy screen has to be there before. */
const DRAWN_MS = 50;

interface DrawnPdf {
  pdf: jsPDF;
  name: string;
}

/** Draws a document behind the busy screen and shows it; a failure is told and leaves nothing open. */
export const exportPdf = (
  loading: string,
  build: (showProgress: (percent: number) => void) => Promise<DrawnPdf>,
  show: (finished: FinishedPdf) => void,
): Promise<boolean> =>
  runExport({
    loading,
    build: async showProgress => {
      await new Promise(resolve => setTimeout(resolve, DRAWN_MS));
      const { pdf, name } = await build(showProgress);
      return { file: pdf.output('blob'), name };
    },
    deliver: show,
    failure: { title: 'Gagal', text: 'Terjadi kesalahan saat memproses PDF: ' },
  });

interface PlannedSheet {
  sheet: SheetTask;
  name: string;
}

/** Writes a workbook beside the screen and keeps it. */
export const exportWorkbook = (plan: () => Promise<PlannedSheet>): Promise<boolean> =>
  runExport({
    loading: 'Memproses Data...',
    build: async showProgress => {
      const { sheet, name } = await plan();
      return { file: await generateExcelInWorker(sheet, showProgress), name };
    },
    deliver: ({ file, name }) => hybridDownloadBlob(file, name),
    failure: { title: 'Gagal', text: 'Terjadi kesalahan saat membuat file Excel: ' },
  });
