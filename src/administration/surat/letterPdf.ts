/*
 * Draws a letter onto an A4 page in a fixed order: letterhead, number, watermark, parts, then the
 * signature with its QR code. What is drawn later lies on top, so the watermark comes before the
 * text. One vertical shift starts from where the letterhead ends, grows with each wrapped value
 * and finally places the signature. A failing watermark or QR code is logged and the letter still
 * comes out, whereas an error from the letterhead reaches the caller.
 */
import { jsPDF } from 'jspdf';
import { toDataURL } from 'qrcode';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { drawLetterhead, GREY, readPicture, wrap, write } from '@/core/documents/pdfPaper';
import { pdfText } from '@/core/documents/pdfText';
import { signedAt } from '@/core/lib/letterhead';
import { type Letter, type LetterKind, letterDate } from './letterKinds';
import type { LetterSettings } from './letterSettings';

export interface PrintStyle {
  printWatermark: string;
  printFooter: string;
  poweredBy: string;
  appDescription: string;
}

export interface LetterPrint {
  kind: LetterKind;
  letter: Letter;
  /** As printed, coded and registered. */
  nomor: string;
  settings: LetterSettings;
  /** What the settings leave open. */
  kop: MasterKopConfig;
  /** Where the public can check the letter. */
  address: string;
  style: PrintStyle;
  /**
   * Counts only when the letter has no date of its own; without it the present day is taken.
   */
  today?: Date;
}

/** Where the letter's number would stand for its parts to be at their own heights. */
const NUMBER_HEIGHT = 76;
const MIDDLE = 105;
/**
 * Together with WIDTH this ends the text at 190, which leaves 20 mm on either side of a page 210
 * wide.
 */
const LEFT = 20;
const WIDTH = 170;
const LINE = 5;
/** Where a signature of one line each may begin at most. */
const LOWEST_SIGNATURE = 228;
const INK = '#0f172a';

/** What the QR code says to whoever scans the paper. */
export const letterQrText = ({ nomor, letter, settings, address }: LetterPrint): string =>
  [
    'E-OFFICE TAVINELO',
    nomor && `No:${nomor}`,
    letter.person.nama && `Oleh:${letter.person.nama}`,
    `Ttd:${settings.namaKepsek}`,
    `URL:${address}`,
  ]
    .filter(Boolean)
    .join('\n');

/**
 * Tells a watermark that is a picture from one that is words: "asli" is written across the page,
 * an http address or image data is drawn.
 */
const isPicture = (value: string) => /^(data:image\/|https?:\/\/)/i.test(value);

