import { jsPDF } from 'jspdf';
import { autoTable } from 'jspdf-autotable';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { pdfText } from '@/core/documents/pdfText';
import { formatLongDate } from '@/core/lib/dates';
import { titleOfHead } from '@/core/lib/letterhead';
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

const MARGIN = 14;
const SIGNATURE_HEIGHT = 36;

type Weight = 'bold' | 'normal';

/** The report on A4 landscape. Signatures that need a new page take the last entry along. */
export const journalPdf = (report: JournalPdf): Blob =>
  (draw(report, report.rows.length) ?? draw(report, report.rows.length - 1)!).output('blob');

/**
 * Lengths in millimetres from the top left. The entries behind the first `together` begin a new page; null when all
 * stand together and leave no room for the signatures.
 */
function draw(
  { rows, choice, teacher, schoolName, kop, today = new Date() }: JournalPdf,
  together: number,
): jsPDF | null {
  const pdf = new jsPDF({ orientation: 'landscape', unit: 'mm', format: 'a4' });
  const width = pdf.internal.pageSize.getWidth();
  const height = pdf.internal.pageSize.getHeight();

  const write = (text: string, x: number, y: number, size: number, weight: Weight = 'normal') =>
    pdf.setFont('helvetica', weight).setFontSize(size).text(pdfText(text), x, y);
  const centre = (text: string, y: number, size: number, weight: Weight = 'normal') =>
    pdf
      .setFont('helvetica', weight)
      .setFontSize(size)
      .text(pdfText(text), width / 2, y, { align: 'center' });
  const rule = (y: number, thickness: number) =>
    pdf.setLineWidth(thickness).line(MARGIN, y, width - MARGIN, y);

  /** Returns where the rest of the page begins. */
  function letterhead(): number {
    if (!kop) {
      centre(schoolName.toUpperCase(), 18, 15, 'bold');
      rule(23, 0.5);
      rule(24, 0.1);
      return 25;
    }
    const contacts = [
      kop.alamatSekolah,
      kop.teleponSekolah && `Telp: ${kop.teleponSekolah}`,
      kop.emailSekolah && `Email: ${kop.emailSekolah}`,
    ];
    const lines: [text: string, size: number, weight: Weight, step: number][] = [
      [kop.baris1.toUpperCase(), 9, 'bold', 4.5],
      [kop.baris2.toUpperCase(), 10, 'bold', 5],
      [(kop.namaSekolah || schoolName).toUpperCase(), 15, 'bold', 4.5],
      [contacts.filter(Boolean).join(' | '), 8, 'normal', 3.5],
    ];
    let y = 12;
    for (const [text, size, weight, step] of lines) {
      if (!text) continue;
      centre(text, y, size, weight);
      y += step;
    }
    rule(y, 0.6);
    rule(y + 0.8, 0.2);
    return y + 2;
  }

  const top = letterhead() + 7;
  centre('JURNAL MENGAJAR GURU', top, 12, 'bold');

  const facts = top + 7;
  const chosen = (value: string, name: string) => (value === ALL ? `Semua ${name}` : value);
  write(`Nama Guru  : ${teacher}`, MARGIN, facts, 9);
  write(`Bulan            : ${chosen(choice.bulan, 'Bulan')}`, MARGIN, facts + 5.5, 9);
  write(`Kelas  : ${chosen(choice.kelas, 'Kelas')}`, width - 80, facts, 9);
  write(`Mapel  : ${chosen(choice.mapel, 'Mapel')}`, width - 80, facts + 5.5, 9);

  let y = 0;
  const table = (startY: number, body: readonly ReportRow[]) =>
    autoTable(pdf, {
      startY,
      margin: { left: MARGIN, right: MARGIN },
      head: [REPORT_COLUMNS.map(({ title }) => title)],
      body: body.map(cells => cells.map(cell => pdfText(String(cell)))),
      theme: 'grid',
      rowPageBreak: 'avoid',
      styles: { fontSize: 8.5, textColor: 20, cellPadding: 2, lineWidth: 0.1, lineColor: [226, 232, 240] },
      headStyles: {
        fillColor: [79, 70, 229],
        textColor: 255,
        fontStyle: 'bold',
        halign: 'center',
        valign: 'middle',
      },
      alternateRowStyles: { fillColor: [248, 250, 252] },
      columnStyles: Object.fromEntries(
        REPORT_COLUMNS.map((column, index) => [
          index,
          { cellWidth: column.mm, halign: 'isText' in column ? 'left' : 'center' },
        ]),
      ),
      didDrawPage: ({ cursor }) => {
        y = (cursor?.y ?? height) + 14;
      },
    });
  if (together > 0) table(facts + 11, rows.slice(0, together));
  if (together < rows.length) {
    if (together > 0) pdf.addPage();
    table(together > 0 ? MARGIN : facts + 11, rows.slice(together));
  }
  if (y + SIGNATURE_HEIGHT > height) {
    if (together === rows.length && rows.length > 1) return null;
    pdf.addPage();
    y = 22;
  }
  const sign = (x: number, place: string, position: string, name: string, nip: string) => {
    write(place, x, y, 9);
    write(position, x, y + 5, 9);
    write(name || '.'.repeat(43), x, y + 26, 9, 'bold');
    write(`NIP. ${nip || '-'}`, x, y + 31, 9);
  };
  sign(25, 'Mengetahui,', titleOfHead(kop ?? {}), kop?.namaKepsek ?? '', kop?.nipKepsek ?? '');
  sign(
    width - 80,
    `${kop?.kota || '.'.repeat(16)}, ${formatLongDate(today)}`,
    'Guru Mata Pelajaran',
    teacher,
    '',
  );
  return pdf;
}
