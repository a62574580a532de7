import { jsPDF } from 'jspdf';
import type { MasterKopConfig } from '../lib/letterhead';
import { letterheadLines } from './letterheadLines';
import { DOTTED_LINE, LETTERHEAD, SIGNATURE, type Signature } from './masterKopHtml';
import { MM, PAGE_MARGIN } from './paper';
import { pdfText } from './pdfText';

/**
 * Papers that are drawn straight into a PDF: lengths in mm from the top left, colours in RGB. Their letterhead, margin
 * and signatures are those of all others.
 */
export type Rgb = [red: number, green: number, blue: number];

/** Dark enough for a copy of a copy. */
export const INK: Rgb = [15, 23, 42];
export const SLATE: Rgb = [30, 41, 59];
export const GREY: Rgb = [71, 85, 105];
export const GREEN: Rgb = [4, 120, 87];
export const RED: Rgb = [190, 18, 60];
export const TEAL: Rgb = [15, 118, 110];
export const BLUE: Rgb = [29, 78, 216];
export const ORANGE: Rgb = [194, 65, 12];
const LINE: Rgb = [203, 213, 225];

/** A point of type in millimetres. */
export const POINT = 0.352778;

interface PdfSheet {
  format?: 'a4' | 'a5';
  orientation?: 'portrait' | 'landscape';
}

/** An empty paper. A hundredth of a point is as exact as any printer; more digits would double a year's book. */
export const newPdf = ({ format = 'a4', orientation }: PdfSheet = {}): jsPDF =>
  new jsPDF({ orientation, unit: 'mm', format, compress: true, precision: 2 });

/** What a page holds between its margins. */
export function pageEdges(pdf: jsPDF) {
  const { pageSize } = pdf.internal;
  const [width, height] = [pageSize.getWidth(), pageSize.getHeight()];
  return { left: PAGE_MARGIN, right: width - PAGE_MARGIN, middle: width / 2, bottom: height - PAGE_MARGIN };
}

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

interface BoxLook {
  fill?: Rgb;
  edge?: Rgb;
  line?: number;
}

export function box(
  pdf: jsPDF,
  [x, y, width, height]: [number, number, number, number],
  { fill, edge = LINE, line = 0.2 }: BoxLook = {},
): void {
  pdf.setDrawColor(...edge).setLineWidth(line);
  if (fill) pdf.setFillColor(...fill);
  pdf.rect(x, y, width, height, fill ? 'FD' : 'S');
}

