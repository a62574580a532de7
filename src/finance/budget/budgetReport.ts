import type { jsPDF } from 'jspdf';
import { solidFill } from '@/core/spreadsheet/importSheet';
import type { CellStyle, SheetTask } from '@/core/spreadsheet/workbookTask';
import { showAmount } from '@/ui/numbers';
import { sumOf } from '../cashbook/ledger';
import {
  box,
  CLOSING_HEIGHT,
  closingBlock,
  GREEN,
  GREY,
  newReport,
  placeBlock,
  RED,
  reportHead,
  SLATE,
  write,
} from '../documents/pdf';
import { table } from '../documents/pdfTable';
import { addRows, SHEET_GREEN, SHEET_INK, SHEET_RED } from '../documents/sheet';
import type { FinanceLetterhead } from '../shared/financeLetterhead';
import { formatRupiah, type KodeTahunAjaran } from '../shared/keuanganUtils';
import { type BudgetRealisationRow, schoolYearOf } from './realisation';

const TITLE = 'RENCANA KEGIATAN DAN ANGGARAN SEKOLAH (RKAS)';

/** The budget as the screen shows it: one wallet, one unit or all. */
export interface BudgetReport {
  rows: readonly BudgetRealisationRow[];
  wallet: string;
  unit: string;
  tahun: KodeTahunAjaran;
  kop: FinanceLetterhead;
}

const totalsOf = (rows: readonly BudgetRealisationRow[]) => ({
  plafon: sumOf(rows, ({ anggaran }) => anggaran),
  terpakai: sumOf(rows, ({ realisasi }) => realisasi),
  sisa: sumOf(rows, ({ sisa }) => sisa),
});

export async function budgetPdf({ rows, wallet, unit, tahun, kop }: BudgetReport): Promise<jsPDF> {
  const pdf = newReport('landscape');
  const title = reportHead(pdf, { kop, title: TITLE }) + 6;
  write(pdf, TITLE, 148.5, title, { size: 14, style: 'bold', color: GREY, align: 'center' });
  [`Tahun Ajaran: ${schoolYearOf(tahun)}`, `Sumber Dana: ${wallet}`, `Unit Kerja: ${unit}`].forEach(
    (line, index) => void write(pdf, line, 14, title + 7 + 5 * index, { size: 10, color: GREY }),
  );
  const end = await table(pdf, {
    top: title + 22,
    size: { head: 9, body: 9 },
    rows: rows.map((row, index) => [
      String(index + 1),
      row.kode_rekening || '-',
      row.kategoriUtama,
      row.subKategori,
      showAmount(row.anggaran),
      showAmount(row.realisasi),
      showAmount(row.sisa),
      `${row.persentase}%`,
    ]),
    columns: [
      { title: 'No', width: 10 },
      { title: 'Kode Rekening', width: 28 },
      { title: 'Kategori Utama' },
      { title: 'Sub Kategori' },
      { title: 'Plafon Anggaran', isWhole: true },
      {
        title: 'Realisasi / Terpakai',
        isWhole: true,
        color: at => (rows[at]!.realisasi ? RED : undefined),
      },
      { title: 'Sisa Saldo', isWhole: true, color: at => (rows[at]!.sisa ? GREEN : undefined) },
      { title: '%', width: 14, align: 'center' },
    ],
  });

  const { plafon, terpakai, sisa } = totalsOf(rows);
  const top = placeBlock(pdf, end + 15, { height: 40 + CLOSING_HEIGHT });
  box(pdf, [14, top, 269, 25], { fill: [240, 245, 250], radius: 3 });
  write(pdf, 'RINGKASAN ANGGARAN', 20, top + 8, { size: 10, style: 'bold', color: SLATE });
  const plain = { size: 9, color: SLATE };
  write(pdf, `Total Plafon Anggaran: ${formatRupiah(plafon)}`, 20, top + 15, plain);
  write(pdf, `Total Realisasi (Terpakai): ${formatRupiah(terpakai)}`, 110, top + 15, plain);
  write(pdf, `Sisa Anggaran: ${formatRupiah(sisa)}`, 200, top + 15, plain);
  closingBlock(pdf, kop, top + 40, 230);
  return pdf;
}

