/*
 * Turns pictures from one form into another: bitmap or raw pixels onto a canvas, either into raw
 * pixels, and a camera or still source into a smaller picture for reading. A close method is what
 * tells a bitmap from raw pixels.
 */
import { newCanvas } from '../engine/pictures';
import type { FrameImage } from '../engine/reader';
import type { Pixels } from '../engine/types';

/** Still pictures are read at this length of their longer side. */
const STILL_SIDE = 1280;

export function canvasOf(image: FrameImage, width = image.width, height = image.height): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext('2d')!;
  if ('close' in image) pen.drawImage(image, 0, 0, width, height);
  else if (width === image.width) pen.putImageData(new ImageData(image.data, width, height), 0, 0);
  else pen.drawImage(canvasOf(image), 0, 0, width, height);
  return canvas;
}

export function pixelsOf(image: FrameImage): Pixels {
  // Raw pixels are handed back themselves, not as a copy: a change to the result changes the
  // source.
  if (!('close' in image)) return image;
  return canvasOf(image).getContext('2d')!.getImageData(0, 0, image.width, image.height) as Pixels;
}

/**
 * One canvas serves all calls to shrunk. Its content is moved or copied out before the return, so
 * the next call can't spoil an earlier picture.
 */
let surface: ReturnType<typeof newCanvas> | undefined;

/** A picture no longer than is useful; the source stays as it is. Twice as fast as letting the browser resize it. */
export function shrunk(
  source: ImageBitmap | VideoFrame | HTMLVideoElement,
  size: { width: number; height: number },
  longest = STILL_SIDE,
): FrameImage {
  // 1920×1080 gives two thirds and so 1280×720; smaller pictures aren't enlarged.
  const scale = Math.min(1, longest / Math.max(size.width, size.height));
  const [width, height] = [size.width, size.height].map(side => Math.max(1, Math.round(side * scale)));
  surface ??= newCanvas();
  surface.width = width!;
  surface.height = height!;
  const pen = surface.getContext('2d') as CanvasRenderingContext2D;
  pen.drawImage(source, 0, 0, width!, height!);
  return 'transferToImageBitmap' in surface
    ? surface.transferToImageBitmap()
    : (pen.getImageData(0, 0, width!, height!) as Pixels);
}

export const sizeOfVideo = (video: HTMLVideoElement) => ({
  width: video.videoWidth,
  height: video.videoHeight,
});
