import { readAsDataUrl } from '../lib/files';

export interface SignatureImageResult {
  /** PNG data URL, or the given source where cleaning was not possible; empty when no ink is left. */
  dataUrl: string;
  width: number;
  height: number;
  aspectRatio: number;
  /** Cut out of a larger picture. */
  trimmed: boolean;
}

interface CleanOptions {
  removeLightBg?: boolean;
  /** Largest side of the result. */
  maxDim?: number;
}

const UNKNOWN_RATIO = 2;

/** RGBA pixels, as a canvas gives them. */
interface Pixels {
  data: Uint8ClampedArray;
  width: number;
  height: number;
}

/** Whether the picture's edge is (nearly) white: paper around the ink. */
export function hasLightBackground({ data, width, height }: Pixels): boolean {
  const [right, bottom, middle, centre] = [
    width - 1,
    height - 1,
    Math.floor(width / 2),
    Math.floor(height / 2),
  ];
  const probes = [
    [0, 0],
    [right, 0],
    [0, bottom],
    [right, bottom],
    [middle, 0],
    [middle, bottom],
    [0, centre],
    [right, centre],
  ] as const;
  const nearWhite = probes.filter(([x, y]) => {
    const at = (y * width + x) * 4;
    return data[at]! >= 232 && data[at + 1]! >= 232 && data[at + 2]! >= 232 && data[at + 3]! > 230;
  });
  return nearWhite.length >= 6;
}

/** Makes paper transparent; light greys (shadows, pencil smudges) fade by their lightness, ink stays. */
export function fadePaper({ data }: Pixels): void {
  for (let at = 0; at < data.length; at += 4) {
    const [red, green, blue, alpha] = [data[at]!, data[at + 1]!, data[at + 2]!, data[at + 3]!];
    if (alpha === 0) continue;
    const chroma = Math.max(red, green, blue) - Math.min(red, green, blue);
    const luminance = 0.299 * red + 0.587 * green + 0.114 * blue;
    if (luminance >= 242 && chroma < 24) data[at + 3] = 0;
    else if (luminance >= 216 && chroma < 26) {
      data[at + 3] = Math.round(alpha * Math.min(1, Math.max(0, (242 - luminance) / 26)));
    }
  }
}

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** The smallest box that holds all ink, widened by `pad` as far as the picture goes; null without ink. */
export function inkBox({ data, width, height }: Pixels, pad: number): Box | null {
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (data[(y * width + x) * 4 + 3]! <= 16) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  if (right < 0) return null;
  const [boxLeft, boxTop] = [Math.max(0, left - pad), Math.max(0, top - pad)];
  return {
    left: boxLeft,
    top: boxTop,
    width: Math.min(right - left + 1 + 2 * pad, width - boxLeft),
    height: Math.min(bottom - top + 1 + 2 * pad, height - boxTop),
  };
}

/** Both sides made smaller, never larger, so that the longer one fits. */
export function fitWithin(width: number, height: number, largest: number): [width: number, height: number] {
  const factor = Math.min(1, largest / Math.max(width, height));
  return [Math.max(1, Math.round(width * factor)), Math.max(1, Math.round(height * factor))];
}

function untouched(dataUrl: string, width: number, height: number): SignatureImageResult {
  const aspectRatio = width > 0 && height > 0 ? width / height : UNKNOWN_RATIO;
  return { dataUrl, width: Math.max(1, width), height: Math.max(1, height), aspectRatio, trimmed: false };
}

function drawn(
  source: CanvasImageSource,
  width: number,
  height: number,
  part?: Box,
): HTMLCanvasElement | null {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) return null;
  context.imageSmoothingQuality = 'high';
  if (part) context.drawImage(source, part.left, part.top, part.width, part.height, 0, 0, width, height);
  else context.drawImage(source, 0, 0, width, height);
  return canvas;
}

