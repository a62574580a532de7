import { computeHomography, projectPoint } from '../locate';
import type { Pixels, Point, SheetCorners } from '../types';
import type { Colour, Paper } from './paper';
import { between, normal, pick, type Random } from './random';

/** How a picture of a sheet is taken. Angles in degrees, lengths in pixels of the picture. */
export interface Shot {
  width: number;
  height: number;
  /** Turned on the desk. */
  roll?: number;
  /** Seen from the side. */
  tiltX?: number;
  tiltY?: number;
  /** From the phone to the part that matters, in millimetres; without it the picture is filled from afar. */
  distance?: number;
  /** Share of the picture that the paper, or the part of it that matters, fills. */
  zoom?: number;
  /** The part that matters, as fractions of the paper. */
  area?: readonly [left: number, top: number, right: number, bottom: number];
  /** Height of a bend across the paper, as a fraction of its height. */
  bend?: number;
  blur?: number;
  /** Length of a movement while the picture is taken. */
  shake?: number;
  noise?: number;
  /** How dark the darkest corner is against the lightest, 0 to 1. */
  falloff?: number;
  /** How much light a shadow across the sheet takes. */
  shadow?: number;
  /** Width of its edge, as a share of the picture. */
  shadowEdge?: number;
  /** 0: none; else as in image programs. */
  jpeg?: number;
  /** What lies on the paper: a hand at its edge, or something over one of its corners. */
  cover?: 'hand' | 'corner';
  /**
   * A finger that reaches over an edge of the paper, with its tip on a place given as fractions of it: how wide it is in
   * millimetres, and how much darker at its sides.
   */
  finger?: { tip: Point; from: Edge; skin: Colour; width: number; shade: number };
  /** The picture ends before the sheet does. */
  cutOff?: boolean;
  desk?: Colour;
}

/** The place on an edge from which a finger comes straight to the middle of the paper. */
export const EDGES = { above: [0, -1], below: [0, 1], left: [-1, 0], right: [1, 0] } as const;
export type Edge = keyof typeof EDGES;

const DESKS: Colour[] = [
  [120, 86, 58],
  [62, 58, 60],
  [196, 190, 180],
  [88, 110, 104],
];

/** A phone's picture is about this many times as long as its lens is away from it. */
const FIELD_OF_VIEW = 1.25;

/** Where the corners of the paper come to lie in the picture. */
function placePaper({ width, height }: Paper, shot: Shot, random: Random): SheetCorners {
  const radians = (degrees = 0) => (degrees * Math.PI) / 180;
  const [roll, tiltX, tiltY] = [radians(shot.roll), radians(shot.tiltX), radians(shot.tiltY)];
  const [left, top, right, bottom] = (shot.area ?? [0, 0, 1, 1]).map(part => 2 * part - 1) as [
    number,
    number,
    number,
    number,
  ];
  const away = shot.distance ?? 2.1 * Math.max(width, height);
  const aim = shot.distance ? { x: (left + right) / 2, y: (top + bottom) / 2 } : { x: 0, y: 0 };
  const project = (right: number, down: number): Point => {
    const [x0, y0] = [((right - aim.x) * width) / 2, ((down - aim.y) * height) / 2];
    const [x1, y1] = [x0 * Math.cos(roll) - y0 * Math.sin(roll), x0 * Math.sin(roll) + y0 * Math.cos(roll)];
    const side = x1 * Math.sin(tiltY);
    const scale = away / (away + y1 * Math.sin(tiltX) + side * Math.cos(tiltX));
    return { x: x1 * Math.cos(tiltY) * scale, y: (y1 * Math.cos(tiltX) - side * Math.sin(tiltX)) * scale };
  };
  const corners = { tl: project(-1, -1), tr: project(1, -1), bl: project(-1, 1), br: project(1, 1) };
  if (shot.distance) {
    const scale = Math.max(shot.width, shot.height) / (FIELD_OF_VIEW * away);
    const [x0, y0] = [shot.width, shot.height].map(side => side * between(random, 0.47, 0.53)) as [
      number,
      number,
    ];
    const place = ({ x, y }: Point) => ({ x: x0 + x * scale, y: y0 + y * scale });
    return { tl: place(corners.tl), tr: place(corners.tr), bl: place(corners.bl), br: place(corners.br) };
  }
  const points = [project(left, top), project(right, top), project(left, bottom), project(right, bottom)];
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [minX, maxX, minY, maxY] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  const zoom = shot.zoom ?? 0.96;
  const scale = zoom * Math.min(shot.width / (maxX - minX), shot.height / (maxY - minY));
  const slackX = Math.max(0, shot.width - scale * (maxX - minX));
  const slackY = Math.max(0, shot.height - scale * (maxY - minY));
  const offsetX = shot.width / 2 + (random() - 0.5) * 0.6 * slackX;
  const offsetY = shot.height / 2 + (random() - 0.5) * 0.6 * slackY + (shot.cutOff ? 0.12 * shot.height : 0);
  const place = ({ x, y }: Point) => ({
    x: (x - (minX + maxX) / 2) * scale + offsetX,
    y: (y - (minY + maxY) / 2) * scale + offsetY,
  });
  return { tl: place(corners.tl), tr: place(corners.tr), bl: place(corners.bl), br: place(corners.br) };
}

