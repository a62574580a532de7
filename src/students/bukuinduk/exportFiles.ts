/*
 * Lays out the chosen students as an Excel workbook or a PDF, each with the list first and a
 * summary by sex after it. Both take their cells from `exportCell` and their title and counts from
 * the same helpers, so the two formats agree.
 */
import { PAGE_MARGIN } from '@/core/documents/paper';
import { readSex } from '@/core/lib/students';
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

/**
 * Counts by the letter that `readSex` gives, as the L/P column does. A student without a readable
 * letter is in neither count, so the two may add up to less than the total.
 */
const countOf = ({ students }: MasterBookExport, sex: string) =>
  students.filter(({ jk }) => readSex(jk) === sex).length;

export function masterBookWorkbook(
  book: MasterBookExport,
  onProgress: (percent: number) => void,
): Promise<Blob> {
  const { kelas, columns, students } = book;
  // The title and an empty row come first, so the heads are in row 3 and the first student in row
  // 4. Adding a row to `headerRows` means raising this, or borders and the frozen part would be
  // off.
  const HEAD_ROW = 3;
  const big = { font: { bold: true, size: 14 } };
  // Bordered cells for one row, with columns counted from 1. Five columns and 30 students make 5
  // cells for the heads and 150 for the body.
  const grid = (row: number) => columns.map((_, column) => ({ row, col: column + 1, border: thinBorder() }));
  // Rows are objects keyed by column name, matching each column's `key`. The title is merged
  // across the table only when there is more than one column to merge.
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

export async function masterBookPdf(book: MasterBookExport): Promise<Blob> {
  // Loaded on demand, so the PDF code is fetched only when somebody asks for a PDF.
  const { newPdf, numberPages, pageEdges, write } = await import('@/core/documents/pdfPaper');
  const { table } = await import('@/core/documents/pdfTable');
  const { kelas, columns, students } = book;
  // Six columns still fit upright; a seventh turns the page.
  const pdf = newPdf({ orientation: columns.length > 6 ? 'landscape' : 'portrait' });
  const { middle, left } = pageEdges(pdf);
  const top = PAGE_MARGIN + 5;
  const title = { size: 14, style: 'bold' } as const;
  write(pdf, titleOf(book), middle, top, { ...title, align: 'center' });
  const printed = `Dicetak pada: ${new Date().toLocaleString('id-ID')}`;
  write(pdf, printed, middle, top + 6, { size: 10, align: 'center' });
  // A second step after the turn: 8 columns are landscape at size 8, 11 are landscape at size 6.
  const size = columns.length > MANY_COLUMNS ? 6 : 8;
  await table(pdf, {
    top: top + 10,
    size: { head: size, body: size },
    striped: true,
    columns: columns.map(name => ({ title: name })),
    rows: students.map((student, index) => columns.map(column => String(exportCell(column, student, index)))),
  });
  // The summary gets its own page, which is why it can start from the same `top` as the list.
  pdf.addPage();
  write(pdf, 'REKAPITULASI STATISTIK', left, top, title);
  await table(pdf, {
    top: top + 4,
    size: { head: 10, body: 10 },
    columns: [{ title: 'KETERANGAN' }, { title: 'JUMLAH' }],
    rows: [
      ['Filter Kelas', kelas],
      ['Total Siswa Dicetak', String(students.length)],
      ['Total Laki-laki', String(countOf(book, 'L'))],
      ['Total Perempuan', String(countOf(book, 'P'))],
    ],
  });
  // Comes last, when both tables have added their pages; pages added later would go without a
  // number.
  numberPages(pdf);
  return pdf.output('blob');
}
