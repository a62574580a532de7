/*
 * Paints an answer sheet on a 720 by 960 canvas as if a student had filled it in. Corner squares
 * and header come first, then the bubbles: the layout gives each as fractions u and v, which
 * bilinearPoint turns into pixels between the corner marks. A bubble whose letter equals the
 * answer becomes solid dark.
 */
import { buildQrSheetLayout } from './layout';
import { bilinearPoint } from './locate';
import type { AnswerMap, SheetCorners, SheetExam } from './types';

const INK = '#0f172a';
/**
 * Centres of the corner squares, 8% in from the edges: 0.08 * 720 = 57.6 and 0.92 * 960 = 883.2.
 * Squares, header and bubbles are all placed from them, so they move together.
 */
const CORNERS: SheetCorners = {
  tl: { x: 57.6, y: 76.8 },
  tr: { x: 662.4, y: 76.8 },
  bl: { x: 57.6, y: 883.2 },
  br: { x: 662.4, y: 883.2 },
};

/** Draws a filled sheet, so that scanning can be tried without paper. */
export function renderSimulatedSheet(
  exam: SheetExam & { judul: string; mapel: string | null },
  student: { nama: string; nis: string; kelas: string },
  answers: AnswerMap,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = 720;
  canvas.height = 960;
  const pen = canvas.getContext('2d');
  if (!pen) return canvas;
  pen.fillStyle = '#ffffff';
  pen.fillRect(0, 0, canvas.width, canvas.height);

  const { tl, tr, br } = CORNERS;
  pen.fillStyle = INK;
  for (const { x, y } of Object.values(CORNERS)) pen.fillRect(x - 11, y - 11, 22, 22);
  pen.strokeStyle = '#cbd5e1';
  pen.lineWidth = 1.5;
  pen.strokeRect(tl.x + 14, tl.y + 14, tr.x - tl.x - 28, 0.16 * (br.y - tl.y));
  pen.font = 'bold 18px sans-serif';
  pen.fillText(exam.judul.slice(0, 40), tl.x + 28, tl.y + 44);
  pen.font = '14px sans-serif';
  pen.fillText(
    `Siswa: ${student.nama} | NIS: ${student.nis} | Kelas: ${student.kelas}`,
    tl.x + 28,
    tl.y + 70,
  );
  const subject = `Mapel: ${exam.mapel ?? ''} (${exam.jumlah_soal} Soal, ${exam.opsi_jawaban} Opsi)`;
  pen.fillText(subject, tl.x + 28, tl.y + 92);

  // Set only after the header, whose offsets count from the text baseline; numbers and letters are
  // centred on their bubble's y.
  pen.textBaseline = 'middle';
  for (const { questionNumber, option, u, v, radiusU } of buildQrSheetLayout(
    exam.jumlah_soal,
    exam.opsi_jawaban,
  )) {
    const { x, y } = bilinearPoint(CORNERS, u, v);
    const radius = Math.max(7, radiusU * (tr.x - tl.x));
    const isMarked = answers[questionNumber] === option;
    if (option === 'A') {
      pen.fillStyle = INK;
      pen.font = 'bold 11px sans-serif';
      pen.textAlign = 'right';
      pen.fillText(`${questionNumber}.`, x - radius - 8, y);
    }
    pen.beginPath();
    pen.arc(x, y, radius, 0, 2 * Math.PI);
    pen.fillStyle = isMarked ? '#020617' : '#ffffff';
    pen.fill();
    // A marked bubble ends here, without an outline or a letter over its dark fill.
    if (isMarked) continue;
    pen.strokeStyle = '#64748b';
    pen.lineWidth = 1.4;
    pen.stroke();
    pen.fillStyle = '#64748b';
    pen.font = 'bold 9px sans-serif';
    pen.textAlign = 'center';
    pen.fillText(option, x, y + 0.5);
  }
  return canvas;
}