/** Draws a picture as large as it fits into a square. */
async function drawWithin(pdf: jsPDF, address: string, x: number, y: number, side: number): Promise<void> {
  const picture = await readPicture(address, 600);
  // The longer side fills the square: a picture of 600 by 300 in a square of 100 becomes 100 by 50
  // and moves down by 25 to stand in the middle.
  const scale = side / Math.max(picture.width, picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  const [left, top] = [x + (side - width) / 2, y + (side - height) / 2];
  pdf.addImage(picture, 'PNG', left, top, width, height, undefined, 'FAST');
}

/** A letter on one sheet of A4; lengths in millimetres from the top left. */
export async function letterPdf(print: LetterPrint): Promise<jsPDF> {
  const { kind, letter, settings } = print;
  const pdf = new jsPDF({ unit: 'mm', format: 'a4' });
  const { namaSekolah, alamatSekolah, teleponSekolah, emailSekolah } = settings;
  // The settings' school details replace those of the letterhead, so both agree on the sheet.
  const kop = { ...print.kop, namaSekolah, alamatSekolah, teleponSekolah, emailSekolah };
  const number = (await drawLetterhead(pdf, kop, kind.heading)) + 3;
  write(pdf, print.nomor, MIDDLE, number, { size: 11, style: 'bold', align: 'center', within: WIDTH });
  await drawWatermark(pdf, print.style.printWatermark.trim());

  // Must precede the loop, since splitTextToSize measures with the font in force.
  pdf.setFont('helvetica', 'normal').setFontSize(11);
  // The parts stand below the number, wherever the letterhead ends; what takes a second line moves all that follows.
  let extra = number - NUMBER_HEIGHT;
  // With the number at 80, `extra` starts at 4 and a row meant for 105 is drawn at 109.
  for (const part of kind.parts(letter, settings)) {
    if ('text' in part) {
      pdf.text(pdf.splitTextToSize(pdfText(part.text), WIDTH), LEFT, part.y + extra);
      continue;
    }
    // 118 is the room from the value column at 72 to the right margin at 190.
    const value: string[] = pdf.splitTextToSize(pdfText(part.value), 118);
    pdf.text(part.label, 30, part.y + extra).text(':', 70, part.y + extra);
    pdf.text(value, 72, part.y + extra);
    // Raised only after the row is drawn: a value of three lines pushes all later parts down by
    // 10.
    extra += LINE * (value.length - 1);
  }
  await drawSignatureBlock(pdf, print, kind.signature + extra);
  return pdf;
}

async function drawWatermark(pdf: jsPDF, watermark: string): Promise<void> {
  if (!watermark) return;
  // Keeps the faint opacity to the watermark. Errors are caught below, so the state is restored in
  // either case.
  pdf.saveGraphicsState();
  try {
    pdf.setGState(pdf.GState({ opacity: 0.1 }));
    if (isPicture(watermark)) await drawWithin(pdf, watermark, 55, 98.5, 100);
    else {
      pdf.setFont('helvetica', 'bold').setFontSize(44).setTextColor(100, 116, 139);
      pdf.text(pdfText(watermark.toUpperCase()), MIDDLE, 148, { align: 'center', angle: 35 });
    }
  } catch (error) {
    console.warn('Gagal memasang watermark', error);
  }
  pdf.restoreGraphicsState();
  pdf.setTextColor(0);
}

async function drawSignatureBlock(pdf: jsPDF, print: LetterPrint, top: number): Promise<void> {
  const { letter, settings, kop, style, today } = print;
  const x = 130;
  const room = LEFT + WIDTH - x;
  const head = [signedAt(kop, letterDate(letter, today)), `${settings.sebutanKepala},`].flatMap(line =>
    wrap(pdf, line, room, { size: 10 }),
  );
  // Wrapped before `y` is chosen, because the number of lines decides the highest start: four
  // lines above the code and two of the name give 228 - 5 * 3 = 213.
  const signer = wrap(pdf, settings.namaKepsek, room, { size: 10, style: 'bold' });
  // The last lines may come nearer to the signature than leave the sheet.
  let y = Math.min(top, LOWEST_SIGNATURE - LINE * (head.length + signer.length - 3));
  for (const line of head) {
    write(pdf, line, x, y, { size: 10 });
    y += LINE;
  }
  try {
    await drawQr(pdf, print, x, y - 2);
  } catch (error) {
    console.warn('Failed to generate QR', error);
  }
  // Added even if the code failed, so the name keeps its place. The code ends 31 below the old
  // `y`, 5 above the name.
  y += 36;
  for (const line of signer) {
    write(pdf, line, x, y, { size: 10, style: 'bold' });
    if (line) pdf.setLineWidth(0.3).line(x, y + 1, x + pdf.getTextWidth(line), y + 1);
    y += LINE;
  }
  write(pdf, `NIP. ${settings.nipKepsek}`, x, y + 1, { size: 10, within: room });
  const footer =
    style.printFooter || `Dicetak secara otomatis menggunakan ${style.poweredBy} - ${style.appDescription}`;
  write(pdf, footer, MIDDLE, 285, { size: 9, color: GREY, align: 'center', within: WIDTH });
}

async function drawQr(pdf: jsPDF, print: LetterPrint, x: number, y: number): Promise<void> {
  const { logoQR, namaSekolah } = print.settings;
  const code = await toDataURL(letterQrText(print), {
    errorCorrectionLevel: 'Q',
    margin: 0,
    width: 400,
    color: { dark: INK, light: '#ffffff' },
  });
  pdf.addImage(code, 'PNG', x, y, 33, 33, undefined, 'FAST');
  // Clears the middle, 12 + 9 + 12 = 33. The patch hides about 7% of the code, which level Q can
  // make up for, as it restores about a quarter.
  pdf.setFillColor('#ffffff').roundedRect(x + 12, y + 12, 9, 9, 1.5, 1.5, 'F');
  if (logoQR) return drawWithin(pdf, logoQR, x + 12.5, y + 12.5, 8);
  pdf.setFont('helvetica', 'bold').setFontSize(12).setTextColor(INK);
  // Spreading splits by whole characters, so a surrogate pair isn't cut; the 'E' ensures that
  // there is a first one.
  pdf.text(pdfText([...(namaSekolah || 'E')][0]!.toUpperCase()), x + 16.5, y + 18, { align: 'center' });
}
