/*
 * Turns a finance report into a PDF or a workbook task from one set of column definitions. The
 * kind of an AuditReport selects columns and rows in contentOf, the heading in lineOf and the sums
 * in totalsOf; auditPdf and auditSheet then lay out that same content in their own way. Cell
 * values come from the value functions, so a changed calculation reaches both outputs. Paper gets
 * formatted text and colours by row index, while the workbook gets the raw values and works out a
 * font for a row.
 */
import type { jsPDF } from 'jspdf';
import { headSignature } from '@/core/documents/masterKopHtml';
import {
  BLUE,
  drawLetterhead,
  drawSignatures,
  GREEN,
  newPdf,
  numberPages,
  ORANGE,
  RED,
  type Rgb,
  signaturesHeight,
  TEAL,
} from '@/core/documents/pdfPaper';
import { table } from '@/core/documents/pdfTable';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { schoolYearOf } from '../budget/realisation';
import { type CashBookLine, sumOf, withRunningBalance } from '../cashbook/ledger';
import { auditMoment } from '../cashier/moments';
import { reportSheet, SHEET_GREEN, SHEET_RED, SHEET_TEAL, type SheetColumn } from '../documents/sheet';
import { treasurer } from '../documents/signers';
import { drawTotals, TOTALS_HEIGHT } from '../documents/totals';
import { formatRupiah, type KodeTahunAjaran } from '../shared/keuanganUtils';
import type { ReportKind, WalletFlow } from './flows';
import type { AuditedRevision, ExpenseEntry } from './queries';

/** What the open tab holds, and which period it was read for. */
export type AuditReport = { kop: MasterKopConfig; year: string; month: string } & (
  | { kind: 'arus_kas'; rows: readonly WalletFlow[] }
  | { kind: 'buku_besar'; rows: readonly CashBookLine[] }
  | { kind: 'audit_rkas'; rows: readonly AuditedRevision[]; tahun: KodeTahunAjaran }
  | { kind: 'detektif'; rows: readonly ExpenseEntry[] }
  | { kind: 'log_aktivitas'; rows: readonly CashBookLine[] }
);

/**
 * One formatter is shared by all rows, as building an Intl formatter is far dearer than using it.
 * It writes the day in Indonesian order, so 5 March 2024 becomes 5/3/2024.
 */
const plainDay = new Intl.DateTimeFormat('id-ID');
/**
 * The day is that of the runtime's own time zone, so a moment near midnight can fall on a
 * neighbouring date. A string that Date can't parse makes format throw a RangeError.
 */
const dayOf = (stored: string) => plainDay.format(new Date(stored));

/** One column in both kinds of file. */
interface ReportColumn<Row> {
  title: string;
  /** In the workbook, in characters. */
  width: number;
  /**
   * Gives the raw value. A column with money must return a number here, because the colour
   * functions receive the value through Number().
   */
  value: (row: Row) => string | number;
  /** An amount and its colours on paper and in the workbook. */
  money?: {
    /**
     * Undefined means no colour of its own. The paper and workbook rules are separate and may
     * differ for the same amount.
     */
    pdf?: (value: number) => Rgb | undefined;
    sheet?: (value: number) => string | undefined;
    /**
     * On paper this applies to the whole column, and not in portrait. In the workbook it takes
     * effect only together with a colour from sheet.
     */
    bold?: boolean;
  };
}

/**
 * Leaves zero uncoloured but colours negative amounts: 0 gives undefined, while 500 and -500 both
 * give the colour.
 */
const unlessNone =
  <Color>(color: Color) =>
  (value: number) =>
    value === 0 ? undefined : color;
/**
 * Stricter than unlessNone: negative amounts stay uncoloured as well, so -500 gives undefined.
 */
const aboveNone =
  <Color>(color: Color) =>
  (value: number) =>
    value > 0 ? color : undefined;
/**
 * Zero counts as up, so a balance of exactly 0 takes the first colour and there is no uncoloured
 * case.
 */
const bySign =
  <Color>(up: Color, down: Color) =>
  (value: number) =>
    value >= 0 ? up : down;

/**
 * IN and OUT are shared by several column sets. A change here recolours income or expenses in all
 * of them, so variations are made by spreading into a new object.
 */
const IN = { pdf: unlessNone(GREEN), sheet: aboveNone(SHEET_GREEN) };
const OUT = { pdf: unlessNone(RED), sheet: aboveNone(SHEET_RED) };

