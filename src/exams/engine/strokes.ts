import type { GreyImage } from './image';
import { type PlacedGrid, questionsOf } from './proof';
import type { SheetScanResult } from './types';

/** By question number: where the mark's weight lies in its bubble, how much there is of it, and how it is spread. */
export type Strokes = Readonly<Record<string, readonly number[]>>;

type FilledIn = Pick<SheetScanResult, 'answers' | 'strokes'>;

const MEASURES = [0, 1, 2, 3, 4, 5] as const;
/** Fewer marks may resemble each other by chance. */
const FEWEST = 4;

/** How each mark sits in its bubble. Nobody fills in two sheets alike, whatever the answers are. */
export function strokesOf({ gray, width, height }: GreyImage, grid: PlacedGrid): Strokes {
  const strokes: Record<string, readonly number[]> = {};
  const { radius } = grid;
  for (const [number, options] of questionsOf(grid)) {
    const marked = options.find(({ option }) => option === grid.answers[number]);
    if (!marked) continue;
    const [firstX, lastX] = [Math.ceil(marked.x - radius), Math.floor(marked.x + radius)];
    const [firstY, lastY] = [Math.ceil(marked.y - radius), Math.floor(marked.y + radius)];
    if (firstX < 0 || firstY < 0 || lastX >= width || lastY >= height) continue;
    let paper = 1;
    for (let y = firstY; y <= lastY; y++)
      for (let x = firstX; x <= lastX; x++) paper = Math.max(paper, gray[y * width + x]!);
    let [weight, sumX, sumY, sumXX, sumYY, sumXY] = [0, 0, 0, 0, 0, 0];
    for (let y = firstY; y <= lastY; y++)
      for (let x = firstX; x <= lastX; x++) {
        const [dx, dy] = [(x - marked.x) / radius, (y - marked.y) / radius];
        const ink = 0.88 - gray[y * width + x]! / paper;
        if (ink <= 0 || dx * dx + dy * dy > 1) continue;
        weight += ink;
        sumX += ink * dx;
        sumY += ink * dy;
        sumXX += ink * dx * dx;
        sumYY += ink * dy * dy;
        sumXY += ink * dx * dy;
      }
    if (weight === 0) continue;
    const [x, y] = [sumX / weight, sumY / weight];
    strokes[number] = [
      x,
      y,
      weight / (radius * radius),
      sumXX / weight - x * x,
      sumYY / weight - y * y,
      sumXY / weight - x * y,
    ];
  }
  return strokes;
}

/**
 * By measure, how far each mark differs from those near it and from those on the same letter: a bent sheet, a lens or the
 * printed letter shifts them alike on every sheet of a pile.
 */
const traitsOf = ({ answers, strokes }: FilledIn, numbers: readonly number[]) =>
  MEASURES.map(at =>
    numbers.map(number => {
      let [expected, total] = [0, 0];
      for (const other of numbers) {
        const weight =
          (Math.abs(other - number) <= 3 ? 1 : 0) + (answers[other] === answers[number] ? 0.3 : 0);
        expected += weight * strokes[other]![at]!;
        total += weight;
      }
      return strokes[number]![at]! - expected / total;
    }),
  );

const product = (a: readonly number[], b: readonly number[]) =>
  a.reduce((sum, value, at) => sum + value * b[at]!, 0);

/** Whether two readings with the same answers are of one sheet; null where too little stands on it, or shows. */
export function isSamePencil(a: FilledIn, b: FilledIn): boolean | null {
  const numbers = Object.keys(a.strokes)
    .filter(number => b.strokes[number] && a.answers[number] === b.answers[number])
    .map(Number);
  if (numbers.length < FEWEST) return null;
  const others = traitsOf(b, numbers);
  const likeness = traitsOf(a, numbers).reduce((sum, traits, at) => {
    const other = others[at]!;
    const length = Math.sqrt(product(traits, traits) * product(other, other));
    return sum + (length > 0 ? product(traits, other) / length / MEASURES.length : 0);
  }, 0);
  // The fewer marks, the more two sheets resemble each other by chance.
  const chance = 1 / Math.sqrt(MEASURES.length * (numbers.length - 1));
  if (likeness >= 0.35 + 1.5 * chance) return true;
  return likeness <= 0.35 - chance ? false : null;
}
