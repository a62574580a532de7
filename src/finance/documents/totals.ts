import type { jsPDF } from 'jspdf';
import { box, INK, pageEdges, write } from '@/core/documents/pdfPaper';

const ABOVE = 4;
const BOX_HEIGHT = 10;

/** What `drawTotals` takes below a table. */
export const TOTALS_HEIGHT = ABOVE + BOX_HEIGHT;

/** The sums below a table, side by side in one frame. */
export function drawTotals(pdf: jsPDF, end: number, totals: readonly string[]): void {
  const { left, right } = pageEdges(pdf);
  const width = (right - left) / totals.length;
  const top = end + ABOVE;
  box(pdf, [left, top, right - left, BOX_HEIGHT], { fill: [241, 245, 249] });
  for (const [at, total] of totals.entries())
    write(pdf, total, left + width * (at + 0.5), top + 6.3, {
      size: 9,
      style: 'bold',
      color: INK,
      align: 'center',
      within: width - 4,
    });
}
