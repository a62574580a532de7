import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { hybridPrintLater } from '@/core/documents/hybridPrint';
import { messageOf } from '@/core/lib/text';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { type SnbpDocument, snbpReport, snbpWorkbook, workbookName } from './documents';

/** The ranking as a workbook and on paper, as `readAnew` finds it. */
export function useSnbpDocuments(sekolah: string, readAnew: () => Promise<SnbpDocument>) {
  const [isExporting, setExporting] = useState(false);

  async function exportSnbpExcel() {
    if (isExporting) return;
    setExporting(true);
    try {
      const file = await generateExcelInWorker(snbpWorkbook(await readAnew()));
      await hybridDownloadBlob(file, workbookName());
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error) || 'Gagal mengekspor Excel.', 'error');
    } finally {
      setExporting(false);
    }
  }

  const printSnbpReport = () =>
    hybridPrintLater({
      loading: 'Memuat Data Terbaru...',
      build: async () => snbpReport(await readAnew()),
      onNothing: () => undefined,
      title: `Laporan_SNBP_${sekolah}`,
      page: 'landscape',
      failure: { title: 'Gagal Mencetak', text: '' },
    });

  return { isExporting, exportSnbpExcel, printSnbpReport };
}
