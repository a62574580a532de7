import type { BarcodeDetector } from 'barcode-detector/ponyfill';

export const FORMATS = ['qr_code', 'code_128', 'code_39', 'ean_13', 'ean_8', 'itf', 'data_matrix'] as const;

/** The browser's own decoder, where it has one that reads our codes. */
export async function ownDetector(): Promise<typeof BarcodeDetector | undefined> {
  const native = (globalThis as { BarcodeDetector?: typeof BarcodeDetector }).BarcodeDetector;
  const supported: readonly string[] = (await native?.getSupportedFormats().catch(() => null)) ?? [];
  return FORMATS.every(format => supported.includes(format)) ? native : undefined;
}
