import { boxMean, boxSum, type GreyImage, meanAround, median, quantile } from './image';
import { FAINTEST_MARK, measureInk, printedInk, RIVAL } from './ink';
import { buildNisBubbleLayout, clamp, type LayoutBubble, type NisBlock } from './layout';
import { computeHomography, distance, type Homography, projectPoint } from './locate';
import { type PlacedBubble, settleOnPrint } from './settle';
import type { AnswerMap, FillScores, OptionLetter, OverlayBubble, SheetCorners } from './types';

/** What was read through one placement of a layout, and what speaks for that placement. */
export interface LayoutEvaluation {
  H: Homography;
  /** Length of the top edge, the measure of all radii. */
  sheetWidthPx: number;
  answers: AnswerMap;
  fillScoreMap: Record<string, FillScores>;
  overlayBubbles: OverlayBubble[];
  effectiveThreshold: number;
  /** Answered, or seen by their printed bubbles. */
  verifiedQuestions: number;
  matchedColumns: number;
  answeredQuestions: number;
  geometryValid: boolean;
  answeredQualityValid: boolean;
  /** Share of the bubbles that stand where print was found, 0 to 1. */
  agreement: number;
}

export interface ReadingRules {
  questionCount: number;
  columns: number;
  rowsPerCol: number;
  /** A grid printed by others, found without corner squares: its placement has to prove itself. */
  external: boolean;
  threshold: number;
  adaptive: boolean;
}

/** Mean grey between two squares around a point. */
function ringMean(image: GreyImage, x: number, y: number, inner: number, outer: number): number {
  const whole = boxSum(image, x - outer, y - outer, x + outer, y + outer);
  const core = boxSum(image, x - inner, y - inner, x + inner, y + inner);
  const area = whole.area - core.area;
  return area > 4 ? (whole.sum - core.sum) / area : whole.sum / Math.max(1, whole.area);
}

/** The darker sides count, so that a shadow's edge beside a bubble doesn't make it look marked. */
function sideMean(image: GreyImage, x: number, y: number, c: number): number {
  const [near, far, half] = [1.2 * c, 2.25 * c, 0.85 * c];
  const left = boxMean(image, x - far, y - half, x - near, y + half);
  const right = boxMean(image, x + near, y - half, x + far, y + half);
  const top = boxMean(image, x - half, y - far, x + half, y - near);
  const bottom = boxMean(image, x - half, y + near, x + half, y + far);
  const darkest = Math.min(left, right, top, bottom);
  const second = Math.min(
    Math.max(Math.min(left, right), Math.min(top, bottom)),
    Math.min(Math.max(left, right), Math.max(top, bottom)),
  );
  return 0.35 * darkest + 0.65 * second;
}

