import type { jsPDF } from 'jspdf';
import { exportWorkbook } from '@/core/documents/exportWorkbook';
import { runExport } from '@/core/documents/runExport';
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

/** Writes a workbook beside the screen and keeps it. */
export const exportSheet = (plan: Parameters<typeof exportWorkbook>[0]): Promise<boolean> =>
  exportWorkbook(
    plan,
    { title: 'Gagal', text: 'Terjadi kesalahan saat membuat file Excel: ' },
    'Memproses Data...',
  );
