/** Draws the pages of a PDF, so that a journey can look at what left the printer. */
import { GlobalWorkerOptions, getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

declare global {
  interface Window {
    drawPdf(
      pdf: string,
      page: number,
      perMm: number,
    ): Promise<{ width: number; height: number; rgba: string }>;
  }
}

// The worker is set up once as the module loads, before drawPdf can reach getDocument, and the
// documents opened later share it.
GlobalWorkerOptions.workerPort = new Worker(
  new URL('../../src/core/documents/pdf.worker.ts', import.meta.url),
  { type: 'module' },
);

const bytesOf = (text: string) => Uint8Array.from(atob(text), sign => sign.charCodeAt(0));

function textOf(bytes: Uint8ClampedArray): string {
  let text = '';
  // A spread turns each byte into a call argument, and engines limit how many one call may take,
  // so a large page goes through in slices of 32768 bytes.
  for (let at = 0; at < bytes.length; at += 0x8000)
    text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  return btoa(text);
}

window.drawPdf = async (pdf, number, perMm) => {
  const document_ = await getDocument({ data: bytesOf(pdf) }).promise;
  const page = await document_.getPage(number);
  // PDF units are 1/72 inch and an inch is 25.4 mm, so perMm 4 gives a scale of about 1.411 and an
  // A4 width of 595.28 points becomes 840 pixels.
  const viewport = page.getViewport({ scale: (perMm * 25.4) / 72 });
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(viewport.width);
  canvas.height = Math.round(viewport.height);
  const canvasContext = canvas.getContext('2d')!;
  await page.render({ canvasContext, viewport }).promise;
  const { width, height, data } = canvasContext.getImageData(0, 0, canvas.width, canvas.height);
  return { width, height, rgba: textOf(data) };
};
