/*
 * Draws a school's key figures for one day on a PDF sheet and hands back the document without
 * saving it. A coloured band carries the school, the day and the head; under it come a table of
 * totals, a table of teacher attendance and the head's signature. The layout runs from top to
 * bottom: the result of one table sets where the next part begins, so the order of the calls must
 * stay.
 */
import type { jsPDF } from 'jspdf';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { drawSignatures, INK, newPdf, POINT, pageEdges, type Rgb, write } from '@/core/documents/pdfPaper';
import { table } from '@/core/documents/pdfTable';
import { formatLongDate, parseDay, weekdayName } from '@/core/lib/dates';
import { signedAt, titleOfHead } from '@/core/lib/letterhead';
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

const BAND: Rgb = [30, 58, 138];
const BAND_HEIGHT = 105 * POINT;

/** The summary on one A4 sheet. */
export async function executiveSummary(
  { day, totalSiswa, rataSekolah, totalGuru, totalAnomali, groups }: SummaryFigures,
  kop: MasterKopConfig,
  schoolName: string,
  today = new Date(),
): Promise<jsPDF> {
  const pdf = newPdf();
  const { left, right } = pageEdges(pdf);

  const school = (kop.namaSekolah || schoolName || settings.FALLBACK_SCHOOL_NAME).toUpperCase();
  const date = parseDay(day);
  const nip = kop.nipKepsek && ` (NIP: ${kop.nipKepsek})`;
  const white = { size: 10, color: [255, 255, 255] as Rgb, within: right - left };
  // Left plus right spans the whole sheet as long as both margins are equal. The band is filled
  // first, because it would cover text drawn before it.
  pdf.setFillColor(...BAND).rect(0, 0, right + left, BAND_HEIGHT, 'F');
  write(pdf, `${school} — EXECUTIVE SUMMARY`, left, 16, { ...white, size: 18, style: 'bold' });
  write(pdf, `Command Center | Tanggal: ${weekdayName(date)}, ${formatLongDate(date)}`, left, 24, white);
  if (kop.namaKepsek) write(pdf, `${titleOfHead(kop)}: ${kop.namaKepsek}${nip}`, left, 30, white);

  // Spreads the cells over equal columns with a single row of values: four cells take a quarter of
  // the width each, five a fifth. The promise gives the position from which the next part is
  // measured.
  const figures = (title: string, top: number, headColor: Rgb, cells: [string, string | number][]) => {
    write(pdf, title, left, top, { size: 14, style: 'bold' });
    return table(pdf, {
      top: top + 5,
      size: { head: 12, body: 16 },
      headColor,
      textColor: INK,
      columns: cells.map(([name]) => ({
        title: name,
        width: (right - left) / cells.length,
        align: 'center',
      })),
      rows: [cells.map(([, value]) => String(value))],
    });
  };
  const first = await figures(
    '1. Metrik Krusial',
    BAND_HEIGHT + 12,
    [79, 70, 229],
    [
      ['Total Siswa', totalSiswa],
      ['Rata-Rata Akademik', rataSekolah],
      ['Total Guru', totalGuru],
      ['Siswa Anomali', totalAnomali],
    ],
  );
  const second = await figures(
    '2. Kehadiran Guru Hari Ini',
    first + 14,
    [4, 120, 87],
    [
      ['Hadir', groups.hadir.length],
      ['Terlambat', groups.terlambat.length],
      ['Sakit/Izin/Alpha', groups.sakit.length],
      ['Belum Absen', groups.belumAbsen.length],
      ['Pulang', groups.pulang.length],
    ],
  );
  // The line above the signature takes `today`, while the band shows `day`, the day of the
  // figures; for an older day the two differ.
  drawSignatures(
    pdf,
    [
      {
        title: `${signedAt(kop, formatLongDate(today))}\n${titleOfHead(kop)},`,
        name: kop.namaKepsek,
        number: kop.nipKepsek && `NIP. ${kop.nipKepsek}`,
      },
    ],
    second,
  );
  return pdf;
}
