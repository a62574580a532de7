/** Looks for a sheet's code beside the page: in a whole camera picture that takes longer than a frame lasts. */
import { loadDetector } from '@/core/scanner/codeReader';
import { type CameraPicture, readPixels } from '../engine/pictures';
import type { Pixels } from '../engine/types';
import type { SeenCode } from './sheetCode';

// Fetched while the teacher still lays out the first sheet; a failure is met again with it.
loadDetector().catch(() => undefined);

self.addEventListener('message', async ({ data: picture }: MessageEvent<CameraPicture | Pixels>) => {
  let codes: SeenCode[] | null = null;
  try {
    const { width, height, data } = 'close' in picture ? await readPixels(picture) : picture;
    const found = await (await loadDetector()).detect(new ImageData(data, width, height));
    codes = found.map(({ rawValue: text, boundingBox: box }) => ({
      text,
      x: (box.x + box.width / 2) / width,
      y: (box.y + box.height / 2) / height,
    }));
  } catch (error) {
    console.warn('Kode pada lembar tidak dapat dicari:', error);
  }
  if ('close' in picture) picture.close();
  self.postMessage(codes);
});
