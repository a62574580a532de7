import type { BarcodeDetector } from 'barcode-detector/ponyfill';
import { FORMATS, ownDetector } from './ownDetector';

let detector: Promise<BarcodeDetector> | undefined;

/** The browser's own decoder where it reads our codes, else one compiled to WebAssembly from our own address. */
async function createDetector(): Promise<BarcodeDetector> {
  const Native = await ownDetector();
  if (Native) return new Native({ formats: [...FORMATS] });
  const [ponyfill, { default: wasmUrl }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  // Without its decoder the camera would run and never read anything.
  await ponyfill.prepareZXingModule({ overrides: { locateFile: () => wasmUrl }, fireImmediately: true });
  return new ponyfill.BarcodeDetector({ formats: [...FORMATS] });
}

export function loadDetector(): Promise<BarcodeDetector> {
  detector ??= createDetector().catch(cause => {
    detector = undefined;
    throw new Error('Pembaca kode belum dapat dimuat. Periksa koneksi internet, lalu coba lagi.', { cause });
  });
  return detector;
}

/** Photos are tried small first, which is quick and evens out their noise, then whole, for a code far away. */
const PHOTO_SIDES = [1280, 4096];

/** The code on a photo; null when there is none, or the file is no picture. */
export async function readCodeOnPhoto(file: Blob): Promise<string | null> {
  const reader = await loadDetector();
  const photo = await createImageBitmap(file).catch(() => null);
  if (!photo) return null;
  const canvas = document.createElement('canvas');
  const longest = Math.max(photo.width, photo.height);
  try {
    for (const side of longest > PHOTO_SIDES[0]! ? PHOTO_SIDES : [longest]) {
      const scale = Math.min(1, side / longest);
      canvas.width = photo.width * scale;
      canvas.height = photo.height * scale;
      canvas.getContext('2d')!.drawImage(photo, 0, 0, canvas.width, canvas.height);
      const [code] = await reader.detect(canvas);
      if (code) return code.rawValue;
    }
    return null;
  } finally {
    photo.close();
  }
}
