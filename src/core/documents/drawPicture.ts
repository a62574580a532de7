import html2canvas, { type Options } from 'html2canvas-pro';

/** Pixels of a picture for each of the document's. */
export const SCALE = 2;

const PICTURE_MS = 60_000;

/** A picture of a part of a document. What can't be drawn fails in the end: the busy screen waits for it. */
export async function drawPicture(
  element: HTMLElement,
  options: Partial<Options>,
): Promise<HTMLCanvasElement> {
  const signal = AbortSignal.timeout(PICTURE_MS);
  try {
    return await html2canvas(element, {
      scale: SCALE,
      useCORS: true,
      backgroundColor: '#ffffff',
      logging: false,
      signal,
      ...options,
    });
  } catch (error) {
    throw signal.aborted ? new Error('Halaman belum selesai digambar dalam satu menit.') : error;
  }
}
