import { jsPDF } from 'jspdf';
import { autoTable } from 'jspdf-autotable';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { pdfText } from '@/core/documents/pdfText';
import { formatLongDate, parseDay, weekdayName } from '@/core/lib/dates';
import { titleOfHead } from '@/core/lib/letterhead';
import { settings } from '@/core/settings';
import type { AbsensiGuruGroups } from '../shared/teacherRadar';

export interface SummaryFigures {
  /** YYYY-MM-DD */
  day: string;
  totalSiswa: number;
  rataSekolah: string;
  totalGuru: number;
  /** "-" where nothing is known. */
  totalAnomali: number | string;
  groups: AbsensiGuruGroups;
}

const LEFT = 40;
const BAND: [number, number, number] = [30, 58, 138];

/** The summary on one A4 sheet; lengths in points from the top left. */
export function executiveSummary(
  { day, totalSiswa, rataSekolah, totalGuru, totalAnomali, groups }: SummaryFigures,
  kop: MasterKopConfig,
  schoolName: string,
  today = new Date(),
): jsPDF {
  const pdf = new jsPDF({ unit: 'pt', format: 'a4' });
  const width = pdf.internal.pageSize.getWidth();
  const write = (text: string, x: number, y: number, size: number, weight: 'bold' | 'normal' = 'normal') =>
    pdf.setFont('helvetica', weight).setFontSize(size).text(pdfText(text), x, y);

  const school = (kop.namaSekolah || schoolName || settings.FALLBACK_SCHOOL_NAME).toUpperCase();
  const date = parseDay(day);
  pdf.setFillColor(...BAND).rect(0, 0, width, 105, 'F');
  pdf.setTextColor(255);
  // A long name must not run off the sheet.
  const title = pdfText(`${school} — EXECUTIVE SUMMARY`);
  const room = width - 2 * LEFT;
  const needed = pdf.setFont('helvetica', 'bold').setFontSize(18).getTextWidth(title);
  write(title, LEFT, 45, Math.min(18, (18 * room) / needed), 'bold');
  write(`Command Center | Tanggal: ${weekdayName(date)}, ${formatLongDate(date)}`, LEFT, 68, 10);
  if (kop.namaKepsek) {
    const nip = kop.nipKepsek && ` (NIP: ${kop.nipKepsek})`;
    write(`${titleOfHead(kop)}: ${kop.namaKepsek}${nip}`, LEFT, 84, 10);
  }

  let tableEnd = 0;
  const table = (startY: number, fillColor: [number, number, number], cells: [string, string | number][]) =>
    autoTable(pdf, {
      startY,
      margin: { left: LEFT, right: LEFT },
      theme: 'grid',
      head: [cells.map(([name]) => name)],
      body: [cells.map(([, value]) => String(value))],
      styles: { halign: 'center', fontSize: 12, cellPadding: 10 },
      headStyles: { fillColor },
      didDrawPage: ({ cursor }) => {
        tableEnd = cursor?.y ?? startY;
      },
    });

  pdf.setTextColor(0);
  write('1. Metrik Krusial', LEFT, 140, 14, 'bold');
  table(
    155,
    [79, 70, 229],
    [
      ['Total Siswa', totalSiswa],
      ['Rata-Rata Akademik', rataSekolah],
      ['Total Guru', totalGuru],
      ['Siswa Anomali', totalAnomali],
    ],
  );
  write('2. Kehadiran Guru Hari Ini', LEFT, tableEnd + 40, 14, 'bold');
  table(
    tableEnd + 55,
    [16, 185, 129],
    [
      ['Hadir', groups.hadir.length],
      ['Terlambat', groups.terlambat.length],
      ['Sakit/Izin/Alpha', groups.sakit.length],
      ['Belum Absen', groups.belumAbsen.length],
      ['Pulang', groups.pulang.length],
    ],
  );

  const signer = kop.namaKepsek || '.'.repeat(40);
  const signerWidth = pdf.setFont('helvetica', 'bold').setFontSize(10).getTextWidth(pdfText(signer));
  // Names with many titles begin further left.
  const [x, y] = [Math.min(width - 200, width - LEFT - signerWidth), tableEnd + 45];
  write(`${kop.kota || '.'.repeat(16)}, ${formatLongDate(today)}`, x, y, 10);
  write(`${titleOfHead(kop)},`, x, y + 16, 10);
  write(signer, x, y + 70, 10, 'bold');
  if (kop.nipKepsek) write(`NIP. ${kop.nipKepsek}`, x, y + 84, 10);
  return pdf;
}
