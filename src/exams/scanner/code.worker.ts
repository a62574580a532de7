/** Looks for a sheet's code beside the page: in a whole camera picture that takes longer than a frame lasts. */
import { loadDetector } from '@/core/scanner/codeReader';

// Fetched while the teacher still lays out the first sheet; a failure is met again with it.
loadDetector().catch(() => undefined);

let canvas: OffscreenCanvas | undefined;

self.addEventListener('message', async ({ data: picture }: MessageEvent<ImageBitmap>) => {
  let text: string | null = null;
  try {
    canvas ??= new OffscreenCanvas(picture.width, picture.height);
    canvas.width = picture.width;
    canvas.height = picture.height;
    const pen = canvas.getContext('2d', { willReadFrequently: true })!;
    pen.drawImage(picture, 0, 0);
    const [code] = await (await loadDetector()).detect(pen.getImageData(0, 0, picture.width, picture.height));
    text = code?.rawValue ?? null;
  } catch (error) {
    console.warn('Kode pada lembar tidak dapat dicari:', error);
  }
  picture.close();
  self.postMessage(text);
});
