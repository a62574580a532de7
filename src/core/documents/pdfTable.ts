import type { jsPDF } from 'jspdf';
import { mapInSlices } from '../lib/slices';
import { PAGE_MARGIN } from './paper';
import { POINT, pageEdges, type Rgb, SLATE } from './pdfPaper';
import { pdfText } from './pdfText';

const PADDING = 1.2;
const LINE_HEIGHT = 1.15 * POINT;
/** From the upper edge of a line to its foot. */
const ASCENT = 0.85 * POINT;
/** Below a table stands the page's number. */
const NUMBER_ROOM = 5;

interface Column {
  /** A table without any has no head. */
  title: string;
  /** In mm; by default what is left over. */
  width?: number;
  /** As wide as its longest text at least: amounts and numbers never break over two lines. */
  isWhole?: boolean;
  align?: 'left' | 'center' | 'right';
  bold?: boolean;
  /** Decides by the row's own figures, not by what stands in the cell. */
  color?: (row: number) => Rgb | undefined;
}

interface PdfTable {
  columns: readonly Column[];
  rows: readonly (readonly string[])[];
  top: number;
  size: { head: number; body: number };
  striped?: boolean;
  textColor?: Rgb;
  headColor?: Rgb;
  /** The height of what is signed below the table: it comes with the last row, so that nobody signs an empty sheet. */
  closing?: number;
  showProgress?: (percent: number) => void;
}

type Ruler = (text: string) => number;

/** Measures texts by their letters, each of which is asked for once: a year's book has a million. */
function ruler(pdf: jsPDF, style: 'normal' | 'bold', size: number): Ruler {
  const known = new Map<string, number>();
  return text => {
    let width = 0;
    for (const letter of text) {
      let own = known.get(letter);
      if (own === undefined) {
        own = pdf.setFont('helvetica', style).setFontSize(size).getTextWidth(letter);
        known.set(letter, own);
      }
      width += own;
    }
    return width;
  };
}

/** Breaks a text between its words, and a word that is wider than the column within itself. */
function breakText(text: string, width: number, measure: Ruler): string[] {
  const lines: string[] = [];
  for (const paragraph of text.split(/\r?\n/)) {
    let line = '';
    for (const word of paragraph.split(' ')) {
      const longer = line ? `${line} ${word}` : word;
      if (measure(longer) <= width) {
        line = longer;
        continue;
      }
      if (line) lines.push(line);
      line = word;
      while (line.length > 1 && measure(line) > width) {
        let end = line.length - 1;
        while (end > 1 && measure(line.slice(0, end)) > width) end--;
        lines.push(line.slice(0, end));
        line = line.slice(end);
      }
    }
    lines.push(line);
  }
  return lines;
}

/** Fixed columns first; the others share the rest, the narrow ones taking no more than they need. */
function shareWidth(columns: readonly Column[], widest: readonly number[], room: number): number[] {
  const widths = columns.map(({ width, isWhole }, at) =>
    isWhole ? Math.max(width ?? 0, widest[at]!) : (width ?? 0),
  );
  const open = columns.flatMap(({ width, isWhole }, at) => (isWhole || width ? [] : at));
  open.sort((a, b) => widest[a]! - widest[b]!);
  let rest = room - widths.reduce((sum, width) => sum + width, 0);
  for (const [turn, at] of open.entries()) {
    widths[at] = Math.min(widest[at]!, rest / (open.length - turn));
    rest -= widths[at];
  }
  for (const at of open) widths[at]! += rest / open.length;
  return widths;
}

/**
 * Draws a table whose head repeats on every page, and returns where it ends. It takes a year's book of thousands of rows,
 * and lets the page draw and answer meanwhile.
 */
