import type { jsPDF } from 'jspdf';
import { titleOfHead } from '@/core/lib/letterhead';
import { thinBorder } from '@/core/spreadsheet/importSheet';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { showAmount } from '@/ui/numbers';
import {
  box,
  dots,
  GREEN,
  GREY,
  headPlace,
  INK,
  newReport,
  POINT,
  placeBlock,
  RED,
  rule,
  SLATE,
  TEAL,
  write,
} from '../documents/pdf';
import { table } from '../documents/pdfTable';
import {
  addRows,
  reportSheet,
  SHEET_GREEN,
  SHEET_INK,
  SHEET_RED,
  SHEET_TEAL,
  WHOLE,
} from '../documents/sheet';
import type { FinanceLetterhead } from '../shared/financeLetterhead';
import { formatRupiah } from '../shared/keuanganUtils';
import { type CashBookLine, parseUraianBku, sumOf, withRunningBalance } from './ledger';
import type { LedgerFilter } from './queries';

/** The book under one filter: its lines oldest first, and the school's letterhead. */
export interface CashBookReport {
  lines: readonly CashBookLine[];
  filter: LedgerFilter;
  kop: FinanceLetterhead;
}

const filterLine = ({ dompet, kategori, dari, sampai }: LedgerFilter) =>
  `Dompet: ${dompet}   |   Kategori: ${kategori}   |   Periode: ${dari || 'Awal'} s/d ${sampai || 'Sekarang'}`;

const slashed = new Intl.DateTimeFormat('id-ID', { day: '2-digit', month: '2-digit', year: 'numeric' });

const rowsOf = (lines: readonly CashBookLine[]) =>
  withRunningBalance(lines).map(line => ({
    ...line,
    ...parseUraianBku(line),
    tanggal: slashed.format(new Date(line.waktu)),
  }));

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
  const none = { cells: {} };
  const signed = { alignment: { horizontal: 'center' } } as const;
  const amount = { 3: { numFmt: WHOLE } };
  const bold = { font: { bold: true, ...ink } };
  const full = addRows(sheet, [
    none,
    none,
    { cells: { 2: 'REKAPITULASI KAS' }, style: { font: { bold: true, size: 11, ...ink } } },
    { cells: { 2: 'Total Pemasukan', 3: masuk }, styles: amount },
    { cells: { 2: 'Total Pengeluaran', 3: keluar }, styles: amount },
    { cells: { 2: 'Saldo Akhir', 3: saldo }, style: bold, styles: amount },
    none,
    none,
    { cells: { 2: 'Mengetahui,', 9: 'Dibuat oleh,' }, style: signed },
    { cells: { 2: titleOfHead(kop), 9: 'Bendahara / Admin' }, style: signed },
    none,
    none,
    none,
    { cells: { 2: dots(36), 9: dots(36) }, style: signed },
  ]);
  const recap = 7 + lines.length + 2;
  return {
    ...full,
    merges: [...(full.merges ?? []), { startRow: recap, startCol: 2, endRow: recap, endCol: 5 }],
  };
}

const RIGHT = 283;
/** Totals and signatures take the rest of the page; a table that ends lower leaves them the next one. */
const LOWEST_TABLE_END = 140;

export async function cashBookPdf(
  { lines, filter, kop }: CashBookReport,
  showProgress?: (percent: number) => void,
): Promise<jsPDF> {
  const pdf = newReport('landscape');
  const align = kop.align ?? 'left';
  const x = headPlace(align, 14, 297);
  const small = kop.size3 || 10;
  write(pdf, `BUKU KAS UMUM (BKU) - ${kop.baris2}`, x, 20, {
    size: kop.size2 || 16,
    style: 'bold',
    color: SLATE,
    align,
    within: 269,
  });
  const second = 21.5 + POINT * small;
  write(pdf, kop.baris3 || '-', x, second, { size: small, color: [100, 116, 139], align, within: 269 });
  rule(pdf, second + 4, 14, RIGHT, 0.5, [226, 232, 240]);
  write(pdf, filterLine(filter), 14, second + 12, { size: 10, color: GREY });
  const faint = { color: [148, 163, 184], align: 'right' } as const;
  write(pdf, `Dicetak pada: ${new Date().toLocaleString('id-ID')}`, RIGHT, 38, {
    size: 9,
    align: 'right',
    color: [...faint.color],
  });

  const rows = rowsOf(lines);
  const end = await table(pdf, {
    showProgress,
    top: 44,
    size: { head: 8, body: 7 },
    striped: true,
    textColor: [51, 65, 85],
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

  const top = placeBlock(pdf, end + 10, { height: 60, lowest: LOWEST_TABLE_END + 10 });
  const { masuk, keluar, saldo } = totalsOf(lines);
  box(pdf, [14, top, 269, 12], { fill: [241, 245, 249] });
  const total = { size: 9, style: 'bold', color: INK } as const;
  write(pdf, `TOTAL PEMASUKAN: ${formatRupiah(masuk)}`, 18, top + 8, { ...total, color: INK });
  write(pdf, `TOTAL PENGELUARAN: ${formatRupiah(keluar)}`, 100, top + 8, { ...total, color: INK });
  write(pdf, `SALDO AKHIR: ${formatRupiah(saldo)}`, 200, top + 8, { ...total, color: INK });

  const plain = { size: 9, color: GREY };
  write(pdf, 'Mengetahui,', 40, top + 30, plain);
  write(pdf, titleOfHead(kop), 40, top + 35, plain);
  write(pdf, kop.namaKepsek ? `(${kop.namaKepsek})` : dots(36), 40, top + 55, plain);
  if (kop.nipKepsek) write(pdf, `NIP. ${kop.nipKepsek}`, 40, top + 60, plain);
  write(pdf, 'Dibuat oleh,', 240, top + 30, plain);
  write(pdf, 'Bendahara / Admin', 235, top + 35, plain);
  write(pdf, dots(36), 230, top + 55, plain);

  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf.setPage(page);
    write(pdf, `Halaman ${page} dari ${pages}`, RIGHT, 200, {
      size: 8,
      align: 'right',
      color: [...faint.color],
    });
  }
  return pdf;
}
