import type { Pixels } from './types';

/** A grey picture; entry (x, y) of `integral`, whose rows are one longer, sums all pixels above and left of it. */
export interface GreyImage {
  gray: Uint8Array;
  integral: Uint32Array;
  width: number;
  height: number;
}

type Buffer = Uint8Array | Int32Array | Uint32Array;
const buffers = new Map<string, Buffer>();

/**
 * Working memory that stays from frame to frame: fresh megabytes for each would stall the camera picture whenever
 * they are collected. Holds whatever the last user left; valid until the same name is asked for again.
 */
export function reuse<T extends Buffer>(name: string, Type: new (length: number) => T, length: number): T {
  let buffer = buffers.get(name) as T | undefined;
  if (!buffer || buffer.length < length) {
    buffer = new Type(length);
    buffers.set(name, buffer);
  }
  return buffer;
}

/** Green counts most: pencil and ink are dark in it, and so is the least of a camera's noise. */
export function buildGreyImage({ data, width, height }: Pixels): GreyImage {
  const image = emptyGreyImage('light', width, height);
  const { gray, integral } = image;
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height);
  for (let y = 0, at = 0, entry = width + 2; y < height; y++, entry++) {
    let row = 0;
    for (let x = 0; x < width; x++, at++, entry++) {
      const pixel = pixels[at]!;
      const grey = (48 * (pixel & 255) + 188 * ((pixel >> 8) & 255) + 20 * ((pixel >> 16) & 255)) >> 8;
      gray[at] = grey;
      row += grey;
      integral[entry] = integral[entry - width - 1]! + row;
    }
  }
  return image;
}

/** The darkest of the three colours: rings printed in any colour stand out. */
export function buildMinChannelImage({ data, width, height }: Pixels): GreyImage {
  const image = emptyGreyImage('dark', width, height);
  const { gray, integral } = image;
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height);
  for (let y = 0, at = 0, entry = width + 2; y < height; y++, entry++) {
    let row = 0;
    for (let x = 0; x < width; x++, at++, entry++) {
      const pixel = pixels[at]!;
      const red = pixel & 255;
      const green = (pixel >> 8) & 255;
      const blue = (pixel >> 16) & 255;
      const grey = Math.min(red, green, blue);
      gray[at] = grey;
      row += grey;
      integral[entry] = integral[entry - width - 1]! + row;
    }
  }
  return image;
}

function emptyGreyImage(name: string, width: number, height: number): GreyImage {
  const integral = reuse(`${name} sums`, Uint32Array, (width + 1) * (height + 1));
  integral.fill(0, 0, width + 1);
  for (let y = 1; y <= height; y++) integral[y * (width + 1)] = 0;
  return { gray: reuse(name, Uint8Array, width * height), integral, width, height };
}

const toPixel = (bound: number, size: number) => (bound <= 0 ? 0 : bound >= size ? size : (bound + 0.5) | 0);

/** Sum and number of the pixels of a rectangle, as far as it lies in the picture. */
export function boxSum(
  { integral, width, height }: GreyImage,
  x0: number,
  y0: number,
  x1: number,
  y1: number,
) {
  const left = toPixel(x0, width);
  const right = toPixel(x1, width);
  const top = toPixel(y0, height) * (width + 1);
  const bottom = toPixel(y1, height) * (width + 1);
  const sum =
    integral[bottom + right]! - integral[bottom + left]! - integral[top + right]! + integral[top + left]!;
  return { sum, area: ((right - left) * (bottom - top)) / (width + 1) };
}

/** Mean grey of a rectangle; one without pixels counts as paper. */
export function boxMean(image: GreyImage, x0: number, y0: number, x1: number, y1: number): number {
  const { sum, area } = boxSum(image, x0, y0, x1, y1);
  return area > 0 ? sum / area : 255;
}

/** Mean grey of the rectangle around a point. */
export function meanAround(
  image: GreyImage,
  x: number,
  y: number,
  halfWidth: number,
  halfHeight = halfWidth,
) {
  return boxMean(image, x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight);
}

/** Mean grey of a disc; 255 when it lies outside the picture. */
export function discMean({ gray, width, height }: GreyImage, x: number, y: number, radius: number): number {
  let [sum, count] = [0, 0];
  const lastRow = Math.min(height - 1, Math.floor(y + radius));
  const lastColumn = Math.min(width - 1, Math.floor(x + radius));
  for (let row = Math.max(0, Math.ceil(y - radius)); row <= lastRow; row++) {
    for (let column = Math.max(0, Math.ceil(x - radius)); column <= lastColumn; column++) {
      if ((column - x) ** 2 + (row - y) ** 2 > radius * radius) continue;
      sum += gray[row * width + column]!;
      count++;
    }
  }
  return count > 0 ? sum / count : 255;
}