/** Takes a picture of a sheet of paper. */
export function photograph(paper: Paper, shot: Shot, random: Random): Pixels {
  const { width, height } = shot;
  const H = computeHomography(placePaper(paper, shot, random));
  // From the picture back to the paper.
  const m = [
    H.h4 - H.h5 * H.h7,
    H.h2 * H.h7 - H.h1,
    H.h1 * H.h5 - H.h2 * H.h4,
    H.h5 * H.h6 - H.h3,
    H.h0 - H.h2 * H.h6,
    H.h2 * H.h3 - H.h0 * H.h5,
    H.h3 * H.h7 - H.h4 * H.h6,
    H.h1 * H.h6 - H.h0 * H.h7,
    H.h0 * H.h4 - H.h1 * H.h3,
  ] as const;
  const planes = [0, 1, 2].map(() => new Float32Array(width * height));
  const desk = shot.desk ?? pick(random, DESKS);
  const bend = shot.bend ?? 0;
  const grain = between(random, 0.05, 0.2);

  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const wood = 1 + 0.12 * Math.sin(x * grain + 3 * Math.sin(y * 0.013)) + 0.04 * Math.sin(y * 0.7);
      let [red, green, blue] = [0, 0, 0];
      for (let part = 0; part < 4; part++) {
        const [px, py] = [x - 0.25 + 0.5 * (part & 1), y - 0.25 + 0.5 * (part >> 1)];
        const w = m[6] * px + m[7] * py + m[8];
        const u = (m[0] * px + m[1] * py + m[2]) / w;
        const v = (m[3] * px + m[4] * py + m[5]) / w + bend * (Math.sin(Math.PI * u) - 0.5);
        if (u < 0 || u >= 1 || v < 0 || v >= 1) {
          red += desk[0] * wood;
          green += desk[1] * wood;
          blue += desk[2] * wood;
          continue;
        }
        const from = (Math.floor(v * paper.rows) * paper.columns + Math.floor(u * paper.columns)) * 3;
        red += paper.data[from]!;
        green += paper.data[from + 1]!;
        blue += paper.data[from + 2]!;
      }
      planes[0]![at] = red / 4;
      planes[1]![at] = green / 4;
      planes[2]![at] = blue / 4;
    }
  }

  if (shot.cover) coverUp(planes, shot, shot.cover, H.corners, (u, v) => projectPoint(H, u, v), random);
  if (shot.finger) layFinger(planes, shot, shot.finger, paper, (u, v) => projectPoint(H, u, v));
  lightUp(planes, shot, random);
  for (const plane of planes) {
    if (shot.shake) smear(plane, width, height, shot.shake);
    if (shot.blur) soften(plane, width, height, shot.blur);
  }
  const data = new Uint8ClampedArray(width * height * 4);
  const noise = shot.noise ?? 0;
  for (let at = 0; at < width * height; at++) {
    const shared = noise > 0 ? noise * normal(random) : 0;
    for (let plane = 0; plane < 3; plane++)
      data[at * 4 + plane] = planes[plane]![at]! + shared + noise * (random() - 0.5);
    data[at * 4 + 3] = 255;
  }
  const pixels = { width, height, data };
  if (shot.jpeg) compress(pixels, shot.jpeg);
  return pixels;
}