const RUPIAH = '"Rp"#,##0';
const DARK = 'FF0F172A';
const WHITE = { argb: 'FFFFFFFF' };
const HEAD_ROW = 9;

export function budgetSheet({ rows, wallet, unit, tahun, kop }: BudgetReport): SheetTask {
  const center = { horizontal: 'center' } as const;
  const money = (argb?: string): CellStyle => ({
    numFmt: RUPIAH,
    ...(argb && { font: { color: { argb } } }),
  });
  const columns = [
    ['No', 5],
    ['Kode Rekening', 20],
    ['Kategori Utama', 35],
    ['Sub Kategori', 35],
    ['Plafon Anggaran', 20],
    ['Realisasi Terpakai', 20],
    ['Sisa Saldo', 20],
    ['Persentase', 15],
  ] as const;
  const sheet: SheetTask = {
    sheetName: 'RKAS',
    headerRows: [
      { values: [kop.baris1], style: { font: { size: 14, bold: true }, alignment: center } },
      { values: [kop.baris2], style: { font: { size: 16, bold: true }, alignment: center } },
      { values: [kop.baris3], style: { font: { size: 10 }, alignment: center } },
      {
        values: [TITLE],
        style: { font: { size: 12, bold: true, color: { argb: SHEET_INK } }, alignment: center },
      },
      { values: ['Tahun Ajaran', schoolYearOf(tahun)] },
      { values: ['Sumber Dana', wallet] },
      { values: ['Unit Kerja', unit] },
      { values: [] },
    ],
    columns: columns.map(([header, width], index) => ({ header, width, key: String(index) })),
    rows: rows.map((row, index) => ({
      0: index + 1,
      1: row.kode_rekening || '-',
      2: row.kategoriUtama,
      3: row.subKategori,
      4: row.anggaran,
      5: row.realisasi,
      6: row.sisa,
      7: `${row.persentase}%`,
    })),
    merges: [1, 2, 3, 4].map(row => ({ startRow: row, startCol: 1, endRow: row, endCol: 8 })),
    styles: [
      ...columns.map((_, index) => ({
        row: HEAD_ROW,
        col: index + 1,
        font: { bold: true, color: WHITE },
        fill: solidFill(DARK),
        alignment: center,
      })),
      ...rows.flatMap(({ realisasi, sisa }, index) => [
        { row: HEAD_ROW + 1 + index, col: 5, ...money() },
        { row: HEAD_ROW + 1 + index, col: 6, ...money(realisasi > 0 ? SHEET_RED : undefined) },
        { row: HEAD_ROW + 1 + index, col: 7, ...money(sisa > 0 ? SHEET_GREEN : undefined) },
      ]),
    ],
    freezeRow: HEAD_ROW,
  };
  const { plafon, terpakai, sisa } = totalsOf(rows);
  const total = (label: string, value: number, argb?: string) => {
    const font = { bold: true, ...(argb && { color: { argb } }) };
    return { cells: { 2: label, 5: value }, style: { font }, styles: { 5: { numFmt: RUPIAH } } };
  };
  const dark = Object.fromEntries(
    columns.map((_, index) => [index + 1, index === 1 ? 'RINGKASAN ANGGARAN' : '']),
  );
  return addRows(sheet, [
    { cells: {} },
    { cells: dark, style: { font: { bold: true, size: 12, color: WHITE }, fill: solidFill(DARK) } },
    total('Total Plafon Anggaran', plafon),
    total('Total Realisasi / Terpakai', terpakai, 'FFDC2626'),
    total('Sisa Saldo Anggaran', sisa, 'FF059669'),
  ]);
}
