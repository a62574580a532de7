import { reuse } from './image';
import type { Pixels } from './types';

/** What a camera gives; a frame is cheaper by far than a bitmap, which goes through the graphics card and back. */
export type CameraPicture = ImageBitmap | VideoFrame;

export const isFrame = (image: unknown): image is VideoFrame =>
  typeof VideoFrame !== 'undefined' && image instanceof VideoFrame;

/** The camera's picture as it is; null where the browser has no frames, or would have to turn this one. */
export function frameOf(video: HTMLVideoElement): VideoFrame | null {
  if (typeof VideoFrame === 'undefined') return null;
  let frame: VideoFrame & { rotation?: number; flip?: boolean };
  try {
    frame = new VideoFrame(video);
  } catch {
    return null;
  }
  const { width, height } = frame.visibleRect ?? {};
  if (width === video.videoWidth && height === video.videoHeight && !frame.rotation && !frame.flip)
    return frame;
  frame.close();
  return null;
}

const RED_BLUE = 0xff00ff;
const mix = (a: number, b: number, share: number) =>
  ((Math.imul(a, 256 - share) + Math.imul(b, share)) >>> 8) & RED_BLUE;

/** Memory for a picture's pixels, valid until the next picture of that name: fresh megabytes cost more than reading them. */
const room = (name: string, width: number, height: number) =>
  new Uint8ClampedArray(
    reuse(name, Uint32Array, width * height).buffer,
    0,
    width * height * 4,
  ) as Pixels['data'];

/** A smaller copy, each pixel mixed from its four neighbours: two colours at a time, since every frame passes here. */
export function shrink({ width, height, data }: Pixels, widest: number): Pixels {
  const scale = Math.min(1, widest / width);
  if (scale === 1) return { width, height, data };
  const [columns, rows] = [Math.round(width * scale), Math.max(1, Math.round(height * scale))];
  const from = new Uint32Array(data.buffer, data.byteOffset, width * height);
  const smaller = room('shrunk picture', columns, rows);
  const to = new Uint32Array(smaller.buffer, 0, columns * rows);
  const place = (at: number, count: number, size: number) =>
    Math.min(size - 1.004, Math.max(0, ((at + 0.5) * size) / count - 0.5));
  const lefts = new Uint32Array(columns);
  const shares = new Uint32Array(columns);
  for (let column = 0; column < columns; column++) {
    const x = place(column, columns, width);
    lefts[column] = x;
    shares[column] = (x % 1) * 256;
  }
  for (let row = 0, at = 0; row < rows; row++) {
    const y = place(row, rows, height);
    const line = Math.floor(y) * width;
    const down = ((y % 1) * 256) | 0;
    for (let column = 0; column < columns; column++, at++) {
      const first = line + lefts[column]!;
      const across = shares[column]!;
      const [a, b, c, d] = [from[first]!, from[first + 1]!, from[first + width]!, from[first + width + 1]!];
      const redBlue = mix(
        mix(a & RED_BLUE, b & RED_BLUE, across),
        mix(c & RED_BLUE, d & RED_BLUE, across),
        down,
      );
      const green = mix(
        mix((a >>> 8) & RED_BLUE, (b >>> 8) & RED_BLUE, across),
        mix((c >>> 8) & RED_BLUE, (d >>> 8) & RED_BLUE, across),
        down,
      );
      to[at] = redBlue | (green << 8);
    }
  }
  return { width: columns, height: rows, data: smaller };
}

/** Only pages draw in Safari before 16.4: workers get a picture's pixels there. */
export const CAN_WORKERS_DRAW = typeof OffscreenCanvas !== 'undefined';

export const newCanvas = () =>
  CAN_WORKERS_DRAW ? new OffscreenCanvas(1, 1) : document.createElement('canvas');

/** A picture as a worker can read it; it belongs to that worker from then on. */
export function forWorker<Image extends CameraPicture | Pixels>(image: Image): Image | Pixels {
  if (CAN_WORKERS_DRAW || isFrame(image) || !('close' in image)) return image;
  const pixels = drawn(image, image.width, image.height);
  image.close();
  return pixels;
}

let canvas: ReturnType<typeof newCanvas> | undefined;

function drawn(image: CameraPicture, width: number, height: number): Pixels {
  canvas ??= newCanvas();
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  const pen = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  pen.drawImage(image, 0, 0, width, height);
  return pen.getImageData(0, 0, width, height) as Pixels;
}

/** The pixels of a picture, no wider than asked for; valid until the next one is read. */
export async function readPixels(image: CameraPicture, widest = Number.POSITIVE_INFINITY): Promise<Pixels> {
  const { width, height } = isFrame(image) ? image.visibleRect! : image;
  if (isFrame(image)) {
    try {
      const data = room('camera picture', width, height);
      const [plane] = await image.copyTo(data, { format: 'RGBA' });
      if (plane?.stride === width * 4) return shrink({ width, height, data }, widest);
    } catch {
      // Some browsers copy frames only in the camera's own format.
    }
  }
  const scale = Math.min(1, widest / width);
  return drawn(image, Math.round(width * scale), Math.round(height * scale));
}