/** How filled a bubble is, from 0 (paper) to 1 (solidly dark). With a step the darkest place nearby counts. */
export function measureBubbleFill(image: GreyImage, x: number, y: number, radius: number, step = 0): number {
  const { gray, width, height } = image;
  const c = Math.max(2.5, radius);
  const near = ringMean(image, x, y, 1.18 * c, 2.05 * c);
  const wide = ringMean(image, x, y, 1.18 * c, 3.8 * c);
  const paper = Math.min(near, 0.9 * wide + 0.1 * near, 1.04 * sideMean(image, x, y, c));

  const core = Math.max(1.8, 0.68 * c);
  const reach = step > 1 ? step : 0;
  let darkest = 255;
  let centreX = x;
  let centreY = y;
  for (let dy = -reach; dy <= reach; dy += reach || 1) {
    for (let dx = -reach; dx <= reach; dx += reach || 1) {
      const [cx, cy] = [x + dx, y + dy];
      if (cx < 1 || cy < 1 || cx > width - 2 || cy > height - 2) continue;
      const mean = meanAround(image, cx, cy, core);
      if (mean < darkest) {
        darkest = mean;
        centreX = cx;
        centreY = cy;
      }
    }
  }

  const darkCeiling = Math.min(212, 0.82 * paper);
  const softFloor = Math.max(12, 0.085 * paper);
  const softSpan = Math.max(36, 0.36 * paper);
  const strongFloor = Math.max(12, 0.08 * paper);
  const limit = 0.64 * c * c;
  let [total, dark, strong, soft] = [0, 0, 0, 0];
  const lastRow = Math.min(height - 1, Math.floor(centreY + 0.8 * c));
  const lastColumn = Math.min(width - 1, Math.floor(centreX + 0.8 * c));
  for (let row = Math.max(0, Math.ceil(centreY - 0.8 * c)); row <= lastRow; row++) {
    for (let column = Math.max(0, Math.ceil(centreX - 0.8 * c)); column <= lastColumn; column++) {
      if ((column - centreX) ** 2 + (row - centreY) ** 2 > limit) continue;
      const grey = gray[row * width + column]!;
      const depth = paper - grey;
      total++;
      if (grey < darkCeiling) dark++;
      if (depth > strongFloor) strong++;
      if (depth > softFloor) soft += Math.min(1, (depth - softFloor) / softSpan);
    }
  }
  const share = total > 0 ? 1 / total : 0;
  const bonus = Math.max(0, strong * share - 0.32) * 0.38;
  const area = Math.max(dark * share, 0.92 * soft * share + bonus);
  const depth = clamp((paper - darkest) / Math.max(26, 0.48 * paper), 0, 1);
  return clamp(0.58 * area + 0.42 * depth, 0, 1);
}

interface MeasuredBubble extends PlacedBubble {
  fill: number;
  /** How much darker it is than the same letter usually is on this sheet. */
  lead: number;
}

interface Question {
  number: number;
  bubbles: MeasuredBubble[];
  /** The darkest bubble's fill; of equal ones the first counts. */
  best: number;
  second: number;
}

function measureQuestions(image: GreyImage, bubbles: MeasuredBubble[], rules: ReadingRules): Question[] {
  const questions = Array.from({ length: rules.questionCount }, (_, at): Question => {
    return { number: at + 1, bubbles: [], best: -1, second: -1 };
  });
  for (const bubble of bubbles) {
    const question = questions[bubble.questionNumber - 1];
    if (!question) continue;
    const { x, y, radius } = bubble;
    const step = Math.max(1.5, (rules.external ? 0.28 : 0.25) * radius);
    bubble.fill = measureBubbleFill(image, x, y, radius, step);
    question.bubbles.push(bubble);
    if (bubble.fill > question.best) {
      question.second = question.best;
      question.best = bubble.fill;
    } else if (bubble.fill > question.second) question.second = bubble.fill;
  }
  return questions;
}

/**
 * Measures all bubbles against their own print: a bold letter in its ring is as dark as a hasty mark, but equally so
 * in every row. Returns how far a bubble must stand out to count as marked by this student's pencil.
 */
function measureLeads(image: GreyImage, questions: readonly Question[]): number {
  const inks = new Map<OptionLetter, number[]>();
  const all = questions.flatMap(({ bubbles }) => bubbles);
  for (const bubble of all) {
    bubble.lead = measureInk(image, bubble.x, bubble.y, bubble.radius);
    inks.set(bubble.option, [...(inks.get(bubble.option) ?? []), bubble.lead]);
  }
  const printed = printedInk(inks, 0.3);
  for (const bubble of all) bubble.lead -= printed.get(bubble.option)!;
  const marks = questions
    .map(({ bubbles }) => Math.max(...bubbles.map(({ lead }) => lead)))
    .filter(lead => lead >= FAINTEST_MARK);
  return Math.max(FAINTEST_MARK, 0.4 * median(marks));
}

