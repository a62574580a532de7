import html2canvas, { type Options } from 'html2canvas-pro';
import type { Block } from './pageCuts';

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

interface Beginning {
  /** White, in the document's pixels. */
  above?: number;
  /** Below it: the head of the table that goes on here. */
  head?: HTMLCanvasElement;
}

/** A part of a picture, `top` and `bottom` in the document's pixels, with what stands above it on its page. */
export function cutOut(
  picture: HTMLCanvasElement,
  { top, bottom }: Block,
  { above = 0, head }: Beginning = {},
): HTMLCanvasElement {
  const part = document.createElement('canvas');
  const begin = above * SCALE + (head?.height ?? 0);
  const height = (bottom - top) * SCALE;
  part.width = picture.width;
  part.height = begin + height;
  const surface = part.getContext('2d')!;
  surface.fillStyle = '#ffffff';
  surface.fillRect(0, 0, part.width, part.height);
  if (head) surface.drawImage(head, 0, above * SCALE);
  surface.drawImage(picture, 0, top * SCALE, picture.width, height, 0, begin, picture.width, height);
  return part;
}
