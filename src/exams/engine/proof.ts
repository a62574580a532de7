import { discMean, type GreyImage, meanAround, median } from './image';
import { measureInk } from './ink';
import type { AnswerMap, OptionLetter, OverlayBubble, Point, SheetScanResult } from './types';

/** A grid laid over a picture, and what it reads there. */
export interface PlacedGrid {
  bubbles: readonly OverlayBubble[];
  answers: AnswerMap;
  rowsPerCol: number;
  /** As for measuring: a little more than a printed ring's. */
  radius: number;
}

export const questionsOf = ({ bubbles }: PlacedGrid): ReadonlyMap<number, readonly OverlayBubble[]> => {
  const questions = new Map<number, OverlayBubble[]>();
  for (const bubble of bubbles)
    questions.set(bubble.questionNumber, [...(questions.get(bubble.questionNumber) ?? []), bubble]);
  return questions;
};

/**
 * Whether a grid that was laid over a picture by its marks lies on the printed one, and not beside it by a row or a
 * letter, nor upside down: it would read an answer everywhere, and every one would be wrong.
 */
export function liesOnPrint(image: GreyImage, grid: PlacedGrid): boolean {
  if (!hasPrintEverywhere(image, grid) || isUpsideDown(image, grid)) return false;
  const { beside, beyond } = strayMarks(image, grid);
  return beside + beyond === 0;
}

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** In every row, and for every letter of a column, the unmarked options are darker than the paper between them. */
function hasPrintEverywhere(image: GreyImage, grid: PlacedGrid): boolean {
  const { answers, rowsPerCol, radius } = grid;
  const questions = questionsOf(grid);
  const lines = new Map<string, number[]>();
  for (const [number, options] of questions) {
    const gaps = options.slice(1).map((option, at) => {
      const [x, y] = [(option.x + options[at]!.x) / 2, (option.y + options[at]!.y) / 2];
      return meanAround(image, x, y, 1.5, 0.6 * radius);
    });
    for (const [at, { option, x, y }] of options.entries()) {
      if (answers[number] === option || answers[number] === 'DOUBLE' || gaps.length === 0) continue;
      const paper = ((gaps[at - 1] ?? gaps[at]!) + (gaps[at] ?? gaps[at - 1]!)) / 2;
      // A shadow dims paper and print alike.
      const lead = (paper - meanAround(image, x, y, 0.6 * radius)) / Math.max(48, paper);
      const [column, row] = [Math.floor((number - 1) / rowsPerCol), (number - 1) % rowsPerCol];
      for (const line of [`${option}${column}`, `row ${row}`])
        lines.set(line, [...(lines.get(line) ?? []), lead]);
    }
  }
  const leads = [...lines.values()].map(mean);
  const usual = median(leads);
  return usual >= 0.015 && Math.min(...leads) >= 0.35 * usual;
}

/** The questions' numbers stand before the first column, not after the last one. */
export function isUpsideDown(image: GreyImage, grid: PlacedGrid): boolean {
  const { rowsPerCol, radius } = grid;
  const questions = questionsOf(grid);
  const columnOf = (number: number) => Math.floor((number - 1) / rowsPerCol);
  const lastColumn = columnOf(Math.max(...questions.keys()));
  /** How dark it is beside an option, against the paper between there and the next row: a line beside all isn't. */
  const darkBeside = (option: Point, neighbour: Point, nextRow: Point) => {
    const [dx, dy] = [option.x - neighbour.x, option.y - neighbour.y];
    const step = (2.1 * radius) / Math.hypot(dx, dy);
    const [x, y] = [option.x + step * dx, option.y + step * dy];
    const [downX, downY] = [(nextRow.x - option.x) / 2, (nextRow.y - option.y) / 2];
    const meanAt = (x: number, y: number) => meanAround(image, x, y, 0.85 * radius, 0.4 * radius);
    return meanAt(x + downX, y + downY) - meanAt(x, y);
  };
  const [before, after]: [number[], number[]] = [[], []];
  for (const [number, options] of questions) {
    const column = columnOf(number);
    const next =
      questions.get(columnOf(number + 1) === column ? number + 1 : number - 1) ?? questions.get(number - 1);
    if (!next) continue;
    if (column === 0) before.push(darkBeside(options[0]!, options[1]!, next[0]!));
    if (column === lastColumn) after.push(darkBeside(options.at(-1)!, options.at(-2)!, next.at(-1)!));
  }
  return median(after) - median(before) > 4;
}

/** The point as far beyond `to` as `from` lies before it. */
const beyond = (from: Point, to: Point): Point => ({ x: 2 * to.x - from.x, y: 2 * to.y - from.y });

/**
 * What looks like marks just outside: one letter beside the options, as the largest share of a column's questions, and
 * one row beyond the columns.
 */
