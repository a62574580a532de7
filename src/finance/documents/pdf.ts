import { jsPDF } from 'jspdf';
import { pdfText } from '@/core/documents/pdfText';
import { titleOfHead } from '@/core/lib/letterhead';
import { paperDay } from '../cashier/moments';
import type { FinanceLetterhead } from '../shared/financeLetterhead';

/** What the finance screens print: A4 or smaller, lengths in mm from the top left, colours in RGB. */
export type Rgb = [red: number, green: number, blue: number];

export const INK: Rgb = [15, 23, 42];
export const SLATE: Rgb = [30, 41, 59];
export const GREY: Rgb = [71, 85, 105];
export const GREEN: Rgb = [16, 185, 129];
export const RED: Rgb = [225, 29, 72];
export const TEAL: Rgb = [15, 118, 110];
export const BLUE: Rgb = [37, 99, 235];
export const ORANGE: Rgb = [234, 88, 12];

/** A point of type in millimetres. */
export const POINT = 0.352778;

/** An empty report on A4. A hundredth of a point is as exact as any printer; more digits would double a year's book. */
export const newReport = (orientation: 'portrait' | 'landscape'): jsPDF =>
  new jsPDF({ orientation, unit: 'mm', format: 'a4', compress: true, precision: 2 });

interface Look {
  size: number;
  style?: 'normal' | 'bold' | 'italic';
  color?: Rgb;
  align?: 'left' | 'center' | 'right';
  /** A longer line is written smaller: an address must not run off the sheet. */
  within?: number;
}

/** Writes one line, or several below each other. */
export function write(pdf: jsPDF, text: string | string[], x: number, y: number, look: Look): void {
  const { size, style = 'normal', color = [0, 0, 0], align = 'left', within } = look;
  pdf
    .setFont('helvetica', style)
    .setFontSize(size)
    .setTextColor(...color);
  if (within && typeof text === 'string')
    pdf.setFontSize(size * Math.min(1, within / (pdf.getTextWidth(pdfText(text)) || 1)));
  pdf.text(Array.isArray(text) ? text.map(pdfText) : pdfText(text), x, y, { align });
}

/** Breaks a text into lines of a width; of more than `most` lines the last one says that it goes on. */
export function wrap(
  pdf: jsPDF,
  text: string,
  width: number,
  { size, style = 'normal' }: Look,
  most = Number.POSITIVE_INFINITY,
): string[] {
  pdf.setFont('helvetica', style).setFontSize(size);
  const lines: string[] = pdf.splitTextToSize(pdfText(text), width);
  return lines.length <= most ? lines : [...lines.slice(0, most - 1), `${lines[most - 1]!.slice(0, -3)}...`];
}

export function rule(pdf: jsPDF, y: number, from: number, to: number, thickness: number, color?: Rgb): void {
  pdf.setDrawColor(...(color ?? [0, 0, 0])).setLineWidth(thickness);
  pdf.line(from, y, to, y);
}

export const dots = (count: number): string => `(${'.'.repeat(count)})`;

/** Where a letterhead's lines stand on a page of this width. */
export const headPlace = (align: FinanceLetterhead['align'], left: number, width: number) =>
  ({ left, center: width / 2, right: width - left })[align];

interface Block {
  height: number;
  /** The line below which it moves on, also where it would fit. */
  lowest?: number;
  /** Stands above it on a new page: no signature without what was signed. */
  title?: string;
}

/** The height at which a block stands that must not be torn: under what came before, or at the top of a new page. */
export function placeBlock(pdf: jsPDF, wanted: number, { height, lowest = wanted, title }: Block): number {
  if (wanted + height <= pdf.internal.pageSize.getHeight() - 8 && wanted <= lowest) return wanted;
  pdf.addPage();
  if (!title) return 20;
  write(pdf, title, 14, 20, { size: 10, color: GREY });
  return 30;
}

interface ReportHead {
  kop: FinanceLetterhead;
  /** Stands for the school's name where none is known. */
  title: string;
}

/** Name and address of the school over a report, with a rule below; returns the rule's height. */
export function reportHead(pdf: jsPDF, { kop, title }: ReportHead): number {
  const width = pdf.internal.pageSize.getWidth();
  const align = kop.align ?? 'left';
  const x = headPlace(align, 14, width);
  write(pdf, kop.baris2 || title, x, 20, {
    size: kop.size2 || 16,
    style: 'bold',
    color: SLATE,
    align,
    within: width - 28,
  });
  const second = 21.5 + POINT * (kop.size3 || 10);
  write(pdf, kop.baris3 || '-', x, second, {
    size: kop.size3 || 10,
    color: [100, 116, 139],
    align,
    within: width - 28,
  });
  rule(pdf, second + 4, 14, width - 14, 0.5, [226, 232, 240]);
  return second + 4;
}

/** From the date of printing to the names under the signatures. */
export const CLOSING_HEIGHT = 42;

/** Date and signatures, `right` being the middle of the right one; `top` is the line of the date. */
export function closingBlock(pdf: jsPDF, kop: FinanceLetterhead, top: number, right: number): void {
  const plain = { size: 10, color: INK };
  write(pdf, `Dicetak pada: ${paperDay(new Date())}`, 14, top, plain);
  write(pdf, 'Mengetahui,', 40, top + 10, plain);
  write(pdf, titleOfHead(kop), 40, top + 15, plain);
  write(pdf, 'Bendahara / Keuangan', right, top + 15, { ...plain, align: 'center' });
  const name = { ...plain, style: 'bold' } as const;
  write(pdf, dots(48), 40, top + 40, name);
  write(pdf, dots(48), right, top + 40, { ...name, align: 'center' });
}

export function box(
  pdf: jsPDF,
  [x, y, width, height]: [number, number, number, number],
  {
    fill,
    edge = [203, 213, 225],
    line = 0.2,
    radius = 0,
  }: { fill?: Rgb; edge?: Rgb; line?: number; radius?: number } = {},
): void {
  pdf.setDrawColor(...edge).setLineWidth(line);
  if (fill) pdf.setFillColor(...fill);
  pdf.roundedRect(x, y, width, height, radius, radius, fill ? 'FD' : 'S');
}