/** Whether the printed bubbles of an unanswered question stand where they should: darker than the gap between rows. */
function seesPrintedBubbles(image: GreyImage, { bubbles }: Question, toGap: number): boolean {
  let lead = 0;
  for (const { x, y, radius } of bubbles) {
    const half = Math.max(2, 0.85 * radius);
    lead += meanAround(image, x, y + toGap, half, 1.5) - meanAround(image, x, y, half);
  }
  return bubbles.length > 1 && lead / bubbles.length >= 7.2;
}

/** Reads all answers of a layout whose unit square lies on the given corners. */
export function evaluateLayout(
  image: GreyImage,
  corners: SheetCorners,
  layout: readonly LayoutBubble[],
  rules: ReadingRules,
): LayoutEvaluation {
  const { questionCount, columns, rowsPerCol: rows, external, threshold, adaptive } = rules;
  const H = computeHomography(corners);
  const top = distance(corners.tl, corners.tr) || image.width;
  const left = distance(corners.tl, corners.bl) || image.height;
  const bubbles = layout.map(({ questionNumber, option, u, v, radiusU }): MeasuredBubble => {
    const radius = Math.max(3, radiusU * top);
    return { questionNumber, option, u, v, ...projectPoint(H, u, v), radius, fill: 0, lead: 0 };
  });
  const agreement = settleOnPrint(image, bubbles);
  const questions = measureQuestions(image, bubbles, rules);
  const leastLead = measureLeads(image, questions);

  // What the unmarked bubbles look like on this very picture decides what counts as a mark.
  const unmarked = questions.flatMap(({ bubbles, best }) => {
    if (bubbles.length < 2) return [];
    const marked = bubbles.findIndex(({ fill }) => fill === best);
    return bubbles.filter((_, at) => at !== marked).map(({ fill }) => fill);
  });
  const noise = unmarked.length > 0 ? quantile(unmarked, 0.85) : 0.08;
  const effectiveThreshold =
    adaptive && threshold <= 0.24
      ? Math.max(clamp(threshold, 0.1, 0.14), Math.min(threshold, noise + 0.065))
      : threshold;
  const minLead = adaptive
    ? Math.max(0.048, Math.min(0.32 * threshold, 0.55 * noise + 0.035))
    : Math.max(0.055, 0.32 * threshold);

  const answers: AnswerMap = {};
  const margins: number[] = [];
  const seconds: number[] = [];
  const verified = new Set<number>();
  const halfRow = Math.max(4, 0.48 * (rows > 1 ? left / (rows - 1) : 16));
  for (const question of questions) {
    const { number, bubbles, best, second } = question;
    if (bubbles.length === 0) continue;
    const usual = median(bubbles.map(({ fill }) => fill));
    const lead = best - usual;
    const darkest = bubbles.find(({ fill }) => fill === best)!;
    if (best >= effectiveThreshold && lead >= minLead && darkest.lead >= leastLead) {
      verified.add(number);
      const isDouble =
        second >= Math.max(effectiveThreshold + 0.12, 0.42) &&
        second - usual >= 0.78 * lead &&
        best - second < 0.055;
      const hasRival = bubbles.some(
        bubble => bubble !== darkest && bubble.lead >= Math.max(leastLead, RIVAL * darkest.lead),
      );
      answers[number] = isDouble || hasRival ? 'DOUBLE' : darkest.option;
      if (!(isDouble || hasRival)) {
        margins.push(best - second);
        seconds.push(second);
      }
    } else {
      const isLastRow = (number - 1) % rows === rows - 1;
      if (seesPrintedBubbles(image, question, isLastRow ? -halfRow : halfRow)) verified.add(number);
    }
  }

  const spacing =
    (top / Math.max(1, columns)) * (0.62 / (Math.max(2, questions[0]?.bubbles.length || 4) - 1));
  const ratio = spacing / Math.max(4, rows > 1 ? left / (rows - 1) : spacing);
  const isPlausible =
    top >= 0.25 * image.width && left >= 0.14 * image.height && (rows <= 1 || (ratio >= 0.3 && ratio <= 2.4));
  return {
    H,
    sheetWidthPx: top,
    answers,
    fillScoreMap: Object.fromEntries(
      questions.map(({ number, bubbles }) => [
        number,
        Object.fromEntries(bubbles.map(({ option, fill }) => [option, round3(fill)])),
      ]),
    ),
    overlayBubbles: questions.flatMap(({ bubbles }) =>
      bubbles.map(({ questionNumber, option, x, y }) => ({ questionNumber, option, x, y })),
    ),
    effectiveThreshold,
    verifiedQuestions: verified.size,
    matchedColumns: countMatchedColumns(rules, verified, answers),
    answeredQuestions: Object.keys(answers).length,
    geometryValid: !external || isPlausible,
    agreement,
    answeredQualityValid: !external || margins.length === 0 || areMarksClear(margins, seconds),
  };

  function countMatchedColumns({ columns }: ReadingRules, seen: Set<number>, marked: AnswerMap): number {
    let matched = 0;
    for (let column = 0; column < columns; column++) {
      const first = column * rows + 1;
      const last = Math.min(questionCount, first + rows - 1);
      const size = last - first + 1;
      if (size < 1) continue;
      let [v, a] = [0, 0];
      for (let number = first; number <= last; number++) {
        if (seen.has(number)) v++;
        if (marked[number]) a++;
      }
      const enough = size < 4 ? size : Math.ceil(0.72 * size);
      if (v >= Math.max(1, Math.ceil(0.55 * size)) && (a >= 1 || v >= enough)) matched++;
    }
    return matched;
  }
}

