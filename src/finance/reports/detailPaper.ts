/*
 * Draws one report row as a two-column PDF with letterhead and signatures. Each step hands its
 * position to the next: the letterhead gives the top of the table, and the table gives the place
 * of the signatures.
 */
import type { jsPDF } from 'jspdf';
import { headSignature } from '@/core/documents/masterKopHtml';
import { drawLetterhead, drawSignatures, GREY, newPdf, signaturesHeight } from '@/core/documents/pdfPaper';
import { table } from '@/core/documents/pdfTable';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { treasurer } from '../documents/signers';
import { TITLES } from './detailMessage';
import { type AuditDetailRecord, detailRows } from './detailRows';

/** The row on one page, to be signed. */
export async function detailPdf(record: AuditDetailRecord, kop: MasterKopConfig): Promise<jsPDF> {
  const pdf = newPdf();
  const signers = [headSignature(kop), treasurer()];
  // Rows marked onlyPaper stay in, unlike in the HTML. The longer paper label wins where there is
  // one, and null becomes an empty cell because the table is given text. The height of the
  // signatures is passed as closing before they are drawn at end.
  const end = await table(pdf, {
    top: await drawLetterhead(pdf, kop, TITLES[record.type][1]),
    size: { head: 10, body: 10 },
    closing: signaturesHeight(signers),
    rows: detailRows(record).map(({ label, paper, value }) => [paper ?? label, value ?? '']),
    columns: [
      { title: '', width: 60, color: () => GREY },
      { title: '', bold: true },
    ],
  });
  drawSignatures(pdf, signers, end);
  return pdf;
}