export async function table(
  pdf: jsPDF,
  {
    columns,
    rows,
    top,
    size,
    striped,
    textColor = [51, 65, 85],
    headColor = SLATE,
    closing = 0,
    showProgress,
  }: PdfTable,
): Promise<number> {
  const page = pageEdges(pdf);
  const bottom = page.bottom - NUMBER_ROOM;
  const measureHead = ruler(pdf, 'bold', size.head);
  const measures = { normal: ruler(pdf, 'normal', size.body), bold: ruler(pdf, 'bold', size.body) };
  const styleOf = ({ bold }: Column) => (bold ? 'bold' : 'normal');
  const widest = columns.map(({ title }) => measureHead(title));
  const texts = await mapInSlices(rows, row =>
    row.map((cell, at) => {
      const text = pdfText(cell);
      widest[at] = Math.max(widest[at]!, measures[styleOf(columns[at]!)](text));
      return text;
    }),
  );
  const widths = shareWidth(
    columns,
    widest.map(width => width + 2 * PADDING + 0.5),
    page.right - page.left,
  );
  const edges = [page.left];
  for (const [at, width] of widths.entries()) edges.push(edges[at]! + width);
  const right = edges.at(-1)!;

  const heads = columns.map(({ title }, at) => breakText(title, widths[at]! - 2 * PADDING, measureHead));
  const heightOf = (cells: readonly string[][], points: number) =>
    Math.max(...cells.map(({ length }) => length)) * points * LINE_HEIGHT + 2 * PADDING;
  const headHeight = columns.some(({ title }) => title) ? heightOf(heads, size.head) : 0;
  const mostLines = Math.floor(
    (bottom - closing - PAGE_MARGIN - headHeight - 2 * PADDING) / (size.body * LINE_HEIGHT),
  );

  let y = top;
  let firstRow = top;
  function drawHead() {
    firstRow = y + headHeight;
    if (!headHeight) return void pdf.setFontSize(size.body);
    pdf.setFillColor(...headColor).rect(page.left, y, right - page.left, headHeight, 'F');
    pdf.setFont('helvetica', 'bold').setFontSize(size.head).setTextColor(255, 255, 255);
    for (const [at, lines] of heads.entries()) {
      const own = lines.length * size.head * LINE_HEIGHT;
      for (const [turn, line] of lines.entries())
        pdf.text(
          line,
          edges[at]! + (widths[at]! - measureHead(line)) / 2,
          y + (headHeight - own) / 2 + turn * size.head * LINE_HEIGHT + size.head * ASCENT,
        );
    }
    y = firstRow;
    pdf.setFontSize(size.body);
  }
  /** One stroke for each column of a page: one for each cell would make the file three times as large. */
  function closeGrid() {
    if (y === firstRow) return;
    pdf.line(page.left, y, right, y);
    for (const edge of edges) pdf.line(edge, firstRow, edge, y);
  }

  pdf.setDrawColor(200, 200, 200).setLineWidth(0.1);
  drawHead();
  await mapInSlices(
    texts,
    (row, index) => {
      const cells = columns.map((column, at) => {
        const lines = breakText(row[at]!, widths[at]! - 2 * PADDING, measures[styleOf(column)]);
        return lines.length <= mostLines ? lines : [...lines.slice(0, mostLines - 1), '...'];
      });
      const height = heightOf(cells, size.body);
      const below = index === texts.length - 1 ? closing : 0;
      if (y + height + below > bottom) {
        closeGrid();
        pdf.addPage();
        pdf.setDrawColor(200, 200, 200).setLineWidth(0.1);
        y = PAGE_MARGIN;
        drawHead();
      }
      if (striped && index % 2 === 1)
        pdf.setFillColor(248, 250, 252).rect(page.left, y, right - page.left, height, 'F');
      pdf.line(page.left, y, right, y);
      for (const [at, lines] of cells.entries()) {
        const column = columns[at]!;
        const align = column.align ?? (column.isWhole ? 'right' : 'left');
        pdf.setFont('helvetica', styleOf(column)).setTextColor(...(column.color?.(index) ?? textColor));
        for (const [turn, line] of lines.entries()) {
          const over = align === 'left' ? 0 : widths[at]! - 2 * PADDING - measures[styleOf(column)](line);
          const x = edges[at]! + PADDING + (align === 'center' ? over / 2 : over);
          if (line) pdf.text(line, x, y + PADDING + turn * size.body * LINE_HEIGHT + size.body * ASCENT);
        }
      }
      y += height;
    },
    showProgress,
  );
  closeGrid();
  return y;
}