export const round3 = (value: number) => Math.round(value * 1000) / 1000;

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** On a misplaced grid the "marks" hardly differ from their neighbours. */
function areMarksClear(margins: readonly number[], seconds: readonly number[]): boolean {
  const margin = mean(margins);
  const second = mean(seconds);
  const high = quantile(seconds, 0.85);
  if (second <= 0.16 && high <= 0.2 && margin >= 0.085 && margin / Math.max(0.05, second) >= 1.15)
    return true;
  if (second > 0.305) return false;
  if (margin >= 0.31) return true;
  const dark = seconds.filter(value => value >= 0.31).length / seconds.length;
  const isEven = second <= 0.258 && high <= 0.305 && dark <= 0.16;
  return isEven && (margin >= 0.2 || (margin >= 0.145 && margin / Math.max(0.08, second) >= 0.62));
}

/** The student's number from its block of bubbles: every digit marked once, or no number at all. */
export function readNisBubbles(
  image: GreyImage,
  { H, sheetWidthPx, effectiveThreshold }: LayoutEvaluation,
  block: NisBlock,
  digits: number,
): string | null {
  const columns = Array.from({ length: digits }, (): { fill: number; ink: number }[] => []);
  for (const { digitIndex, u, v, radiusU } of buildNisBubbleLayout(block)) {
    const { x, y } = projectPoint(H, u, v);
    const radius = Math.max(2.5, radiusU * sheetWidthPx);
    const fill = measureBubbleFill(image, x, y, radius, 0.3 * radius);
    columns[digitIndex]?.push({ fill, ink: measureInk(image, x, y, radius) });
  }
  const number = columns.map(column => {
    const best = Math.max(...column.map(({ fill }) => fill));
    const digit = column.findIndex(({ fill }) => fill === best);
    const printed = median(column.map(({ ink }) => ink));
    const lead = (column[digit]?.ink ?? 0) - printed;
    const isAlone = column.every(({ ink }, at) => at === digit || ink - printed < RIVAL * lead);
    return best >= effectiveThreshold && lead >= FAINTEST_MARK && isAlone ? digit : null;
  });
  if (digits < 1 || number.includes(null)) return null;
  return number.join('').replace(/^0+(?=\d)/, '');
}
