/*
 * Builds the two downloads around the book: the empty template for imports, and the export of
 * students to Excel or PDF. An export reads the students afresh, narrows them to the ticked ones,
 * has the file made, and then logs and delivers it.
 */
import { logActivity } from '@/core/audit/logger';
import { exportWorkbook } from '@/core/documents/exportWorkbook';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { runExport } from '@/core/documents/runExport';
import { importTemplate } from '@/core/spreadsheet/importSheet';
import type { ExportColumn } from './exportColumns';
import { masterBookPdf, masterBookWorkbook } from './exportFiles';
import { TEMPLATE } from './importColumns';
import { readForExport } from './queries';

/** `kelas` is an example of how the school writes its classes. */
export const downloadImportTemplate = (kelas: string | undefined): Promise<boolean> =>
  exportWorkbook(
    {
      name: 'Template_BukuInduk_Resmi.xlsx',
      restsOn: [],
      task: importTemplate({
        sheetName: 'Template Data Siswa',
        title: 'TEMPLATE IMPORT DATA BUKU INDUK SISWA',
        warning:
          'PENTING: Jangan ubah baris ke-3 (Header Kolom). Isi data mulai dari baris ke-4. Format tanggal harus Teks (DD-MM-YYYY).',
        columns: TEMPLATE.map(column =>
          column.field === 'kelas' && kelas ? { ...column, example: kelas } : column,
        ),
      }),
    },
    { title: 'Error', text: 'Gagal membuat file Excel: ' },
    'Menyiapkan Template...',
  );

/**
 * Doubles as a label and a marker: the query gets null in its place, while titles and file names
 * show the words.
 */
export const ALL_CLASSES = 'Semua Kelas';

interface ExportOrder {
  idSekolah: string;
  /** A class, or all. */
  kelas: string;
  columns: readonly ExportColumn[];
  /** The ids of ticked students; all when none is ticked. */
  ticked: ReadonlySet<unknown>;
  onDone: () => void;
}

export const exportMasterBook = (
  format: 'excel' | 'pdf',
  { idSekolah, kelas, columns, ticked, onDone }: ExportOrder,
): Promise<boolean> =>
  runExport({
    loading: format === 'excel' ? 'Menyiapkan Data Excel...' : 'Menyiapkan PDF...',
    async build(showProgress) {
      // Class first, then ticks: of 3 ticked students with one in X-1, an export of X-1 holds that
      // one.
      const all = await readForExport(idSekolah, kelas === ALL_CLASSES ? null : kelas);
      const students = ticked.size > 0 ? all.filter(({ id }) => ticked.has(id)) : all;
      // Stops before an empty file is made, also when none of the ticked students is in the class.
      if (students.length === 0) throw new Error(`Tidak ada data siswa untuk kelas: ${kelas}`);
      const book = { kelas, columns, students };
      // Only the workbook reports progress.
      return format === 'excel' ? masterBookWorkbook(book, showProgress) : masterBookPdf(book);
    },
    // Runs with the finished file. The log entry isn't awaited, so it doesn't hold up the
    // download, and `onDone` is called before the download begins. Class X-1 in Excel is named
    // Export_Data_X-1.xlsx.
    deliver(file) {
      const name = format === 'excel' ? 'Excel' : 'PDF';
      void logActivity('DATA_EXPORT', 'Keamanan', `Mengekspor Buku Induk (${name}) untuk kelas ${kelas}`);
      onDone();
      return hybridDownloadBlob(file, `Export_Data_${kelas}.${format === 'excel' ? 'xlsx' : 'pdf'}`, []);
    },
    failure: { title: 'Gagal', text: '' },
  });
