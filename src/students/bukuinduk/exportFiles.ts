import type { Styles } from 'jspdf-autotable';
import { pdfText } from '@/core/documents/pdfText';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { solidFill, thinBorder } from '@/core/spreadsheet/importSheet';
import { type ExportColumn, type ExportStudent, exportCell } from './exportColumns';

interface MasterBookExport {
  /** A class, or "Semua Kelas". */
  kelas: string;
  columns: readonly ExportColumn[];
  students: readonly ExportStudent[];
}

const titleOf = ({ kelas }: MasterBookExport) => `DATA BUKU INDUK SISWA - ${kelas.toUpperCase()}`;

const countOf = ({ students }: MasterBookExport, sex: string) =>
  students.filter(({ jk }) => jk === sex).length;

export function masterBookWorkbook(
  book: MasterBookExport,
  onProgress: (percent: number) => void,
): Promise<Blob> {
  const { kelas, columns, students } = book;
  const HEAD_ROW = 3;
  const big = { font: { bold: true, size: 14 } };
  const grid = (row: number) => columns.map((_, column) => ({ row, col: column + 1, border: thinBorder() }));
  return generateExcelInWorker(
    [
      {
        sheetName: 'Data Siswa',
        headerRows: [
          { values: [titleOf(book)], style: { ...big, alignment: { horizontal: 'center' } } },
          { values: [] },
        ],
        columns: columns.map(name => ({
          header: name,
          key: name,
          width: name === 'NO' ? 5 : name === 'NAMA LENGKAP' ? 30 : 15,
        })),
        rows: students.map((student, index) =>
          Object.fromEntries(columns.map(column => [column, exportCell(column, student, index)])),
        ),
        merges: columns.length > 1 ? [{ startRow: 1, startCol: 1, endRow: 1, endCol: columns.length }] : [],
        styles: [
          ...grid(HEAD_ROW).map(cell => ({ ...cell, font: { bold: true }, fill: solidFill('FFEEEEEE') })),
          ...students.flatMap((_, index) => grid(HEAD_ROW + 1 + index)),
        ],
        freezeRow: HEAD_ROW,
      },
      {
        sheetName: 'Rekapitulasi',
        headerRows: [{ values: ['REKAPITULASI BUKU INDUK'], style: big }],
        columns: [
          { header: 'Keterangan', key: 'name', width: 25 },
          { header: 'Nilai', key: 'value', width: 15 },
        ],
        rows: [
          { name: 'Kelas Filter', value: kelas },
          { name: 'Total Siswa', value: students.length },
          { name: 'Laki-laki', value: countOf(book, 'L') },
          { name: 'Perempuan', value: countOf(book, 'P') },
        ],
        styles: [],
      },
    ],
    onProgress,
  );
}

const MANY_COLUMNS = 10;
const HEAD_STYLE: Partial<Styles> = { fillColor: [44, 62, 80], textColor: 255, fontStyle: 'bold' };

export async function masterBookPdf(book: MasterBookExport): Promise<Blob> {
  const [{ jsPDF }, { autoTable }] = await Promise.all([import('jspdf'), import('jspdf-autotable')]);
  const { kelas, columns, students } = book;
  const isWide = columns.length > MANY_COLUMNS;
  const pdf = new jsPDF({
    unit: 'mm',
    format: 'a4',
    orientation: columns.length > 6 ? 'landscape' : 'portrait',
    compress: true,
  });
  const middle = pdf.internal.pageSize.getWidth() / 2;
  pdf.setFont('helvetica', 'bold').setFontSize(14);
  pdf.text(pdfText(titleOf(book)), middle, 15, { align: 'center' });
  pdf.setFont('helvetica', 'normal').setFontSize(10);
  pdf.text(`Dicetak pada: ${new Date().toLocaleString('id-ID')}`, middle, 22, { align: 'center' });
  autoTable(pdf, {
    startY: 30,
    theme: 'grid',
    head: [[...columns]],
    body: students.map((student, index) =>
      columns.map(column => pdfText(String(exportCell(column, student, index)))),
    ),
    headStyles: HEAD_STYLE,
    alternateRowStyles: { fillColor: [245, 247, 250] },
    styles: isWide
      ? { fontSize: 6, cellPadding: 1.5, overflow: 'linebreak' }
      : { fontSize: 8, cellPadding: 3, overflow: 'linebreak' },
    columnStyles: isWide ? { 2: { cellWidth: 30 } } : {},
    rowPageBreak: 'avoid',
  });
  pdf.addPage();
  pdf.setFont('helvetica', 'bold').setFontSize(14);
  pdf.text('REKAPITULASI STATISTIK', 15, 20);
  autoTable(pdf, {
    startY: 30,
    theme: 'grid',
    head: [['KETERANGAN', 'JUMLAH']],
    body: [
      ['Filter Kelas', pdfText(kelas)],
      ['Total Siswa Dicetak', students.length],
      ['Total Laki-laki', countOf(book, 'L')],
      ['Total Perempuan', countOf(book, 'P')],
    ],
    headStyles: HEAD_STYLE,
    styles: { fontSize: 10, cellPadding: 5 },
  });
  return pdf.output('blob');
}
