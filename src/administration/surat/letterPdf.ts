import { jsPDF } from 'jspdf';
import { toDataURL } from 'qrcode';
import { pdfText } from '@/core/documents/pdfText';
import { readAsDataUrl } from '@/core/lib/files';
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
  /** Place of issue. */
  kota: string;
  /** Where the public can check the letter. */
  address: string;
  style: PrintStyle;
  today?: Date;
}

const MIDDLE = 105;
const LEFT = 20;
const WIDTH = 170;
const LINE = 5;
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

/** A picture for the PDF writer, which fetches nothing itself and draws no vectors. */
async function loadPicture(source: string): Promise<string> {
  const isWritten = /^data:image\//i.test(source);
  let picture = source;
  if (!isWritten) {
    const reply = await fetch(source);
    if (!reply.ok) throw new Error(`Gambar tidak dapat diunduh (${reply.status})`);
    picture = await readAsDataUrl(await reply.blob());
  }
  if (/^data:image\/svg/i.test(picture)) throw new Error('Gambar SVG tidak dapat dicetak');
  return picture;
}

const isPicture = (value: string) => /^(data:image\/|https?:\/\/)/i.test(value);

/** Draws a picture as large as it fits into a square. */
function drawWithin(pdf: jsPDF, picture: string, x: number, y: number, side: number): void {
  const { width, height } = pdf.getImageProperties(picture);
  const scale = side / Math.max(width, height);
  const [w, h] = [width * scale, height * scale];
  pdf.addImage(picture, x + (side - w) / 2, y + (side - h) / 2, w, h);
}

/** A letter on one sheet of A4; lengths in millimetres from the top left. */
export async function letterPdf(print: LetterPrint): Promise<jsPDF> {
  const { kind, letter, settings } = print;
  const pdf = new jsPDF({ unit: 'mm', format: 'a4' });
  await drawLetterhead(pdf, print);
  await drawWatermark(pdf, print.style.printWatermark.trim());

  pdf.setFont('helvetica', 'normal').setFontSize(11);
  // What takes a second line moves everything below it.
  let extra = 0;
  for (const part of kind.parts(letter, settings)) {
    if ('text' in part) {
      pdf.text(pdf.splitTextToSize(pdfText(part.text), WIDTH), LEFT, part.y + extra);
      continue;
    }
    const value: string[] = pdf.splitTextToSize(pdfText(part.value), 118);
    pdf.text(part.label, 30, part.y + extra).text(':', 70, part.y + extra);
    pdf.text(value, 72, part.y + extra);
    extra += LINE * (value.length - 1);
  }
  // The last lines may come nearer to the signature than leave the sheet.
  await drawSignatureBlock(pdf, print, Math.min(kind.signature + extra, 228));
  return pdf;
}

async function drawLetterhead(pdf: jsPDF, { kind, nomor, settings }: LetterPrint): Promise<void> {
  const logos = [settings.logo1, settings.logo2].map(logo =>
    logo ? loadPicture(logo).catch(error => void console.warn('Logo surat dilewati', error)) : undefined,
  );
  const [left, right] = await Promise.all(logos);
  if (left) drawWithin(pdf, left, LEFT, 20, 24);
  if (right) drawWithin(pdf, right, LEFT + WIDTH - 24, 20, 24);
  const room = left || right ? WIDTH - 54 : WIDTH;

  const centre = (text: string, y: number, size: number, weight: 'bold' | 'normal', width = room) => {
    const clean = pdfText(text.trim());
    pdf.setFont('helvetica', weight).setFontSize(size);
    // A long name gets smaller letters rather than run into the logos.
    const wide = pdf.getTextWidth(clean);
    if (wide > width) pdf.setFontSize((size * width) / wide);
    if (clean) pdf.text(clean, MIDDLE, y, { align: 'center' });
  };
  centre(settings.baris1.toUpperCase(), 20, 13, 'bold');
  centre(settings.baris2.toUpperCase(), 27, 13, 'bold');
  centre((settings.namaSekolah || 'NAMA SEKOLAH').toUpperCase(), 36, 17, 'bold');
  centre(settings.alamatSekolah, 43, 9.5, 'normal');
  centre(
    `Telp: ${settings.teleponSekolah || '-'} | Email: ${settings.emailSekolah || '-'}`,
    48,
    9.5,
    'normal',
  );
  pdf.setLineWidth(1).line(LEFT, 52, LEFT + WIDTH, 52);
  pdf.setLineWidth(0.5).line(LEFT, 53, LEFT + WIDTH, 53);
  centre(kind.heading, 70, 14, 'bold', WIDTH);
  centre(nomor, 76, 11, 'bold', WIDTH);
}

async function drawWatermark(pdf: jsPDF, watermark: string): Promise<void> {
  if (!watermark) return;
  pdf.saveGraphicsState();
  try {
    pdf.setGState(pdf.GState({ opacity: 0.1 }));
    if (isPicture(watermark)) drawWithin(pdf, await loadPicture(watermark), 55, 98.5, 100);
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

async function drawSignatureBlock(pdf: jsPDF, print: LetterPrint, y: number): Promise<void> {
  const { letter, settings, kota, style, today } = print;
  const x = 130;
  pdf.setFont('helvetica', 'normal').setFontSize(10);
  pdf
    .text(pdfText(`${kota}, ${letterDate(letter, today)}`), x, y)
    .text(pdfText(`${settings.sebutanKepala},`), x, y + 5);
  try {
    await drawQr(pdf, print, x, y + 8);
  } catch (error) {
    console.warn('Failed to generate QR', error);
  }
  const signer = pdfText(settings.namaKepsek);
  pdf.setTextColor(0).setFont('helvetica', 'bold').setFontSize(10);
  if (signer) {
    pdf.text(signer, x, y + 46);
    pdf.setLineWidth(0.3).line(x, y + 47, x + pdf.getTextWidth(signer), y + 47);
  }
  pdf.setFont('helvetica', 'normal').text(`NIP. ${pdfText(settings.nipKepsek)}`, x, y + 52);
  const footer =
    style.printFooter || `Dicetak secara otomatis menggunakan ${style.poweredBy} - ${style.appDescription}`;
  pdf.setFontSize(9).setTextColor(150).text(pdfText(footer), MIDDLE, 285, { align: 'center' });
}

async function drawQr(pdf: jsPDF, print: LetterPrint, x: number, y: number): Promise<void> {
  const { logoQR, namaSekolah } = print.settings;
  const code = await toDataURL(letterQrText(print), {
    errorCorrectionLevel: 'Q',
    margin: 0,
    width: 400,
    color: { dark: INK, light: '#ffffff' },
  });
  pdf.addImage(code, 'PNG', x, y, 33, 33);
  pdf.setFillColor('#ffffff').roundedRect(x + 12, y + 12, 9, 9, 1.5, 1.5, 'F');
  if (logoQR) return drawWithin(pdf, await loadPicture(logoQR), x + 12.5, y + 12.5, 8);
  pdf.setFont('helvetica', 'bold').setFontSize(12).setTextColor(INK);
  pdf.text(pdfText([...(namaSekolah || 'E')][0]!.toUpperCase()), x + 16.5, y + 18, { align: 'center' });
}
