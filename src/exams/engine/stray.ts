import { type GreyImage, median } from './image';
import { measureInk } from './ink';
import type { AnswerMap, OverlayBubble, Point } from './types';

/** The point as far beyond `to` as `from` lies before it. */
const beyond = (from: Point, to: Point): Point => ({ x: 2 * to.x - from.x, y: 2 * to.y - from.y });

/**
 * Whether marks stand just outside a grid, one letter or one row away: then it lies beside the printed one, and what
 * it reads as B was marked as A. Nothing else on the paper would tell.
 */
export function hasMarksBeside(
  image: GreyImage,
  bubbles: readonly OverlayBubble[],
  answers: AnswerMap,
  rowsPerCol: number,
  radius: number,
): boolean {
  const questions = new Map<number, OverlayBubble[]>();
  for (const bubble of bubbles)
    questions.set(bubble.questionNumber, [...(questions.get(bubble.questionNumber) ?? []), bubble]);
  const inkAt = ({ x, y }: Point) => measureInk(image, x, y, radius);
  const marked: number[] = [];
  const unmarked: number[] = [];
  for (const bubble of bubbles)
    (answers[bubble.questionNumber] === bubble.option ? marked : unmarked).push(inkAt(bubble));
  const least = 0.55 * (median(marked) - median(unmarked));
  if (marked.length === 0) return false;

  const [before, after, above, below]: [Point[], Point[], Point[], Point[]] = [[], [], [], []];
  for (const [number, options] of questions) {
    const [first, second] = options;
    const [last, lastButOne] = [options.at(-1), options.at(-2)];
    if (!first || !second || !last || !lastButOne) continue;
    before.push(beyond(second, first));
    after.push(beyond(lastButOne, last));
    const row = (number - 1) % rowsPerCol;
    const next = questions.get(number + 1);
    const previous = questions.get(number - 1);
    if (row === 0 && next && rowsPerCol > 1)
      above.push(...options.flatMap((option, at) => (next[at] ? [beyond(next[at], option)] : [])));
    if (row > 0 && previous && (row === rowsPerCol - 1 || !next))
      below.push(...options.flatMap((option, at) => (previous[at] ? [beyond(previous[at], option)] : [])));
  }
  // Numbers, headings and lines darken a whole side; a mark stands out among its neighbours.
  const stray = [before, after, above, below].flatMap(side => {
    const inks = side.map(inkAt);
    const usual = Math.max(median(unmarked) * 0.5, median(inks));
    return inks.filter(ink => ink - usual >= least);
  });
  return stray.length >= (questions.size > 20 ? 2 : 1);
}
