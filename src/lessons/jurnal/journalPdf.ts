/*
 * Draws the journal report as a PDF and returns it as a Blob. The page is built from top to
 * bottom: the letterhead returns where the facts and the table may start, and the table returns
 * where the signatures go. Page numbers come last, once all pages exist.
 */
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { DOTTED_LINE, headSignature } from '@/core/documents/masterKopHtml';
import {
  drawLetterhead,
  drawSignatures,
  INK,
  newPdf,
  numberPages,
  pageEdges,
  signaturesHeight,
  write,
} from '@/core/documents/pdfPaper';
import { table } from '@/core/documents/pdfTable';
import { formatLongDate } from '@/core/lib/dates';
import { DEFAULT_MASTER_KOP, signedAt } from '@/core/lib/letterhead';
import { ALL } from './journalList';
import { REPORT_COLUMNS, type ReportChoice, type ReportRow } from './journalReport';

interface JournalPdf {
  rows: readonly ReportRow[];
  choice: ReportChoice;
  teacher: string;
  schoolName: string;
  /** Absent while it has not been read. */
  kop: MasterKopConfig | undefined;
  today?: Date;
}

/** The report on A4 landscape. */
export async function journalPdf({
  rows,
  choice,
  teacher,
  schoolName,
  kop = DEFAULT_MASTER_KOP,
  today = new Date(),
}: JournalPdf): Promise<Blob> {
  const pdf = newPdf({ orientation: 'landscape' });
  const { left, right } = pageEdges(pdf);
  // The school's name from the session side steps in when the letterhead names none.
  const letterhead = { ...kop, namaSekolah: kop.namaSekolah || schoolName };
  const top = (await drawLetterhead(pdf, letterhead, 'JURNAL MENGAJAR GURU')) + 3;
  const fact = (text: string, x: number, line: number, room: number) =>
    write(pdf, text, x, top + 5 * line, { size: 9, color: INK, within: room });
  // "Semua" alone would not say all of what, so it becomes "Semua Kelas"; other values are printed
  // as they stand.
  const chosen = (value: string, name: string) => (value === ALL ? `Semua ${name}` : value);
  fact(`Nama Guru  : ${teacher}`, left, 0, 180);
  fact(`Bulan            : ${chosen(choice.bulan, 'Bulan')}`, left, 1, 180);
  fact(`Kelas  : ${chosen(choice.kelas, 'Kelas')}`, right - 70, 0, 70);
  fact(`Mapel  : ${chosen(choice.mapel, 'Mapel')}`, right - 70, 1, 70);

  // Built before the table, which is given their height as its closing space.
  const signers = [
    headSignature(letterhead),
    {
      title: `${signedAt(letterhead, formatLongDate(today))}\nGuru Mata Pelajaran`,
      name: teacher,
      number: `NIP. ${DOTTED_LINE}`,
    },
  ];
  // Cells are turned into text first. A column is left-aligned when it has an isText key, whatever
  // the key's value; the others are centred.
  const end = await table(pdf, {
    top: top + 8,
    size: { head: 8.5, body: 8.5 },
    striped: true,
    headColor: [79, 70, 229],
    textColor: INK,
    closing: signaturesHeight(signers),
    rows: rows.map(cells => cells.map(String)),
    columns: REPORT_COLUMNS.map(column => ({
      title: column.title,
      width: column.mm,
      align: 'isText' in column ? 'left' : 'center',
    })),
  });
  drawSignatures(pdf, signers, end);
  numberPages(pdf);
  return pdf.output('blob');
}
