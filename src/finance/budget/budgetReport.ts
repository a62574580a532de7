/*
 * Turns budget rows into two documents with the same figures: a landscape PDF drawn piece by
 * piece, and a description of a worksheet. Both add up the rows they are handed, so the totals
 * follow the chosen wallet and unit and not the whole year. In the PDF each step hands on the
 * height where the next begins, from letterhead through table and totals to the signatures. The
 * sheet works with fixed row and column numbers, so its heading rows, merges and cell styles have
 * to change together.
 */
import type { jsPDF } from 'jspdf';
import { headSignature } from '@/core/documents/masterKopHtml';
import {
  drawLetterhead,
  drawSignatures,
  GREEN,
  GREY,
  newPdf,
  numberPages,
  pageEdges,
  RED,
  signaturesHeight,
  write,
} from '@/core/documents/pdfPaper';
import { table } from '@/core/documents/pdfTable';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { solidFill } from '@/core/spreadsheet/importSheet';
import type { CellStyle, SheetTask } from '@/core/spreadsheet/workbookTask';
import { showAmount } from '@/ui/numbers';
import { sumOf } from '../cashbook/ledger';
import { addRows, SHEET_GREEN, SHEET_INK, SHEET_RED } from '../documents/sheet';
import { treasurer } from '../documents/signers';
import { drawTotals, TOTALS_HEIGHT } from '../documents/totals';
import { formatRupiah, type KodeTahunAjaran } from '../shared/keuanganUtils';
import { type BudgetRealisationRow, schoolYearOf } from './realisation';

const TITLE = 'RENCANA KEGIATAN DAN ANGGARAN SEKOLAH (RKAS)';

/** The budget as the screen shows it: one wallet, one unit or all. */
export interface BudgetReport {
  /**
   * Already filtered by the caller: wallet and unit are only printed above the table, not compared
   * with these rows.
   */
  rows: readonly BudgetRealisationRow[];
  wallet: string;
  unit: string;
  /**
   * Printed through schoolYearOf, so 2627 reads 2026/2027.
   */
  tahun: KodeTahunAjaran;
  kop: MasterKopConfig;
}

/**
 * An overspent line lowers the remainder of the others. Ceilings of 200 and 100 with 50 and 150
 * spent give plafon 300, terpakai 200 and sisa 150 - 50 = 100.
 */
const totalsOf = (rows: readonly BudgetRealisationRow[]) => ({
  plafon: sumOf(rows, ({ anggaran }) => anggaran),
  terpakai: sumOf(rows, ({ realisasi }) => realisasi),
  sisa: sumOf(rows, ({ sisa }) => sisa),
});

export async function budgetPdf({ rows, wallet, unit, tahun, kop }: BudgetReport): Promise<jsPDF> {
  const pdf = newPdf({ orientation: 'landscape' });
  const { left, right } = pageEdges(pdf);
  // The letterhead has to be finished first, as it returns the height below which everything else
  // is placed.
  const top = (await drawLetterhead(pdf, kop, TITLE)) + 2;
  const about = `Tahun Ajaran: ${schoolYearOf(tahun)}   |   Sumber Dana: ${wallet}   |   Unit Kerja: ${unit}`;
  write(pdf, about, left, top, { size: 9, color: GREY, within: right - left });
  // Chosen before the table is drawn, because the height of their signatures is part of the
  // closing space the table is told about.
  const signers = [headSignature(kop), treasurer()];
  const end = await table(pdf, {
    top: top + 3,
    size: { head: 9, body: 9 },
    closing: TOTALS_HEIGHT + signaturesHeight(signers),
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
        // The index counts table rows, which are mapped one to one from rows; sorting or filtering
        // only one of the two would colour the wrong lines. Zero keeps the usual colour.
        color: at => (rows[at]!.realisasi ? RED : undefined),
      },
      { title: 'Sisa Saldo', isWhole: true, color: at => (rows[at]!.sisa ? GREEN : undefined) },
      { title: '%', width: 14, align: 'center' },
    ],
  });

  const { plafon, terpakai, sisa } = totalsOf(rows);
  drawTotals(pdf, end, [
    `Total Plafon Anggaran: ${formatRupiah(plafon)}`,
    `Total Realisasi (Terpakai): ${formatRupiah(terpakai)}`,
    `Sisa Anggaran: ${formatRupiah(sisa)}`,
  ]);
  // Starts where the totals end, using the same TOTALS_HEIGHT that went into the table's closing
  // space.
  drawSignatures(pdf, signers, end + TOTALS_HEIGHT);
  // Comes last, since the number of pages is known only after everything is drawn.
  numberPages(pdf);
  return pdf;
}

/**
 * The cell stays a number that can be summed; only its display gets the prefix, grouped thousands
 * and no decimals.
 */
const RUPIAH = '"Rp"#,##0';
/**
 * Colours are ARGB: the first two digits are the opacity, FF being solid.
 */
const DARK = 'FF0F172A';
const WHITE = { argb: 'FFFFFFFF' };
/**
 * Eight heading rows stand above the column titles, the blank one included, so the titles are in
 * row 9 and the first budget line in row 10. Adding a heading row means raising this number.
 */
const HEAD_ROW = 9;

export function budgetSheet({ rows, wallet, unit, tahun, kop }: BudgetReport): SheetTask {
  const center = { horizontal: 'center' } as const;
  // Without a colour the font key is left out altogether.
  const money = (argb?: string): CellStyle => ({
    numFmt: RUPIAH,
    ...(argb && { font: { color: { argb } } }),
  });
  // The order counts three times: a column's index is the key under which rows store their value,
  // index + 1 is the column number in styles, and the titles are the names the summary rows use.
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
  // The first four heading rows are merged over all eight columns so that centring works across
  // the table. Amounts go in as numbers, while the percentage is text with its sign already
  // attached.
  const sheet: SheetTask = {
    sheetName: 'RKAS',
    headerRows: [
      {
        values: [[kop.baris1, kop.baris2].filter(Boolean).join(' ')],
        style: { font: { size: 14, bold: true }, alignment: center },
      },
      { values: [kop.namaSekolah], style: { font: { size: 16, bold: true }, alignment: center } },
      { values: [kop.alamatSekolah], style: { font: { size: 10 }, alignment: center } },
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
  // Cells are named by column title here, not by index as in the rows above, so renaming a column
  // means renaming it here too. All three sums stand under Plafon Anggaran, and only that cell
  // gets the money format.
  const total = (label: string, value: number, argb?: string) => {
    const font = { bold: true, ...(argb && { color: { argb } }) };
    return {
      cells: { 'Kode Rekening': label, 'Plafon Anggaran': value },
      style: { font },
      styles: { 'Plafon Anggaran': { numFmt: RUPIAH } },
    };
  };
  // Each column gets a value, blank except for the label, so the dark band isn't limited to the
  // one cell with text.
  const dark = Object.fromEntries(
    columns.map(([header]) => [header, header === 'Kode Rekening' ? 'RINGKASAN ANGGARAN' : '']),
  );
  return addRows(sheet, [
    { cells: {} },
    { cells: dark, style: { font: { bold: true, size: 12, color: WHITE }, fill: solidFill(DARK) } },
    total('Total Plafon Anggaran', plafon),
    total('Total Realisasi / Terpakai', terpakai, 'FFDC2626'),
    total('Sisa Saldo Anggaran', sisa, 'FF059669'),
  ]);
}
