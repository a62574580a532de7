import { type GreyImage, median } from './image';
import type { PlacedGrid } from './proof';
import type { Pixels, Point } from './types';

/** Points in a bubble and just around it, in radii. */
const ringOf = (reach: number) =>
  Array.from({ length: 8 }, (_, at): Point => {
    const angle = (at * Math.PI) / 4;
    return { x: reach * Math.cos(angle), y: reach * Math.sin(angle) };
  });
const INSIDE = [{ x: 0, y: 0 }, ...ringOf(0.55)];
const AROUND = ringOf(1.25);
/** The palest skin is redder than paper by more, a lamp's uneven light by less. */
const SKIN = 0.08;

/** How red a spot is, whatever the light: -1 to 1. */
function rednessAt({ data, width, height }: Pixels, x: number, y: number, radius: number): number {
  let [red, blue] = [0, 0];
  const [lastColumn, lastRow] = [Math.min(width - 1, x + radius), Math.min(height - 1, y + radius)];
  for (let row = Math.max(0, Math.ceil(y - radius)); row <= lastRow; row++)
    for (let column = Math.max(0, Math.ceil(x - radius)); column <= lastColumn; column++) {
      const at = (row * width + column) * 4;
      red += data[at]!;
      blue += data[at + 2]!;
    }
  return (red - blue) / Math.max(1, red + blue);
}

/** How much stands in a bubble, print or pencil: opposite points are taken together, as light may fade across it. */
function reliefAt({ gray, width, height }: GreyImage, { x, y }: Point, radius: number): number {
  const [column, row, reach] = [Math.round(x), Math.round(y), Math.floor(radius)];
  if (column < reach || row < reach || column + reach >= width || row + reach >= height) return 0;
  let [count, sum, squares] = [0, 0, 0];
  for (let dy = 0; dy <= reach; dy++)
    for (let dx = dy === 0 ? 0 : -reach; dx <= reach; dx++) {
      if (dx * dx + dy * dy > radius * radius) continue;
      const grey = gray[(row + dy) * width + column + dx]! + gray[(row - dy) * width + column - dx]!;
      count++;
      sum += grey;
      squares += grey * grey;
    }
  const mean = sum / count;
  return Math.sqrt(Math.max(0, squares / count - mean * mean)) / Math.max(40, mean);
}

/**
 * Questions of which some bubble lies under skin. Its brightness tells nothing: a dark finger looks like a mark, and a light one
 * like paper. But paper, print and pencil have one colour all over the sheet, and a finger another.
 */
export function questionsUnderSkin(image: GreyImage, pixels: Pixels, grid: PlacedGrid): number[] {
  const size = Math.max(1, 0.25 * grid.radius);
  const look = (points: readonly Point[]) =>
    grid.bubbles.map(({ x, y }) =>
      points.map(point => rednessAt(pixels, x + point.x * grid.radius, y + point.y * grid.radius, size)),
    );
  const isRed = (points: readonly Point[]) => {
    const seen = look(points);
    // Letters and rings may be printed in red: the same ones at the same place of each bubble.
    const usual = new Map(
      [...new Set(grid.bubbles.map(({ option }) => option))].map(option => {
        const own = seen.filter((_, at) => grid.bubbles[at]!.option === option);
        return [option, points.map((_, at) => median(own.map(values => values[at]!)))];
      }),
    );
    return seen.map((values, at) => {
      const paper = usual.get(grid.bubbles[at]!.option)!;
      return values.filter((value, place) => value - paper[place]! > SKIN).length >= 3;
    });
  };
  const [inside, around] = [isRed(INSIDE), isRed(AROUND)];
  const covered = grid.bubbles.filter((_, at) => inside[at] && around[at]);
  const questions = [...new Set(covered.map(({ questionNumber }) => questionNumber))];
  if (questions.length <= 2) return questions;
  // A shadow may be redder than the light beside it, but it hides no print.
  const reliefOf = (bubble: Point) => reliefAt(image, bubble, 0.95 * grid.radius);
  const usual = median(grid.bubbles.map(reliefOf));
  return covered.some(bubble => reliefOf(bubble) < 0.55 * usual) ? questions : [];
}