function coverUp(
  planes: Float32Array[],
  { width, height }: Shot,
  cover: 'hand' | 'corner',
  corners: SheetCorners,
  place: (u: number, v: number) => Point,
  random: Random,
) {
  // A thumb reaches 6 % into the sheet, beside the squares; something over a corner hides its square.
  const side = random() < 0.5 ? 0 : 1;
  const { x, y } =
    cover === 'corner' ? pick(random, Object.values(corners)) : place(side, between(random, 0.35, 0.75));
  const across = (cover === 'corner' ? 0.11 : 0.05) * width;
  const down = cover === 'corner' ? across : 0.08 * height;
  const colour = cover === 'corner' && random() < 0.5 ? [210, 214, 222] : [178, 128, 98];
  for (let row = Math.max(0, Math.floor(y - down)); row < Math.min(height, y + down); row++)
    for (let column = Math.max(0, Math.floor(x - across)); column < Math.min(width, x + across); column++) {
      const away = Math.hypot((column - x) / across, (row - y) / down);
      if (away >= 1) continue;
      for (let plane = 0; plane < 3; plane++)
        planes[plane]![row * width + column] = colour[plane]! * (1.05 - 0.25 * away);
    }
}

/** Round at its tip. */
function layFinger(
  planes: Float32Array[],
  { width, height }: Shot,
  { tip, from, skin, width: across, shade }: NonNullable<Shot['finger']>,
  paper: Paper,
  place: (u: number, v: number) => Point,
) {
  const [right, down] = EDGES[from];
  const end = place(tip.x, tip.y);
  const beyond = place(tip.x + (20 * right) / paper.width, tip.y + (20 * down) / paper.height);
  const length = Math.hypot(beyond.x - end.x, beyond.y - end.y);
  const [dx, dy] = [(beyond.x - end.x) / length, (beyond.y - end.y) / length];
  const half = (across / 40) * length;
  for (let y = 0, at = 0; y < height; y++)
    for (let x = 0; x < width; x++, at++) {
      const along = Math.max(0, (x - end.x) * dx + (y - end.y) * dy);
      const away = Math.hypot(x - end.x - along * dx, y - end.y - along * dy) / half;
      if (away >= 1) continue;
      for (let plane = 0; plane < 3; plane++) planes[plane]![at] = skin[plane]! * (1.1 - shade * away ** 2);
    }
}

/** A lamp at one side, its warm colour, and a soft-edged shadow. */
function lightUp(
  planes: Float32Array[],
  { width, height, falloff = 0, shadow = 0, shadowEdge }: Shot,
  random: Random,
) {
  const angle = random() * 2 * Math.PI;
  const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
  const shadowAngle = random() * 2 * Math.PI;
  const [sx, sy] = [Math.cos(shadowAngle), Math.sin(shadowAngle)];
  const [start, soft] = [between(random, -0.35, 0.2), between(random, 0.01, 0.06)];
  const warmth = [between(random, 0.97, 1), between(random, 0.94, 0.99), between(random, 0.8, 0.98)];
  const exposure = between(random, 0.82, 0.97);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const [u, v] = [x / width - 0.5, y / height - 0.5];
      const lamp = 1 - falloff * Math.min(1, Math.max(0, 0.5 + 0.7 * (u * dx + v * dy)));
      const dark = shadow * Math.min(1, Math.max(0, (u * sx + v * sy - start) / (shadowEdge ?? soft)));
      const light = exposure * lamp * (1 - dark);
      for (let plane = 0; plane < 3; plane++) planes[plane]![at]! *= light * warmth[plane]!;
    }
  }
}