const FLOWS: ReportColumn<WalletFlow>[] = [
  { title: 'Sumber Dana', width: 30, value: ({ dompet }) => dompet },
  { title: 'Pemasukan', width: 25, value: ({ masuk }) => masuk, money: IN },
  { title: 'Pengeluaran', width: 25, value: ({ keluar }) => keluar, money: OUT },
  {
    title: 'Net Flow',
    width: 25,
    // Income of 500 and expenses of 700 give -200, which bySign paints ORANGE on paper; 0 or more
    // would be BLUE.
    value: ({ masuk, keluar }) => masuk - keluar,
    money: { pdf: bySign(BLUE, ORANGE), sheet: bySign('FF2563EB', 'FFEA580C'), bold: true },
  },
];

/**
 * These rows need a saldo that a plain cash book line lacks; contentOf adds it before the columns
 * are used. A line without a description shows its category in that place, and a dash if both are
 * empty.
 */
const LEDGER: ReportColumn<CashBookLine & { saldo: number }>[] = [
  { title: 'Tanggal', width: 15, value: ({ waktu }) => dayOf(waktu) },
  { title: 'ID Trx', width: 25, value: ({ id_trx }) => id_trx },
  { title: 'Keterangan', width: 35, value: ({ keterangan, kategori }) => keterangan || kategori || '-' },
  { title: 'Sumber Dana', width: 20, value: ({ sumber_dana }) => sumber_dana || '-' },
  { title: 'Kategori', width: 20, value: ({ kategori }) => kategori || '-' },
  { title: 'Debit', width: 15, value: ({ masuk }) => masuk, money: IN },
  { title: 'Kredit', width: 15, value: ({ keluar }) => keluar, money: OUT },
  {
    title: 'Saldo',
    width: 18,
    // Read from the row rather than summed here, since a column function sees one row and knows
    // nothing of the lines before it.
    value: ({ saldo }) => saldo,
    money: { pdf: bySign(TEAL, RED), sheet: bySign(SHEET_TEAL, SHEET_RED), bold: true },
  },
];

/**
 * The ceiling is nominal_baru, the amount after the revision. Its empty money object still
 * matters: being present, it makes the cell an amount, while the lack of colour rules leaves it
 * plain.
 */
const REVISIONS: ReportColumn<AuditedRevision>[] = [
  { title: 'Kode Rekening', width: 20, value: ({ kode_rekening }) => kode_rekening || '-' },
  { title: 'Kategori', width: 25, value: ({ kategori_utama }) => kategori_utama || '-' },
  { title: 'Sub Kategori', width: 25, value: ({ sub_kategori }) => sub_kategori || '-' },
  { title: 'Unit Kerja', width: 20, value: ({ unit_kerja }) => unit_kerja || 'Semua Unit' },
  { title: 'Sumber Dana', width: 20, value: ({ sumber_dana }) => sumber_dana || 'Umum' },
  { title: 'Plafon Anggaran', width: 20, value: ({ nominal_baru }) => nominal_baru, money: {} },
  { title: 'Realisasi', width: 20, value: ({ realisasi }) => realisasi, money: OUT },
  {
    title: 'Sisa',
    width: 20,
    value: ({ nominal_baru, realisasi }) => nominal_baru - realisasi,
    money: { pdf: () => GREEN, sheet: () => SHEET_GREEN, bold: true },
  },
];

const REQUESTS: ReportColumn<ExpenseEntry>[] = [
  { title: 'Tanggal', width: 15, value: ({ waktu }) => dayOf(waktu) },
  { title: 'ID Trx', width: 25, value: ({ id }) => id },
  { title: 'Keterangan', width: 45, value: ({ keterangan }) => keterangan || '-' },
  { title: 'Kategori', width: 25, value: ({ kategori }) => kategori || '-' },
  { title: 'Petugas', width: 20, value: ({ petugas }) => petugas || '-' },
  { title: 'Status', width: 15, value: ({ status_approval }) => status_approval },
  {
    title: 'Nominal',
    width: 20,
    // The colour doesn't depend on the amount, so refused requests look like waiting ones here;
    // just the status column tells them apart.
    value: ({ nominal_keluar }) => nominal_keluar,
    money: { pdf: () => ORANGE, sheet: () => 'FFEA580C', bold: true },
  },
];

/**
 * Bold is added to copies of IN and OUT, so the ledger and the cash flow keep their regular
 * weight. A zero in these columns has no colour, and therefore no bold font in the workbook
 * either.
 */
const LOG: ReportColumn<CashBookLine>[] = [
  { title: 'Waktu', width: 20, value: ({ waktu }) => auditMoment(waktu) },
  { title: 'ID Trx', width: 25, value: ({ id_trx }) => id_trx },
  { title: 'Jenis', width: 12, value: ({ jenis_transaksi }) => jenis_transaksi },
  { title: 'Kategori', width: 25, value: ({ kategori }) => kategori || '-' },
  { title: 'Nama Siswa/Pihak', width: 30, value: ({ nama_pihak }) => nama_pihak || '-' },
  { title: 'Petugas', width: 20, value: ({ petugas }) => petugas || '-' },
  { title: 'Nominal Masuk', width: 18, value: ({ masuk }) => masuk, money: { ...IN, bold: true } },
  { title: 'Nominal Keluar', width: 18, value: ({ keluar }) => keluar, money: { ...OUT, bold: true } },
];

