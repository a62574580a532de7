import { currentNis } from '@/core/lib/studentNumbers';
import { computeHomography, projectPoint } from '../engine/locate';
import { parseSheetQr } from '../engine/payload';
import { type CameraPicture, forWorker } from '../engine/pictures';
import { restartingWorker } from '../engine/restartingWorker';
import type { Pixels, SheetCorners, SheetQrPayload } from '../engine/types';

/** A code and where its middle lies in the picture, as fractions. */
export interface SeenCode {
  text: string;
  x: number;
  y: number;
}

/**
 * The code that names a sheet. Two sheets that haven't been cut apart yet show two: then only the one between the
 * sheet's own corners counts, and without corners none.
 */
export function codeOfSheet(
  codes: readonly SeenCode[],
  corners: SheetCorners | null,
  { width, height }: { width: number; height: number },
): string | null {
  if (!corners) return codes.length === 1 ? codes[0]!.text : null;
  const [xs, ys] = [Object.values(corners).map(({ x }) => x), Object.values(corners).map(({ y }) => y)];
  const isInside = ({ x, y }: SeenCode) =>
    x * width > Math.min(...xs) &&
    x * width < Math.max(...xs) &&
    y * height > Math.min(...ys) &&
    y * height < Math.max(...ys);
  return codes.find(isInside)?.text ?? null;
}

/** What a sheet's code says. Its student may have got another number since it was printed. */
export function sheetQr(idSekolah: string, text: string | null): SheetQrPayload | null {
  const code = parseSheetQr(text);
  return code && { ...code, nis: code.nis && currentNis(idSekolah, code.nis) };
}

/**
 * The part of a picture that shows the code of the system's own sheet: among a hundred rings it's hard to find. The
 * corners are in pixels of a picture that is `scale` times smaller.
 */
export function headOf(corners: SheetCorners, scale = 1) {
  const H = computeHomography(corners);
  const places = [0.5, 1.02].flatMap(u => [-0.02, 0.24].map(v => projectPoint(H, u, v)));
  const [xs, ys] = [places.map(({ x }) => x * scale), places.map(({ y }) => y * scale)];
  const [left, top] = [Math.max(0, Math.floor(Math.min(...xs))), Math.max(0, Math.floor(Math.min(...ys)))];
  return [left, top, Math.ceil(Math.max(...xs)) - left, Math.ceil(Math.max(...ys)) - top] as const;
}

export interface SheetCodeReader {
  /** The codes in a picture, which belongs to the reader from then on; null while there is nothing to read them with. */
  read(picture: CameraPicture | Pixels): Promise<SeenCode[] | null>;
  close(): void;
}

/** One picture after the other, in the order in which they come. */
export function createSheetCodeReader(): SheetCodeReader {
  const waiting: ((codes: SeenCode[] | null) => void)[] = [];
  const start = () => new Worker(new URL('./code.worker.ts', import.meta.url), { type: 'module' });
  const worker = restartingWorker<SeenCode[] | null>(start, {
    onReply: codes => waiting.shift()?.(codes),
    onFailure: () => {
      for (const answer of waiting.splice(0)) answer(null);
    },
  });
  return {
    read: picture =>
      new Promise(resolve => {
        waiting.push(resolve);
        const seen = forWorker(picture);
        worker.send(seen, ['close' in seen ? seen : seen.data.buffer]);
      }),
    close: worker.close,
  };
}
