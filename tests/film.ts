import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { create } from 'qrcode';
import { findBrowser } from '../scripts/prepare.mjs';

const [WIDTH, HEIGHT, SCALE] = [640, 480, 10];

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
  return Buffer.concat([Buffer.from('FRAME\n'), light, Buffer.alloc((WIDTH * HEIGHT) / 2, 128)]);
}

/** A browser whose camera plays a film of QR codes, each held up for a second, over and over. */
export function cameraShowing(...codes: string[]) {
  const film = resolve('.cache', `camera-${codes.join('-')}.y4m`);
  const head = Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`);
  mkdirSync(resolve('.cache'), { recursive: true });
  writeFileSync(film, Buffer.concat([head, ...codes.flatMap(code => Array(10).fill(frameOf(code)))]));
  return {
    executablePath: findBrowser(),
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  };
}