/**
 * Read by auditSheet alone. The Record type demands an entry for each ReportKind, so a new kind
 * fails to compile until it is named here.
 */
const NAMES: Record<ReportKind, { sheet: string; subtitle: string }> = {
  arus_kas: { sheet: 'Arus Kas', subtitle: 'Laporan Arus Kas' },
  buku_besar: { sheet: 'Buku Besar', subtitle: 'Laporan Buku Besar' },
  audit_rkas: { sheet: 'Audit RKAS', subtitle: 'Laporan Audit RKAS' },
  detektif: { sheet: 'Detektif Keuangan', subtitle: 'Laporan Detektif Keuangan (Pending)' },
  log_aktivitas: { sheet: 'Log Kasir', subtitle: 'Log Aktivitas Kasir' },
};

/** Columns and rows of a report; what they hold is known only together. */
function contentOf(report: AuditReport): { columns: ReportColumn<unknown>[]; rows: readonly unknown[] } {
  // Row ties columns and rows to the same type before the cast drops it. Pairing FLOWS with ledger
  // rows is thus still a compile error, although callers see unknown. Going around this helper
  // would lose that check.
  const content = <Row>(columns: ReportColumn<Row>[], rows: readonly Row[]) => ({
    columns: columns as ReportColumn<unknown>[],
    rows,
  });
  switch (report.kind) {
    case 'arus_kas':
      return content(FLOWS, report.rows);
    case 'buku_besar':
      // The running balance is built from the rows in the order given, so they must already be in
      // the order in which the balance is to be read.
      return content(LEDGER, withRunningBalance(report.rows));
    case 'audit_rkas':
      return content(REVISIONS, report.rows);
    case 'detektif':
      return content(REQUESTS, report.rows);
    case 'log_aktivitas':
      return content(LOG, report.rows);
  }
}

/** Which report this is, as its first line says it on paper and in capitals in the workbook. */
function lineOf(report: AuditReport): [paper: string, sheet: string] {
  // Month and year are joined as they come, so '03' and '2024' give 03/2024.
  const period = `${report.month}/${report.year}`;
  switch (report.kind) {
    case 'arus_kas':
      return [`Laporan Arus Kas - Periode ${period}`, `LAPORAN ARUS KAS - PERIODE ${period}`];
    case 'buku_besar':
      return [`Laporan Buku Besar - Periode ${period}`, `BUKU BESAR - PERIODE ${period}`];
    // A revision report covers a school year, so its line is made from tahun and leaves the month
    // out.
    case 'audit_rkas': {
      const year = schoolYearOf(report.tahun);
      return [`Laporan Audit RKAS - Tahun Ajaran ${year}`, `AUDIT RKAS - TAHUN AJARAN ${year}`];
    }
    // Pending requests are not bound to a month, hence no period in either text.
    case 'detektif':
      return ['Laporan Transaksi Pending (Belum Cair)', 'TRANSAKSI PENDING (BELUM CAIR)'];
    case 'log_aktivitas':
      return [`Log Aktivitas Kasir - Bulan ${report.month} Tahun ${report.year}`, ''];
  }
}

/** What is summed up below a table. */
function totalsOf(report: AuditReport): string[] {
  // Sums the rows once per direction and derives the net from the two sums. Rows of 500 in and 200
  // out, then 100 in and 300 out, give 600, 500 and 100.
  if (report.kind === 'arus_kas') {
    const masuk = sumOf(report.rows, row => row.masuk);
    const keluar = sumOf(report.rows, row => row.keluar);
    return [
      `TOTAL PEMASUKAN: ${formatRupiah(masuk)}`,
      `TOTAL PENGELUARAN: ${formatRupiah(keluar)}`,
      `SALDO BERSIH: ${formatRupiah(masuk - keluar)}`,
    ];
  }
  // An empty list tells auditPdf to draw no totals and to reserve no height for them.
  if (report.kind !== 'detektif') return [];
  // Refused requests are listed, and wait for nothing.
  const total = sumOf(report.rows, row => (row.status_approval === 'REJECTED' ? 0 : row.nominal_keluar));
  // A waiting request of 100 and a REJECTED one of 50 give a total of 100, although both rows are
  // in the table.
  return [`TOTAL PENDING: ${formatRupiah(total)}`];
}

