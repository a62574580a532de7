import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { messageOf } from '@/core/lib/text';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { type SnbpDocument, snbpReport, snbpWorkbook, workbookName } from './documents';

/** The ranking as a workbook and on paper. */
export function useSnbpDocuments(document: SnbpDocument) {
  const [isExporting, setExporting] = useState(false);

  async function exportSnbpExcel() {
    if (isExporting) return;
    setExporting(true);
    try {
      await hybridDownloadBlob(await generateExcelInWorker(snbpWorkbook(document)), workbookName());
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error) || 'Gagal mengekspor Excel.', 'error');
    } finally {
      setExporting(false);
    }
  }

  const printSnbpReport = () =>
    hybridPrintHtml(snbpReport(document), `Laporan_SNBP_${document.sekolah}`, true, false);

  return { isExporting, exportSnbpExcel, printSnbpReport };
}
