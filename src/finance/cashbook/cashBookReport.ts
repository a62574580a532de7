/*
 * Turns one filtered stretch of the cash book into a spreadsheet task or a landscape PDF. Both
 * start from rowsOf, which adds the running balance, the parts of the description and a printable
 * date to the lines, and from totalsOf for the closing figures. The sheet is described as data:
 * columns first, then a block of recap and signature rows whose positions follow from the number
 * of lines. The PDF is drawn from top to bottom, where each step starts at the height that the one
 * before it handed back.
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
  TEAL,
  write,
} from '@/core/documents/pdfPaper';
import { table } from '@/core/documents/pdfTable';
import { type MasterKopConfig, titleOfHead } from '@/core/lib/letterhead';
import { thinBorder } from '@/core/spreadsheet/importSheet';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { showAmount } from '@/ui/numbers';
import {
  addRows,
  columnOf,
  FIRST_ROW,
  reportSheet,
  SHEET_GREEN,
  SHEET_INK,
  SHEET_RED,
  SHEET_TEAL,
  WHOLE,
} from '../documents/sheet';
import { drawTotals, TOTALS_HEIGHT } from '../documents/totals';
import { formatRupiah } from '../shared/keuanganUtils';
import { type CashBookLine, parseUraianBku, sumOf, withRunningBalance } from './ledger';
import type { LedgerFilter } from './queries';

/** Written over by hand. */
const SIGNED_HERE = `(${'.'.repeat(36)})`;

/** The book under one filter: its lines oldest first, and the school's letterhead. */
export interface CashBookReport {
  /**
   * The order carries the balance: withRunningBalance adds up from 0 in the order given, so lines
   * sorted newest first would print wrong balances beside the right totals.
   */
  lines: readonly CashBookLine[];
  filter: LedgerFilter;
  kop: MasterKopConfig;
}

/**
 * An open end of the period is put in words: with neither date set it reads "Periode: Awal s/d
 * Sekarang".
 */
const filterLine = ({ dompet, kategori, dari, sampai }: LedgerFilter) =>
  `Dompet: ${dompet}   |   Kategori: ${kategori}   |   Periode: ${dari || 'Awal'} s/d ${sampai || 'Sekarang'}`;

/**
 * No time zone is set, so the day is that of the machine making the document: 23:30 UTC already
 * falls on the next day in Jakarta.
 */
const slashed = new Intl.DateTimeFormat('id-ID', { day: '2-digit', month: '2-digit', year: 'numeric' });

/**
 * 100 in and then 30 out give the balances 100 and 70. parseUraianBku fills name and class with
 * "-" where it finds none, so those columns are not left blank.
 */
const rowsOf = (lines: readonly CashBookLine[]) =>
  withRunningBalance(lines).map(line => ({
    ...line,
    ...parseUraianBku(line),
    tanggal: slashed.format(new Date(line.waktu)),
  }));

/**
 * Starts from 0 just as the running balance does, so saldo equals the balance of the last row: 100
 * in and 30 out give 70 in both places. Without lines all three are 0.
 */
const totalsOf = (lines: readonly CashBookLine[]) => {
  const masuk = sumOf(lines, line => line.masuk);
  const keluar = sumOf(lines, line => line.keluar);
  return { masuk, keluar, saldo: masuk - keluar };
};

export function cashBookSheet({ lines, filter, kop }: CashBookReport): SheetTask {
  const { masuk, keluar, saldo } = totalsOf(lines);
  const sheet = reportSheet({
    name: 'Buku Kas Umum',
    kop,
    subtitle: 'Platform Manajemen Keuangan TaviNelo',
    line: filterLine(filter),
    lineBold: false,
    across: 10,
    border: thinBorder('FFE2E8F0'),
    headBorder: thinBorder('FF0F172A'),
    rows: rowsOf(lines),
    columns: [
      { header: 'No', width: 6, value: (_, index) => index + 1, align: 'center' },
      { header: 'Tanggal', width: 16, value: row => row.tanggal },
      { header: 'ID Transaksi', width: 25, value: row => row.id_trx },
      { header: 'Dompet / Sumber', width: 20, value: row => row.sumber_dana },
      { header: 'Nama Siswa', width: 32, value: row => row.namaSiswa },
      { header: 'Kelas', width: 12, value: row => row.kelasSiswa },
      { header: 'Uraian / Keterangan', width: 40, value: row => row.uraian },
      { header: 'Kategori', width: 20, value: row => row.kategori },
      {
        header: 'Debit (Masuk)',
        width: 18,
        isMoney: true,
        value: row => row.masuk,
        // Only an amount above 0 is coloured, so the side of the line that moved no money keeps
        // the usual font.
        font: row => (row.masuk > 0 ? { argb: SHEET_GREEN } : undefined),
      },
      {
        header: 'Kredit (Keluar)',
        width: 18,
        isMoney: true,
        value: row => row.keluar,
        font: row => (row.keluar > 0 ? { argb: SHEET_RED } : undefined),
      },
      {
        header: 'Saldo',
        width: 20,
        isMoney: true,
        value: row => row.saldo,
        font: () => ({ argb: SHEET_TEAL, bold: true }),
      },
      { header: 'Petugas', width: 20, value: row => row.petugas },
    ],
  });
  const ink = { color: { argb: SHEET_INK } };
  // A row without cells, used as spacing. The two at the head of the block below count in the
  // position of the recap.
  const none = { cells: {} };
  const signed = { alignment: { horizontal: 'center' } } as const;
  // The recap puts its amounts in the column that holds transaction ids further up, so these cells
  // need a number format of their own. Cells and styles are keyed by column header: renaming a
  // header above means renaming it here too.
  const amount = { 'ID Transaksi': { numFmt: WHOLE } };
  const bold = { font: { bold: true, ...ink } };
  const full = addRows(sheet, [
    none,
    none,
    { cells: { Tanggal: 'REKAPITULASI KAS' }, style: { font: { bold: true, size: 11, ...ink } } },
    { cells: { Tanggal: 'Total Pemasukan', 'ID Transaksi': masuk }, styles: amount },
    { cells: { Tanggal: 'Total Pengeluaran', 'ID Transaksi': keluar }, styles: amount },
    { cells: { Tanggal: 'Saldo Akhir', 'ID Transaksi': saldo }, style: bold, styles: amount },
    none,
    none,
    { cells: { Tanggal: 'Mengetahui,', 'Debit (Masuk)': 'Dibuat oleh,' }, style: signed },
    { cells: { Tanggal: titleOfHead(kop), 'Debit (Masuk)': 'Bendahara / Admin' }, style: signed },
    none,
    none,
    none,
    { cells: { Tanggal: SIGNED_HERE, 'Debit (Masuk)': SIGNED_HERE }, style: signed },
  ]);
  // Skips the lines and the two empty rows after them. With 5 lines, these take offsets 0 to 4
  // from FIRST_ROW, the empty rows 5 and 6, and the heading 7. Adding or removing a row before the
  // heading must change the 2.
  const recap = FIRST_ROW + lines.length + 2;
  // Looked up by header, so the merge follows the column if it moves. It spans four columns, from
  // Tanggal to Nama Siswa.
  const startCol = columnOf(sheet, 'Tanggal');
  return {
    ...full,
    merges: [...(full.merges ?? []), { startRow: recap, startCol, endRow: recap, endCol: startCol + 3 }],
  };
}