export async function auditPdf(
  report: AuditReport,
  showProgress?: (percent: number) => void,
): Promise<jsPDF> {
  // The cash flow has four columns of its own and goes on a portrait page. The same flag sets the
  // larger type, the wider number column and the absence of bold below.
  const isUpright = report.kind === 'arus_kas';
  const pdf = newPdf({ orientation: isUpright ? 'portrait' : 'landscape' });
  const { columns, rows } = contentOf(report);
  const size = isUpright ? 9 : 8;
  // Computed once and kept, because the table needs the values twice: as text for the cells, and
  // as numbers for the colours, which are asked for by row index.
  const values = rows.map(row => columns.map(({ value }) => value(row)));
  const signers = [headSignature(report.kop), treasurer()];
  const totals = totalsOf(report);
  // Used twice, in the closing height and in the position of the signatures; the two must agree or
  // the signatures would not stand where room was counted for them.
  const totalsHeight = totals.length > 0 ? TOTALS_HEIGHT : 0;
  // The letterhead is awaited inside the arguments, so it is drawn before the table and supplies
  // its top. A number column is put in front of both rows and columns, which keeps them paired.
  // The values array has no such column, so its index at needs no shift: for the first report
  // column at is 0, though it is the second on paper.
  const end = await table(pdf, {
    showProgress,
    top: await drawLetterhead(pdf, report.kop, lineOf(report)[0]),
    size: { head: size, body: size },
    closing: totalsHeight + signaturesHeight(signers),
    rows: values.map((row, index) => [
      String(index + 1),
      ...row.map((value, at) => (columns[at]!.money ? formatRupiah(value) : String(value))),
    ]),
    columns: [
      { title: 'No', width: isUpright ? 15 : 10, isWhole: true, align: 'center' },
      ...columns.map(({ title, money }, at) => ({
        title,
        isWhole: Boolean(money),
        bold: money?.bold && !isUpright,
        color: money?.pdf && ((row: number) => money.pdf!(Number(values[row]![at]))),
      })),
    ],
  });
  if (totals.length > 0) drawTotals(pdf, end, totals);
  // The signatures start below the totals. Without totals the height is 0 and they follow the
  // table directly.
  drawSignatures(pdf, signers, end + totalsHeight);
  // Comes last, when the table and signatures can add no more pages.
  numberPages(pdf);
  return pdf;
}

export function auditSheet(report: AuditReport): SheetTask {
  // The same columns and rows as on paper, but values stay numbers instead of rupiah text; isMoney
  // marks the amounts for the sheet.
  const { columns, rows } = contentOf(report);
  const { sheet, subtitle } = NAMES[report.kind];
  return reportSheet({
    name: sheet,
    kop: report.kop,
    subtitle,
    line: lineOf(report)[1],
    rows,
    columns: [
      { header: 'No', width: 8, value: (_, index) => index + 1, align: 'center' },
      ...columns.map(
        ({ title, width, value, money }): SheetColumn<unknown> => ({
          header: title,
          width,
          value,
          isMoney: Boolean(money),
          // Without a colour no font is returned at all, so bold is dropped too. A Net Flow of
          // -200 gives the orange value with bold, while income of 0 gives undefined.
          font: row => {
            const argb = money?.sheet?.(Number(value(row)));
            return argb ? { argb, bold: money?.bold } : undefined;
          },
        }),
      ),
    ],
  });
}

/** Under which names a report is kept. */
export function fileNames({ kind, month, year, ...report }: AuditReport): { pdf: string; sheet: string } {
  // Joined with an underscore because the slash used in the report's heading can't stand in a file
  // name. March 2024 as '03' and '2024' gives Arus_Kas_03_2024.pdf.
  const period = `${month}_${year}`;
  const both = (name: string) => ({ pdf: `${name}.pdf`, sheet: `${name}.xlsx` });
  // Taking kind out of the object cuts its link to the remaining fields, so a case no longer
  // narrows them. That is why tahun is looked up with an in check below.
  switch (kind) {
    case 'arus_kas':
      return both(`Arus_Kas_${period}`);
    case 'buku_besar':
      return both(`Buku_Besar_${period}`);
    case 'audit_rkas':
      return {
        pdf: `Audit_RKAS_${year}.pdf`,
        sheet: `Audit_RKAS_${'tahun' in report ? report.tahun : year}.xlsx`,
      };
    case 'detektif':
      // With no period to tell files apart, the time in milliseconds does so. Both names of one
      // call share the stamp; a second call gives another.
      return both(`Detektif_Keuangan_${Date.now()}`);
    case 'log_aktivitas':
      return both(`Log_Kasir_${period}`);
  }
}