/** The element at a fraction of the ascending list; 0 for an empty one. */
export function quantile(values: readonly number[], fraction: number): number {
  if (values.length === 0) return 0;
  const sorted = Float64Array.from(values).sort();
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * fraction))]!;
}

/** Of an even number of values the upper middle one: all thresholds are tuned to that. */
export const median = (values: readonly number[]) => quantile(values, 0.5);

export interface Component {
  count: number;
  sumX: number;
  sumY: number;
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface ComponentRules {
  /** 8: cells that touch at a corner belong together. */
  neighbours: 4 | 8;
  /** Whether a component may begin on the picture's border; it may reach it in any case. */
  fromBorder: boolean;
}

/**
 * Finds the connected marked cells of a mask, in the order of their first cells. Seen cells become 2 in the mask. The
 * same record is handed out each time: take from it what is needed.
 */
export function eachComponent(
  mask: Uint8Array,
  width: number,
  height: number,
  { neighbours, fromBorder }: ComponentRules,
  found: (component: Component) => void,
): void {
  const stack = reuse('component stack', Int32Array, width * height);
  const component: Component = { count: 0, sumX: 0, sumY: 0, left: 0, top: 0, right: 0, bottom: 0 };
  const border = fromBorder ? 0 : 1;
  const diagonal = neighbours === 8;
  let depth = 0;
  const push = (at: number) => {
    if (mask[at] !== 1) return;
    mask[at] = 2;
    stack[depth++] = at;
  };
  for (let startY = border; startY < height - border; startY++) {
    const end = startY * width + width - border;
    for (let start = startY * width + border; start < end; start++) {
      if (mask[start] !== 1) continue;
      let count = 0;
      let sumX = 0;
      let sumY = 0;
      let left = width;
      let right = 0;
      let top = height;
      let bottom = 0;
      push(start);
      while (depth > 0) {
        const at = stack[--depth]!;
        const y = (at / width) | 0;
        const x = at - y * width;
        count++;
        sumX += x;
        sumY += y;
        if (x < left) left = x;
        if (x > right) right = x;
        if (y < top) top = y;
        if (y > bottom) bottom = y;
        const hasLeft = x > 0;
        const hasRight = x < width - 1;
        if (hasLeft) push(at - 1);
        if (hasRight) push(at + 1);
        if (y > 0) {
          push(at - width);
          if (diagonal && hasLeft) push(at - width - 1);
          if (diagonal && hasRight) push(at - width + 1);
        }
        if (y < height - 1) {
          push(at + width);
          if (diagonal && hasLeft) push(at + width - 1);
          if (diagonal && hasRight) push(at + width + 1);
        }
      }
      Object.assign(component, { count, sumX, sumY, left, top, right, bottom });
      found(component);
    }
  }
}

/** A picture reduced to few columns for searching: each cell stands for one pixel of the source. */
export interface WorkingGrid {
  width: number;
  height: number;
  /** Cells per pixel. */
  scale: number;
  short: number;
}

export function workingGrid({ width, height }: GreyImage, maxColumns: number): WorkingGrid {
  const columns = Math.min(maxColumns, width);
  const scale = columns / width;
  const rows = Math.max(40, Math.round(height * scale));
  return { width: columns, height: rows, scale, short: Math.min(columns, rows) };
}

/** Marks the cells whose pixel is dark against the mean of its surroundings. */
export function markCells(
  image: GreyImage,
  grid: WorkingGrid,
  name: string,
  halfCells: number,
  isDark: (grey: number, mean: number) => boolean,
): Uint8Array {
  const mask = reuse(name, Uint8Array, grid.width * grid.height);
  const half = halfCells / grid.scale;
  for (let row = 0, at = 0; row < grid.height; row++) {
    const y = Math.min(image.height - 1, Math.round(row / grid.scale));
    for (let column = 0; column < grid.width; column++, at++) {
      const x = Math.min(image.width - 1, Math.round(column / grid.scale));
      mask[at] = isDark(image.gray[y * image.width + x]!, meanAround(image, x, y, half)) ? 1 : 0;
    }
  }
  return mask;
}