/**
 * Has ten columns against the sheet's twelve: wallet and officer are left out. Ids above 18
 * characters are cut, so a 36-character one prints its first 18 and "...", while the sheet keeps
 * it whole.
 */
export async function cashBookPdf(
  { lines, filter, kop }: CashBookReport,
  showProgress?: (percent: number) => void,
): Promise<jsPDF> {
  const pdf = newPdf({ orientation: 'landscape' });
  const { left, right } = pageEdges(pdf);
  const top = (await drawLetterhead(pdf, kop, 'BUKU KAS UMUM (BKU)')) + 2;
  // The 60 taken off the width leaves room for the print stamp, which stands at the same height
  // against the right edge.
  write(pdf, filterLine(filter), left, top, { size: 9, color: GREY, within: right - left - 60 });
  write(pdf, `Dicetak pada: ${new Date().toLocaleString('id-ID')}`, right, top, {
    size: 9,
    align: 'right',
    color: GREY,
  });

  // Kept in a variable because the colour functions of Debit and Kredit look a row up by its
  // index. They hold only as long as the table gets these rows in this order.
  const rows = rowsOf(lines);
  // Used twice, to measure the closing height and to draw, so that the space asked for fits the
  // signatures that come.
  const signers = [headSignature(kop), { title: 'Dibuat oleh,\nBendahara / Admin' }];
  // closing tells the table how much height the totals and signatures need below it. Whatever else
  // is drawn after the table has to be added to that sum.
  const end = await table(pdf, {
    showProgress,
    top: top + 3,
    size: { head: 8, body: 7 },
    striped: true,
    closing: TOTALS_HEIGHT + signaturesHeight(signers),
    rows: rows.map((row, index) => [
      String(index + 1),
      row.tanggal,
      row.id_trx.length > 18 ? `${row.id_trx.slice(0, 18)}...` : row.id_trx,
      row.namaSiswa,
      row.kelasSiswa,
      row.uraian,
      row.kategori,
      showAmount(row.masuk),
      showAmount(row.keluar),
      showAmount(row.saldo),
    ]),
    columns: [
      { title: 'No', width: 7, isWhole: true, align: 'center' },
      { title: 'Tanggal', width: 18, isWhole: true, align: 'left' },
      { title: 'ID Transaksi', width: 23, isWhole: true, align: 'left' },
      { title: 'Nama Siswa', width: 32 },
      { title: 'Kelas', width: 12, isWhole: true, align: 'left' },
      { title: 'Uraian' },
      { title: 'Kategori', width: 18 },
      { title: 'Debit', width: 19, isWhole: true, color: at => (rows[at]!.masuk ? GREEN : undefined) },
      { title: 'Kredit', width: 19, isWhole: true, color: at => (rows[at]!.keluar ? RED : undefined) },
      { title: 'Saldo', width: 20, isWhole: true, bold: true, color: () => TEAL },
    ],
  });

  const { masuk, keluar, saldo } = totalsOf(lines);
  drawTotals(pdf, end, [
    `TOTAL PEMASUKAN: ${formatRupiah(masuk)}`,
    `TOTAL PENGELUARAN: ${formatRupiah(keluar)}`,
    `SALDO AKHIR: ${formatRupiah(saldo)}`,
  ]);
  // Starts below the totals, which take up TOTALS_HEIGHT from the end of the table.
  drawSignatures(pdf, signers, end + TOTALS_HEIGHT);
  // Comes after all the drawing, when the pages that the table added are there to be numbered.
  numberPages(pdf);
  return pdf;
}
