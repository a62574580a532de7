import { jsPDF } from 'jspdf';
import { autoTable } from 'jspdf-autotable';
import { pdfText } from '@/core/documents/pdfText';
import { closingBlock, headPlace, POINT, rule, SLATE, write } from '../documents/pdf';
import type { FinanceLetterhead } from '../shared/financeLetterhead';
import { TITLES } from './detailMessage';
import { type AuditDetailRecord, detailRows } from './detailRows';

/** A logo as the PDF writer takes it, whatever its kind; without one the document does without. */
async function readLogo(address: string): Promise<HTMLImageElement | null> {
  if (!address) return null;
  const logo = new Image();
  logo.crossOrigin = 'anonymous';
  logo.src = address;
  return logo.decode().then(
    () => logo,
    () => null,
  );
}

/** The row on one page, to be signed. */
export async function detailPdf(record: AuditDetailRecord, kop: FinanceLetterhead): Promise<jsPDF> {
  const pdf = new jsPDF({ unit: 'mm', format: 'a4', compress: true });
  const logo = await readLogo(kop.logo);
  if (logo) {
    try {
      pdf.addImage(logo, 'PNG', 14, 10, 20, 20);
    } catch (error) {
      console.warn('Logo tidak dapat dicetak.', error);
    }
  }
  const align = kop.align ?? 'left';
  const x = align === 'left' && logo ? 38 : headPlace(align, 14, 210);
  // Centred lines keep clear of the logo.
  const place = { align, within: logo ? (align === 'center' ? 138 : 158) : 182 };
  const second = 17.5 + (kop.size2 || 16) * POINT;
  const third = second + 1.5 + (kop.size3 || 10) * POINT;
  write(pdf, kop.baris1, x, 16, { size: kop.size1 || 12, color: SLATE, ...place });
  write(pdf, kop.baris2, x, second, { size: kop.size2 || 16, style: 'bold', color: SLATE, ...place });
  write(pdf, kop.baris3, x, third, { size: kop.size3 || 10, color: [100, 116, 139], ...place });
  rule(pdf, third + 4, 14, 196, 1);
  rule(pdf, third + 5.5, 14, 196, 0.3);
  const title = third + 17;
  write(pdf, TITLES[record.type][1], 14, title, { size: 14, style: 'bold', color: SLATE });
  rule(pdf, title + 5, 14, 196, 0.5, [226, 232, 240]);
  let end = title + 10;
  autoTable(pdf, {
    startY: title + 10,
    margin: { left: 14, right: 14 },
    theme: 'plain',
    body: detailRows(record).map(({ label, paper, value }) => [paper ?? label, pdfText(value ?? '')]),
    styles: {
      fontSize: 10,
      cellPadding: 4,
      fontStyle: 'bold',
      textColor: [15, 23, 42],
      lineColor: [226, 232, 240],
      lineWidth: { bottom: 0.1 },
    },
    columnStyles: { 0: { cellWidth: 60, textColor: [100, 116, 139] } },
    didDrawPage: ({ cursor }) => {
      end = cursor?.y ?? end;
    },
  });
  closingBlock(pdf, kop, end + 20, 150);
  return pdf;
}
