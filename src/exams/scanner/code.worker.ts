/** Looks for a sheet's code beside the page: in a whole camera picture that takes longer than a frame lasts. */
import { loadDetector } from '@/core/scanner/codeReader';
import type { SeenCode } from './sheetCode';

// Fetched while the teacher still lays out the first sheet; a failure is met again with it.
loadDetector().catch(() => undefined);

let canvas: OffscreenCanvas | undefined;

self.addEventListener('message', async ({ data: picture }: MessageEvent<ImageBitmap>) => {
  const { width, height } = picture;
  let codes: SeenCode[] | null = null;
  try {
    canvas ??= new OffscreenCanvas(width, height);
    canvas.width = width;
    canvas.height = height;
    const pen = canvas.getContext('2d', { willReadFrequently: true })!;
    pen.drawImage(picture, 0, 0);
    const found = await (await loadDetector()).detect(pen.getImageData(0, 0, width, height));
    codes = found.map(({ rawValue: text, boundingBox: box }) => ({
      text,
      x: (box.x + box.width / 2) / width,
      y: (box.y + box.height / 2) / height,
    }));
  } catch (error) {
    console.warn('Kode pada lembar tidak dapat dicari:', error);
  }
  picture.close();
  self.postMessage(codes);
});