/** Turns a photographed or drawn signature into bare ink: paper transparent, cut to the ink, scaled down. */
export function cleanSignatureCanvas(
  canvas: HTMLCanvasElement,
  { removeLightBg = true, maxDim = 480, pad = 6 }: CleanOptions & { pad?: number } = {},
): SignatureImageResult {
  const { width, height } = canvas;
  const copy = width > 0 && height > 0 ? drawn(canvas, width, height) : null;
  const context = copy?.getContext('2d');
  if (!copy || !context) return untouched(canvas.toDataURL('image/png'), width, height);

  const pixels = context.getImageData(0, 0, width, height);
  if (removeLightBg && hasLightBackground(pixels)) {
    fadePaper(pixels);
    context.putImageData(pixels, 0, 0);
  }
  const box = inkBox(pixels, pad);
  if (!box) return { dataUrl: '', width: 0, height: 0, aspectRatio: UNKNOWN_RATIO, trimmed: false };

  const size = fitWithin(box.width, box.height, maxDim);
  const result = drawn(copy, ...size, box);
  if (!result) return untouched(copy.toDataURL('image/png'), width, height);
  return {
    ...untouched(result.toDataURL('image/png'), ...size),
    trimmed: box.width < width || box.height < height,
  };
}

function loadImage(source: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    // Pixels of another origin can only be read when its server allows it.
    if (!source.startsWith('data:')) image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Format gambar tidak valid.'));
    image.src = source;
  });
}

/** The same for an image file that the user chose. A picture without any ink comes back as it was. */
export async function cleanSignatureFile(
  file: File,
  { removeLightBg = true, maxDim = 480 }: CleanOptions = {},
): Promise<SignatureImageResult> {
  const source = await readAsDataUrl(file).catch(() => {
    throw new Error('Gagal membaca file gambar.');
  });
  const image = await loadImage(source);
  const size = fitWithin(image.naturalWidth, image.naturalHeight, 960);
  const canvas = drawn(image, ...size);
  const cleaned = canvas && cleanSignatureCanvas(canvas, { removeLightBg, maxDim });
  return cleaned?.dataUrl ? cleaned : untouched(source, ...size);
}

function cleanImage(image: HTMLImageElement, source: string): SignatureImageResult {
  const [width, height] = [image.naturalWidth || 120, image.naturalHeight || 60];
  try {
    const canvas = drawn(image, ...fitWithin(width, height, 720));
    const cleaned = canvas && cleanSignatureCanvas(canvas, { pad: 4 });
    if (cleaned?.dataUrl) return cleaned;
  } catch {
    // Pixels that may not be read: the source is shown as it is.
  }
  return untouched(source, width, height);
}

const cleanedSources = new Map<string, Promise<SignatureImageResult>>();

/** A stored signature or stamp, cleaned once per page however many report cards show it, also all at once. */
export function loadCleanSignature(source: string): Promise<SignatureImageResult> {
  const known = cleanedSources.get(source);
  if (known) return known;
  if (cleanedSources.size > 120) cleanedSources.clear();
  const cleaned = loadImage(source).then(
    image => cleanImage(image, source),
    () => {
      cleanedSources.delete(source);
      return untouched(source, 120, 60);
    },
  );
  cleanedSources.set(source, cleaned);
  return cleaned;
}

export type SignatureVariant = 'rapor' | 'preview' | 'thumb';

const PROFILES = {
  rapor: { area: 7200, maxWidth: 196, maxHeight: 76, minHeight: 36 },
  preview: { area: 6600, maxWidth: 192, maxHeight: 72, minHeight: 34 },
  thumb: { area: 2800, maxWidth: 132, maxHeight: 46, minHeight: 24 },
};

const clamp = (value: number, from: number, to: number) => Math.min(to, Math.max(from, value));

/** Long and tall signatures take about the same room on the page, whatever the picture's own size. */
export function signatureSize(
  aspectRatio: number,
  scale: number | undefined,
  variant: SignatureVariant,
): { width: number; height: number } {
  const ratio = clamp(aspectRatio > 0 ? aspectRatio : UNKNOWN_RATIO, 0.55, 4.8);
  const factor = clamp(scale && scale > 0 ? scale : 1, 0.7, 1.5);
  const profile = PROFILES[variant] ?? PROFILES.rapor;
  const minHeight = profile.minHeight * factor;
  const maxWidth = profile.maxWidth * factor;

  let height = clamp(Math.sqrt((profile.area * factor ** 2) / ratio), minHeight, profile.maxHeight * factor);
  let width = height * ratio;
  if (width > maxWidth) {
    width = maxWidth;
    height = Math.max(maxWidth / ratio, 0.85 * minHeight);
  }
  return { width: Math.round(width), height: Math.round(height) };
}