export function strayMarks(image: GreyImage, grid: PlacedGrid): { beside: number; beyond: number } {
  const { bubbles, answers, rowsPerCol, radius } = grid;
  const questions = questionsOf(grid);
  const inkAt = ({ x, y }: Point) => measureInk(image, x, y, radius);
  const marked: number[] = [];
  const unmarked: number[] = [];
  for (const bubble of bubbles)
    (answers[bubble.questionNumber] === bubble.option ? marked : unmarked).push(inkAt(bubble));
  if (marked.length === 0) return { beside: 0, beyond: 0 };
  const printed = median(unmarked);
  const least = 0.55 * (median(marked) - printed);
  // Numbers, headings and lines darken a whole side; a mark stands out among its neighbours.
  const countOn = (side: readonly Point[]) => {
    const inks = side.map(inkAt);
    const usual = Math.max(0.5 * printed, median(inks));
    return inks.filter(ink => ink - usual >= least).length;
  };

  const columns: [before: Point[], after: Point[]][] = [];
  const [above, below]: [Point[], Point[]] = [[], []];
  for (const [number, options] of questions) {
    const row = (number - 1) % rowsPerCol;
    const [next, previous] = [questions.get(number + 1), questions.get(number - 1)];
    const isLast = row === rowsPerCol - 1 || !next;
    const column = Math.floor((number - 1) / rowsPerCol);
    columns[column] ??= [[], []];
    columns[column][0].push(beyond(options[1]!, options[0]!));
    columns[column][1].push(beyond(options.at(-2)!, options.at(-1)!));
    if (row === 0 && !isLast) above.push(...options.map((option, at) => beyond(next[at]!, option)));
    if (row > 0 && isLast && previous)
      below.push(...options.map((option, at) => beyond(previous[at]!, option)));
  }
  const besides = columns.map(([before, after]) => (countOn(before) + countOn(after)) / before.length);
  return { beside: Math.max(...besides), beyond: countOn(above) + countOn(below) };
}

/** The four gaps between a bubble and its neighbours, the lightest first. `right` and `down` lead to them. */
const gapsBeside = (image: GreyImage, { x, y }: Point, right: Point, down: Point, radius: number) =>
  [right, down]
    .flatMap(({ x: dx, y: dy }) =>
      [-1, 1].map(way => meanAround(image, x + way * dx, y + way * dy, Math.max(1, 0.15 * radius))),
    )
    .sort((a, b) => b - a);

const darkness = (grey: number, paper: number) => (paper - grey) / Math.max(48, paper);

/** Eight ways around a bubble. */
const AROUND = Array.from({ length: 8 }, (_, at) => {
  const angle = (at * Math.PI) / 4;
  return { x: Math.cos(angle), y: Math.sin(angle) };
});

/** The edge of a hard shadow leaves the gaps free, but not the white just outside the ring. Marks and neighbours darken less of it. */
function isAtShadow(image: GreyImage, { x, y }: Point, radius: number, paper: number): boolean {
  const [reach, size] = [1.25 * radius, Math.max(1, 0.1 * radius)];
  const around = AROUND.map(way => meanAround(image, x + reach * way.x, y + reach * way.y, size))
    .map(grey => darkness(grey, paper))
    .sort((a, b) => a - b);
  return around[1]! > 0.07 || around[3]! > 0.22;
}

/** Questions without an answer of which some bubble can't be seen: nobody knows whether they were left blank. */
export function unseenQuestions(
  image: GreyImage,
  grid: PlacedGrid,
): Pick<SheetScanResult, 'hiddenQuestions' | 'shadedQuestions'> {
  const { answers, rowsPerCol, radius } = grid;
  const questions = questionsOf(grid);
  if ([...questions.keys()].every(number => answers[number]))
    return { hiddenQuestions: [], shadedQuestions: [] };
  const halfWay = (from: Point, to: Point) => ({ x: (to.x - from.x) / 2, y: (to.y - from.y) / 2 });
  const prints = new Map<OptionLetter, number[]>();
  const unmarked = [...questions].flatMap(([number, options]) => {
    const below =
      questions.get(number % rowsPerCol === 0 ? number - 1 : number + 1) ?? questions.get(number - 1);
    const right = halfWay(options[0]!, options[1]!);
    const down = below ? halfWay(options[0]!, below[0]!) : right;
    return options.flatMap(bubble => {
      if (answers[number] === bubble.option) return [];
      const gaps = gapsBeside(image, bubble, right, down, radius);
      // At the edge of a hand one alone is paper.
      const paper = gaps[1]!;
      const print = darkness(discMean(image, bubble.x, bubble.y, 0.8 * radius), paper);
      prints.set(bubble.option, [...(prints.get(bubble.option) ?? []), print]);
      if (answers[number]) return [];
      const isShaded = isAtShadow(image, bubble, radius, paper);
      return { number, option: bubble.option, print, isShaded, isUneven: gaps[3]! < 0.8 * gaps[0]! };
    });
  });
  const usual = new Map([...prints].map(([option, values]) => [option, median(values)]));
  // Under a hand nothing is darker than the rest.
  const isFaint = ({ option, print }: (typeof unmarked)[number]) => print < 0.35 * usual.get(option)!;
  const numbersOf = (bubbles: typeof unmarked) => [...new Set(bubbles.map(({ number }) => number))];
  return {
    hiddenQuestions: numbersOf(unmarked.filter(bubble => isFaint(bubble) && !bubble.isUneven)),
    shadedQuestions: numbersOf(
      unmarked.filter(bubble => bubble.isShaded || (isFaint(bubble) && bubble.isUneven)),
    ),
  };
}
