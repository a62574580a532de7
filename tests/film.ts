import { createHash } from 'node:crypto';
import { closeSync, mkdirSync, openSync, renameSync, writeSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Page } from '@playwright/test';
import { create } from 'qrcode';
import { findBrowser } from '../scripts/prepare.mjs';

const [WIDTH, HEIGHT, SCALE] = [640, 480, 10];

/** A browser whose camera plays a film, over and over. */
function cameraPlaying(name: string, size: readonly [number, number], perSecond: number, frames: Buffer[]) {
  const film = resolve('.cache', `camera-${name}.y4m`);
  const head = Buffer.from(`YUV4MPEG2 W${size[0]} H${size[1]} F${perSecond}:1 Ip A1:1 C420jpeg\n`);
  mkdirSync(resolve('.cache'), { recursive: true });
  // Another worker's camera may be playing it: written over, it would lack its last pictures there.
  const part = `${film}.${process.pid}`;
  // A pile of sheets is longer than a buffer should be.
  const file = openSync(part, 'w');
  for (const part of [head, ...frames.flatMap(frame => [Buffer.from('FRAME\n'), frame])])
    writeSync(file, part);
  closeSync(file);
  renameSync(part, film);
  return {
    executablePath: findBrowser(),
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  };
}

function frameOf(text: string): Buffer {
  const { size, data } = create(text).modules;
  const light = Buffer.alloc(WIDTH * HEIGHT, 235);
  const [left, top] = [(WIDTH - size * SCALE) / 2, (HEIGHT - size * SCALE) / 2];
  for (let y = 0; y < size * SCALE; y++) {
    for (let x = 0; x < size * SCALE; x++) {
      if (data[Math.floor(y / SCALE) * size + Math.floor(x / SCALE)])
        light[(top + y) * WIDTH + left + x] = 16;
    }
  }
  return Buffer.concat([light, Buffer.alloc((WIDTH * HEIGHT) / 2, 128)]);
}

/** A camera that is shown QR codes, each held up for a second. */
export const cameraShowing = (...codes: string[]) =>
  cameraPlaying(
    // Codes may be links, which no file can be named for.
    createHash('sha1').update(codes.join('\n')).digest('hex'),
    [WIDTH, HEIGHT],
    10,
    codes.flatMap(code => Array(10).fill(frameOf(code))),
  );

interface Picture {
  width: number;
  height: number;
  /** RGBA. */
  data: Uint8ClampedArray;
}

/** Brightness for every pixel, colour for every four. */
function frameOfPicture({ width, height, data }: Picture): Buffer {
  const frame = Buffer.alloc((width * height * 3) / 2);
  const [blue, red] = [width * height, (width * height * 5) / 4];
  for (let y = 0, at = 0; y < height; y++)
    for (let x = 0; x < width; x++, at++) {
      const [r, g, b] = [data[at * 4]!, data[at * 4 + 1]!, data[at * 4 + 2]!];
      frame[at] = 0.299 * r + 0.587 * g + 0.114 * b;
      if (x % 2 || y % 2) continue;
      const place = (y / 2) * (width / 2) + x / 2;
      frame[blue + place] = 128 - 0.169 * r - 0.331 * g + 0.5 * b;
      frame[red + place] = 128 + 0.5 * r - 0.419 * g - 0.081 * b;
    }
  return frame;
}

/** A camera under which one picture after the other is laid, each for some seconds; `bare` shows the desk in between. */
export function cameraSeeing(name: string, pictures: readonly Picture[], seconds: number, bare = false) {
  const { width, height } = pictures[0]!;
  const desk = bare ? [Buffer.alloc((width * height * 3) / 2, 128)] : [];
  const frames = pictures.flatMap(picture => [...Array(seconds).fill(frameOfPicture(picture)), ...desk]);
  return cameraPlaying(name, [width, height], 1, frames);
}

/** A code as a picture that any camera reads. */
function pictureOf(code: string): Picture {
  const frame = frameOf(code);
  const data = new Uint8ClampedArray(WIDTH * HEIGHT * 4).fill(255);
  for (let at = 0; at < WIDTH * HEIGHT; at++) data.fill(frame[at]!, at * 4, at * 4 + 3);
  return { width: WIDTH, height: HEIGHT, data };
}

/**
 * A camera before which the journey itself holds codes and sheets, until what it waits for has come: a film goes on while a
 * busy machine still reads. The answer holds one up in place of the last.
 */
export async function cameraInHand(
  page: Page,
  { width, height }: Pick<Picture, 'width' | 'height'> = { width: WIDTH, height: HEIGHT },
): Promise<(shown: string | Picture) => Promise<void>> {
  await page.addInitScript(
    size => {
      const canvas = Object.assign(document.createElement('canvas'), size);
      const surface = canvas.getContext('2d')!;
      let held: ImageData | undefined;
      // A picture that stands still gives no frames.
      setInterval(() => (held ? surface.putImageData(held, 0, 0) : surface.fillRect(0, 0, 1, 1)), 100);
      Object.assign(window, { holdUp: (next: ImageData) => (held = next) });
      navigator.mediaDevices.enumerateDevices = async () => [{ kind: 'videoinput' } as MediaDeviceInfo];
      navigator.mediaDevices.getUserMedia = async () => canvas.captureStream();
    },
    { width, height },
  );
  return shown => {
    const picture = typeof shown === 'string' ? pictureOf(shown) : shown;
    return page.evaluate(
      ({ bytes, width, height }) => {
        const data = Uint8ClampedArray.from(atob(bytes), letter => letter.charCodeAt(0));
        (window as unknown as { holdUp: (next: ImageData) => void }).holdUp(
          new ImageData(data, width, height),
        );
      },
      { bytes: Buffer.from(picture.data).toString('base64'), width: picture.width, height: picture.height },
    );
  };
}
