import { buildMinChannelImage, eachComponent, type GreyImage, median, reuse } from './image';
import { clamp } from './layout';
import type { Pixels, Point } from './types';

export interface RingBlob extends Point {
  size: number;
}

/** How dark print has to be against its surroundings. Faint rings are sought where noise is evened out. */
const SEARCHES = {
  clear: { least: 12, share: 0.13, isEven: false, smallest: 0.006 },
  pale: { least: 8, share: 0.08, isEven: true, smallest: 0.0075 },
  faint: { least: 5, share: 0.05, isEven: true, smallest: 0.0075 },
};
export type RingSearch = keyof typeof SEARCHES;

/** Finds small round outlines, empty or filled, of any colour. */
export function detectRingBlobs(image: GreyImage, search: RingSearch): RingBlob[] {
  const { least, share, isEven, smallest: side } = SEARCHES[search];
  const { width, height } = image;
  const short = Math.min(width, height);
  const mask = markRingPixels(
    isEven ? { ...image, gray: withoutNoise(image) } : image,
    clamp(Math.round(short / 52), 5, 22),
    least,
    share,
  );
  const smallest = Math.max(5, Math.round(side * short));
  const largest = Math.max(smallest + 4, Math.round(0.075 * short));
  const blobs: RingBlob[] = [];

  const countMarked = (x0: number, y0: number, side: number) => {
    let marked = 0;
    for (let y = y0; y < y0 + side; y++)
      for (let x = x0; x < x0 + side; x++) if (mask[y * width + x] !== 0) marked++;
    return marked;
  };

  eachComponent(mask, width, height, { neighbours: 8, fromBorder: true }, component => {
    const { left, right, top, bottom, count } = component;
    const across = right - left + 1;
    const down = bottom - top + 1;
    if (Math.min(across, down) < smallest || Math.max(across, down) > largest) return;
    if (across / down < 0.66 || across / down > 1.5 || count < 0.16 * across * down) return;
    const side = Math.max(1, Math.round(0.16 * Math.min(across, down)));
    const [lastX, lastY] = [right - side + 1, bottom - side + 1];
    // A square's corners are dark, a ring's are paper.
    const inCorners =
      countMarked(left, top, side) +
      countMarked(lastX, top, side) +
      countMarked(left, lastY, side) +
      countMarked(lastX, lastY, side);
    if (inCorners > 0.38 * 4 * side * side) return;
    blobs.push({ x: (left + right + 1) / 2, y: (top + bottom + 1) / 2, size: (across + down) / 2 });
  });
  return blobs;
}

/** Mean of nine pixels: pale rings of a small sheet are hardly darker than a dim room's noise. */
function withoutNoise({ gray, integral, width, height }: GreyImage): Uint8Array {
  const even = reuse('even', Uint8Array, width * height);
  even.set(gray.subarray(0, width * height));
  for (let y = 1; y < height - 1; y++) {
    const [above, below] = [(y - 1) * (width + 1), (y + 2) * (width + 1)];
    for (let x = 1, at = y * width + 1; x < width - 1; x++, at++)
      even[at] =
        (integral[below + x + 2]! -
          integral[below + x - 1]! -
          integral[above + x + 2]! +
          integral[above + x - 1]!) /
        9;
  }
  return even;
}

/** Marks pixels darker than the mean around them; every pixel counts here, so this loop stays free of calls. */
function markRingPixels(
  { gray, integral, width, height }: GreyImage,
  half: number,
  least: number,
  share: number,
) {
  const mask = reuse('ring mask', Uint8Array, width * height);
  for (let y = 0, at = 0; y < height; y++) {
    const top = Math.max(0, y - half);
    const bottom = Math.min(height, y + half + 1);
    const [above, below] = [top * (width + 1), bottom * (width + 1)];
    for (let x = 0; x < width; x++, at++) {
      const left = x > half ? x - half : 0;
      const right = x + half + 1 < width ? x + half + 1 : width;
      const sum =
        integral[below + right]! -
        integral[below + left]! -
        integral[above + right]! +
        integral[above + left]!;
      const mean = sum / ((right - left) * (bottom - top));
      mask[at] = gray[at]! < mean - Math.max(least, mean * share) ? 1 : 0;
    }
  }
  return mask;
}

/** The size that most blobs share. */
export function dominantBlobSize(blobs: readonly RingBlob[]): number {
  const counts = new Map<number, number>();
  for (const { size } of blobs) {
    const rounded = Math.round(size * 2) / 2;
    counts.set(rounded, (counts.get(rounded) ?? 0) + 1);
  }
  let [winner, most] = [0, 0];
  for (const size of [...counts.keys()].sort((a, b) => a - b)) {
    let alike = 0;
    for (const [other, count] of counts) if (other >= 0.8 * size && other <= 1.25 * size) alike += count;
    if (alike >= most) [winner, most] = [size, alike];
  }
  const sizes = blobs.map(({ size }) => size).filter(size => size >= 0.8 * winner && size <= 1.25 * winner);
  return median(sizes) || winner;
}

/** Hands out a picture's rings; each of the searches runs once at most, whatever grids are tried on them. */
export function ringFinder(pixels: Pixels): (search: RingSearch) => readonly RingBlob[] {
  let image: GreyImage | undefined;
  const found = new Map<RingSearch, readonly RingBlob[]>();
  return search => {
    const known = found.get(search);
    if (known) return known;
    image ??= buildMinChannelImage(pixels);
    const rings = detectRingBlobs(image, search);
    found.set(search, rings);
    return rings;
  };
}
