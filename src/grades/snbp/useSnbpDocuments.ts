/*
 * Turns the SNBP ranking into an Excel download and a landscape printout. Both paths call
 * document() only when an export or a print is asked for, not when the hook runs, and both hand
 * RANKING on to the shared helper. Only the export keeps a busy state here; printing passes its
 * loading and failure texts to hybridPrintLater.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { RestsOn } from '@/core/backend/readAnew';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { hybridPrintLater } from '@/core/documents/hybridPrint';
import { messageOf } from '@/core/lib/text';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { type SnbpDocument, snbpReport, snbpWorkbook, workbookName } from './documents';

/** Who is in goes on paper, and the page may have been open for hours. */
const RANKING: RestsOn = [['snbp-base'], ['snbp-weighting'], ['snbp-live-summary']];

/** The ranking as a workbook and on paper. */
export function useSnbpDocuments(sekolah: string, document: () => Promise<SnbpDocument>) {
  const [isExporting, setExporting] = useState(false);

  async function exportSnbpExcel() {
    if (isExporting) return;
    setExporting(true);
    try {
      const file = await generateExcelInWorker(snbpWorkbook(await document()));
      await hybridDownloadBlob(file, workbookName(), RANKING);
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error) || 'Gagal mengekspor Excel.', 'error');
    } finally {
      // Runs after a failure as well; otherwise the guard at the top would refuse every later
      // export.
      setExporting(false);
    }
  }

  const printSnbpReport = () =>
    hybridPrintLater({
      loading: 'Memuat Data Terbaru...',
      build: async () => snbpReport(await document()),
      onNothing: () => undefined,
      title: `Laporan_SNBP_${sekolah}`,
      page: 'landscape',
      restsOn: RANKING,
      failure: { title: 'Gagal Mencetak', text: '' },
    });

  return { isExporting, exportSnbpExcel, printSnbpReport };
}