/** Three box blurs make a good bell curve. */
function soften(plane: Float32Array, width: number, height: number, sigma: number) {
  const half = Math.sqrt(sigma * sigma + 0.25) - 0.5;
  for (let pass = 0; pass < 3; pass++) {
    for (let y = 0; y < height; y++) average(plane, y * width, 1, width, half);
    for (let x = 0; x < width; x++) average(plane, x, width, height, half);
  }
}

function smear(plane: Float32Array, width: number, height: number, length: number) {
  for (let y = 0; y < height; y++) average(plane, y * width, 1, width, length / 2);
}

let line = new Float32Array(0);

/** Running mean over 2 × half + 1 values, with partial weight for the outermost two. */
function average(plane: Float32Array, start: number, step: number, count: number, half: number) {
  if (line.length < count) line = new Float32Array(count);
  for (let at = 0; at < count; at++) line[at] = plane[start + at * step]!;
  const whole = Math.floor(half);
  const part = half - whole;
  const value = (at: number) => line[at < 0 ? 0 : at >= count ? count - 1 : at]!;
  let sum = 0;
  for (let at = -whole; at <= whole; at++) sum += value(at);
  for (let at = 0; at < count; at++) {
    plane[start + at * step] =
      (sum + part * (value(at - whole - 1) + value(at + whole + 1))) / (2 * half + 1);
    sum += value(at + whole + 1) - value(at - whole);
  }
}

const LUMINANCE = [
  16, 11, 10, 16, 24, 40, 51, 61, 12, 12, 14, 19, 26, 58, 60, 55, 14, 13, 16, 24, 40, 57, 69, 56, 14, 17, 22,
  29, 51, 87, 80, 62, 18, 22, 37, 56, 68, 109, 103, 77, 24, 35, 55, 64, 81, 104, 113, 92, 49, 64, 78, 87, 103,
  121, 120, 101, 72, 92, 95, 98, 112, 100, 103, 99,
];
const COSINES = Float32Array.from({ length: 64 }, (_, at) => {
  const [frequency, place] = [at >> 3, at & 7];
  return (frequency === 0 ? Math.SQRT1_2 : 1) * 0.5 * Math.cos(((2 * place + 1) * frequency * Math.PI) / 16);
});

/** Leaves a JPEG file's artefacts: brightness quantised in blocks of 8, colour in blocks of 2. */
function compress({ width, height, data }: Pixels, quality: number) {
  const scale = quality < 50 ? 50 / quality : 2 - quality / 50;
  const steps = LUMINANCE.map(value => Math.max(1, Math.round(value * scale)));
  const [block, half] = [new Float32Array(64), new Float32Array(64)];
  const turn = (from: Float32Array, to: Float32Array, forth: boolean) => {
    for (let row = 0; row < 8; row++)
      for (let k = 0; k < 8; k++) {
        let sum = 0;
        for (let i = 0; i < 8; i++) sum += from[row * 8 + i]! * COSINES[forth ? k * 8 + i : i * 8 + k]!;
        to[k * 8 + row] = sum;
      }
  };
  for (let top = 0; top < height; top += 8) {
    for (let left = 0; left < width; left += 8) {
      const place = (at: number) =>
        (Math.min(height - 1, top + (at >> 3)) * width + Math.min(width - 1, left + (at & 7))) * 4;
      const before = new Float32Array(64);
      for (let at = 0; at < 64; at++) {
        const pixel = place(at);
        block[at] = 0.299 * data[pixel]! + 0.587 * data[pixel + 1]! + 0.114 * data[pixel + 2]! - 128;
      }
      before.set(block);
      turn(block, half, true);
      turn(half, block, true);
      for (let at = 0; at < 64; at++) block[at] = Math.round(block[at]! / steps[at]!) * steps[at]!;
      turn(block, half, false);
      turn(half, block, false);
      for (let at = 0; at < 64; at++) {
        if (top + (at >> 3) >= height || left + (at & 7) >= width) continue;
        const pixel = place(at);
        const change = block[at]! - before[at]!;
        for (let plane = 0; plane < 3; plane++) data[pixel + plane]! += change;
      }
    }
  }
}
