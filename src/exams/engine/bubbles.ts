import { measureBubbleFill } from './fill';
import { type GreyImage, meanAround, median, quantile } from './image';
import { FAINTEST_MARK, measureInk, printedInk, RIVAL } from './ink';
import { buildNisBubbleLayout, clamp, type LayoutBubble, type NisBlock } from './layout';
import { computeHomography, distance, type Homography, projectPoint } from './locate';
import { type PlacedBubble, settleOnPrint } from './settle';
import type { Answer, AnswerMap, FillScores, OptionLetter, OverlayBubble, SheetCorners } from './types';

/** What was read through one placement of a layout, and what speaks for that placement. */
export interface LayoutEvaluation {
  H: Homography;
  /** Length of the top edge, the measure of all radii. */
  sheetWidthPx: number;
  /** Room to measure a bubble in, a little more than the printed ring. */
  radius: number;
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

/** What the unmarked bubbles look like on this very picture decides what counts as a mark. */
function findThresholds(questions: readonly Question[], { threshold, adaptive }: ReadingRules) {
  const unmarked = questions.flatMap(({ bubbles, best }) => {
    const marked = bubbles.findIndex(({ fill }) => fill === best);
    return bubbles.length > 1 ? bubbles.filter((_, at) => at !== marked).map(({ fill }) => fill) : [];
  });
  const noise = unmarked.length > 0 ? quantile(unmarked, 0.85) : 0.08;
  if (!adaptive) return { leastFill: threshold, leastMargin: Math.max(0.055, 0.32 * threshold) };
  return {
    leastFill:
      threshold > 0.24
        ? threshold
        : Math.max(clamp(threshold, 0.1, 0.14), Math.min(threshold, noise + 0.065)),
    leastMargin: Math.max(0.048, Math.min(0.32 * threshold, 0.55 * noise + 0.035)),
  };
}

interface Thresholds {
  leastFill: number;
  leastMargin: number;
  leastLead: number;
}

/** The answer that a question's marks give; null when none stands out. */
function decide({ bubbles, best, second }: Question, thresholds: Thresholds): Answer | null {
  const { leastFill, leastMargin, leastLead } = thresholds;
  const darkest = bubbles.find(({ fill }) => fill === best);
  const usual = median(bubbles.map(({ fill }) => fill));
  const margin = best - usual;
  if (!darkest || best < leastFill || margin < leastMargin || darkest.lead < leastLead) return null;
  const isEven =
    second >= Math.max(leastFill + 0.12, 0.42) && second - usual >= 0.78 * margin && best - second < 0.055;
  // Beside a shadow's edge an empty bubble may look inked, but not filled.
  const lightest = Math.min(...bubbles.map(({ fill }) => fill));
  const hasRival = bubbles.some(
    ({ option, lead, fill }) =>
      option !== darkest.option &&
      ((lead >= Math.max(leastLead, RIVAL * darkest.lead) &&
        (lead >= darkest.lead || fill - lightest >= 0.15 * (best - lightest))) ||
        // Of two marks the second may be pressed more lightly.
        (fill - usual >= RIVAL * margin && lead >= 0.35 * darkest.lead)),
  );
  if (!isEven && !hasRival) return darkest.option;
  // Among four, two equal marks leave none that stands out, and the question is blank. That must not hang on whether a
  // hair's breadth lies between them.
  return bubbles.length > 4 ? 'DOUBLE' : null;
}

/** Reads all answers of a layout whose unit square lies on the given corners. */
export function evaluateLayout(
  image: GreyImage,
  corners: SheetCorners,
  layout: readonly LayoutBubble[],
  rules: ReadingRules,
): LayoutEvaluation {
  const { columns, rowsPerCol: rows, external } = rules;
  const H = computeHomography(corners);
  const top = distance(corners.tl, corners.tr) || image.width;
  const left = distance(corners.tl, corners.bl) || image.height;
  const places = layout.map(({ u, v }) => projectPoint(H, u, v));
  const below = layout.findIndex(({ questionNumber }) => questionNumber > layout[0]!.questionNumber);
  const pitch = rows > 1 && below > 0 ? distance(places[0]!, places[below]!) : top;
  // Where rows are close, marks above and below would pass for the paper.
  const radius = Math.max(3, Math.min(layout[0]!.radiusU * top, 0.4 * pitch));
  const bubbles = layout.map(({ questionNumber, option, u, v }, at): MeasuredBubble => {
    return { questionNumber, option, u, v, ...places[at]!, radius, fill: 0, lead: 0 };
  });
  const agreement = settleOnPrint(image, bubbles);
  const questions = measureQuestions(image, bubbles, rules);
  const thresholds = { ...findThresholds(questions, rules), leastLead: measureLeads(image, questions) };

  const answers: AnswerMap = {};
  const clear: Question[] = [];
  const verified = new Set<number>();
  const halfRow = Math.max(4, 0.48 * (rows > 1 ? left / (rows - 1) : 16));
  for (const question of questions) {
    const { number } = question;
    const answer = decide(question, thresholds);
    if (answer) answers[number] = answer;
    if (answer && answer !== 'DOUBLE') clear.push(question);
    const toGap = (number - 1) % rows === rows - 1 ? -halfRow : halfRow;
    if (answer || seesPrintedBubbles(image, question, toGap)) verified.add(number);
  }

  const optionPitch = ((top / columns) * 0.62) / (Math.max(2, questions[0]?.bubbles.length || 4) - 1);
  const ratio = optionPitch / Math.max(4, rows > 1 ? left / (rows - 1) : optionPitch);
  const isPlausible =
    top >= 0.25 * image.width && left >= 0.14 * image.height && (rows <= 1 || (ratio >= 0.3 && ratio <= 2.4));
  return {
    H,
    sheetWidthPx: top,
    radius,
    answers,
    fillScoreMap: Object.fromEntries(
      questions.map(({ number, bubbles }) => [
        number,
        Object.fromEntries(bubbles.map(({ option, fill }) => [option, round3(fill)])),
      ]),
    ),
    overlayBubbles: bubbles.map(({ questionNumber, option, x, y }) => ({ questionNumber, option, x, y })),
    effectiveThreshold: thresholds.leastFill,
    verifiedQuestions: verified.size,
    matchedColumns: countMatchedColumns(rules, verified, answers),
    answeredQuestions: Object.keys(answers).length,
    geometryValid: !external || isPlausible,
    answeredQualityValid: !external || clear.length === 0 || areMarksClear(clear),
    agreement,
  };
}

/** Columns in which enough questions were recognised. */
function countMatchedColumns(
  { questionCount, columns, rowsPerCol: rows }: ReadingRules,
  verified: ReadonlySet<number>,
  answers: AnswerMap,
): number {
  let matched = 0;
  for (let first = 1; first <= Math.min(questionCount, columns * rows); first += rows) {
    const size = Math.min(rows, questionCount - first + 1);
    const numbers = Array.from({ length: size }, (_, at) => first + at);
    const seen = numbers.filter(number => verified.has(number)).length;
    const isAnswered = numbers.some(number => answers[number]);
    const enough = size < 4 ? size : Math.ceil(0.72 * size);
    if (seen >= Math.max(1, Math.ceil(0.55 * size)) && (isAnswered || seen >= enough)) matched++;
  }
  return matched;
}

export const round3 = (value: number) => Math.round(value * 1000) / 1000;

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** On a misplaced grid the "marks" hardly differ from their neighbours. */
function areMarksClear(questions: readonly Question[]): boolean {
  const margins = questions.map(({ best, second }) => best - second);
  const seconds = questions.map(({ second }) => second);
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