/** A picture as the PDF writer takes it, which fetches nothing itself and reads few kinds; `side` in pixels at most. */
export async function readPicture(address: string, side: number): Promise<HTMLCanvasElement> {
  const picture = new Image();
  picture.crossOrigin = 'anonymous';
  picture.src = address;
  await picture.decode();
  const scale = Math.min(1, side / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = picture.width * scale;
  canvas.height = picture.height * scale;
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** Without one of its pictures a letterhead is still one. */
const readLogo = async (address: string, side: number) =>
  address
    ? readPicture(address, side).catch(error => void console.warn('Gambar kop surat dilewati', error))
    : undefined;

/** Draws the school's letterhead, with the paper's title under it, and returns where the paper goes on. */
export async function drawLetterhead(pdf: jsPDF, kop: MasterKopConfig, title?: string): Promise<number> {
  const banner = kop.mode === 'banner' ? await readLogo(kop.bannerUrl, 2000) : undefined;
  const { left, right, middle } = pageEdges(pdf);
  let y: number;
  if (banner) {
    const height = ((right - left) * banner.height) / banner.width;
    pdf.addImage(banner, 'PNG', left, PAGE_MARGIN, right - left, height, undefined, 'FAST');
    y = PAGE_MARGIN + height + LETTERHEAD.belowBanner / MM;
  } else y = await drawLines(pdf, kop);
  if (!title) return y;
  const size = LETTERHEAD.title / MM / POINT;
  const line = y + 4 + size * POINT * 0.5;
  write(pdf, title, middle, line, { size, style: 'bold', color: INK, align: 'center', within: right - left });
  return line + LETTERHEAD.belowTitle / MM;
}

async function drawLines(pdf: jsPDF, kop: MasterKopConfig): Promise<number> {
  const { left, right, middle } = pageEdges(pdf);
  const logos = await Promise.all([kop.kopUrl, kop.kopUrl2].map(logo => readLogo(logo, 400)));
  const column = logos.some(Boolean) ? (LETTERHEAD.logoColumn + LETTERHEAD.textSide) / MM : 0;
  const room = right - left - 2 * column;
  const lines = letterheadLines(kop).flatMap(([part, text]) => {
    const isCapital = part !== 'alamat' && part !== 'kontak';
    const size = LETTERHEAD.type[part] / MM;
    const parts = isCapital ? [text.toUpperCase()] : wrap(pdf, text, room, { size: size / POINT });
    return parts.map(line => ({ text: line, isCapital, size, height: size * 1.3 }));
  });
  const textHeight = lines.reduce((sum, { height }) => sum + height, 0);
  const height = Math.max(textHeight, column && LETTERHEAD.logo / MM);
  let y = PAGE_MARGIN + (height - textHeight) / 2;
  for (const line of lines) {
    write(pdf, line.text, middle, y + line.size, {
      size: line.size / POINT,
      style: line.isCapital ? 'bold' : 'normal',
      color: line.isCapital ? INK : GREY,
      align: 'center',
      within: room,
    });
    y += line.height;
  }
  for (const [at, logo] of logos.entries()) {
    if (!logo) continue;
    const scale = LETTERHEAD.logo / MM / Math.max(logo.width, logo.height);
    const [width, tall] = [logo.width * scale, logo.height * scale];
    const centre = at === 0 ? left + LETTERHEAD.logoColumn / MM / 2 : right - LETTERHEAD.logoColumn / MM / 2;
    const top = PAGE_MARGIN + (height - tall) / 2;
    pdf.addImage(logo, 'PNG', centre - width / 2, top, width, tall, undefined, 'FAST');
  }
  const rule = PAGE_MARGIN + height + LETTERHEAD.aboveRule / MM;
  if (kop.garisPembatas !== 'none') {
    const isSingle = kop.garisPembatas === 'single';
    pdf.setDrawColor(...INK).setLineWidth(isSingle ? 0.5 : 0.3);
    for (const line of isSingle ? [rule] : [rule, rule + 0.7]) pdf.line(left, line, right, line);
  }
  return rule + LETTERHEAD.belowRule / MM;
}

const SIGN = {
  above: SIGNATURE.above / MM,
  line: (SIGNATURE.type * 1.5) / MM,
  room: SIGNATURE.room / MM,
  width: SIGNATURE.width / MM,
  nameWidth: SIGNATURE.nameWidth / MM,
  size: SIGNATURE.type / MM / POINT,
  numberSize: SIGNATURE.numberType / MM / POINT,
};
const titleHeight = (signatures: readonly Signature[]) =>
  Math.max(...signatures.map(({ title }) => title.split('\n').length)) * SIGN.line;

/** The room that signatures take below what is signed. */
export const signaturesHeight = (signatures: readonly Signature[]): number =>
  SIGN.above + titleHeight(signatures) + SIGN.room + 2 * SIGN.line;

/** Draws the signatures below `top`, side by side; one alone stands at the right. */
export function drawSignatures(pdf: jsPDF, signatures: readonly Signature[], top: number): void {
  const { left, right } = pageEdges(pdf);
  const count = signatures.length;
  const width = Math.min(SIGN.width, (right - left) / count - 3);
  const step = count > 1 ? (right - left - width) / (count - 1) : 0;
  const first = count > 1 ? left + width / 2 : right - width / 2;
  const signing = top + SIGN.above + titleHeight(signatures) + SIGN.room;
  for (const [at, { title, name, number }] of signatures.entries()) {
    const x = first + at * step;
    const centred = { align: 'center', within: width } as const;
    for (const [turn, line] of title.split('\n').entries())
      write(pdf, line, x, top + SIGN.above + (turn + 0.7) * SIGN.line, {
        size: SIGN.size,
        color: GREY,
        ...centred,
      });
    if (name) {
      write(pdf, name, x, signing, { size: SIGN.size, style: 'bold', color: INK, ...centred });
      const half = Math.max(SIGN.nameWidth, pdf.getTextWidth(pdfText(name))) / 2;
      pdf.setDrawColor(...INK).setLineWidth(0.3);
      pdf.line(x - Math.min(half, width / 2), signing + 1, x + Math.min(half, width / 2), signing + 1);
    } else write(pdf, `( ${DOTTED_LINE} )`, x, signing, { size: SIGN.size, color: GREY, ...centred });
    if (number) write(pdf, number, x, signing + 4.5, { size: SIGN.numberSize, color: GREY, ...centred });
  }
}

/** Numbers the pages, below what they hold. */
export function numberPages(pdf: jsPDF): void {
  const { right, bottom } = pageEdges(pdf);
  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf.setPage(page);
    write(pdf, `Halaman ${page} dari ${pages}`, right, bottom, { size: 8, align: 'right', color: GREY });
  }
}
