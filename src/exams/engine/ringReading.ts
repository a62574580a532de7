/*
 * Tries one grid shape on a picture and, where it stands, decides which options are marked. A
 * ring's darkness is first set against what its printed letter usually shows; the rest, its lead,
 * must pass a limit drawn from the weaker rings of all questions and hold its own beside the other
 * marks. A reading is handed on only when enough rows were found and the checks for a shifted and
 * an upside-down grid have passed. Otherwise the attempt carries what could be learned about the
 * paper.
 */
import { type LayoutEvaluation, round3 } from './bubbles';
import { discMean, type GreyImage, meanAround, median } from './image';
import { measureInk, printedInk, RIVAL } from './ink';
import { clamp } from './layout';
import { computeHomography, distance } from './locate';
import { isUpsideDown, strayMarks } from './proof';
import { detectRingGrid, type RingBubble, type RingGridResult } from './ringGrid';
import type { RingBlob, RingSearch } from './rings';
import type { AnswerMap, FillScores, OptionLetter, SheetCorners } from './types';

export interface RingReading {
  /**
   * A question without a mark has no entry; one with two rivals holds 'DOUBLE'.
   */
  answers: AnswerMap;
  fillScoreMap: Record<string, FillScores>;
  /**
   * The limit worked out for this sheet, not the threshold that was passed in.
   */
  threshold: number;
  answeredQuestions: number;
  clearAnswers: number;
}

/** How dark a ring is against the darker side above or below it: a shadow that ends there is no mark. */
function inkInShade(image: GreyImage, { x, y, r }: RingBubble): number {
  const sides = [-1.33, 1.33].map(way => meanAround(image, x, y + way * r, 0.6 * r, Math.max(1, 0.2 * r)));
  const shade = Math.min(...sides);
  // The divisor stops at 48, so that small differences in deep shade don't grow: 30 against 18
  // gives 0.25, not 0.4.
  return (shade - discMean(image, x, y, Math.max(1.5, 0.6 * r))) / Math.max(48, shade);
}

/** Reads the marks by how much darker each ring is than the same letter usually is on this sheet. */
export function readRingGridAnswers(
  image: GreyImage,
  bubbles: readonly RingBubble[],
  questionCount: number,
  threshold = 0.18,
): RingReading {
  const questions = new Map<
    number,
    { bubble: RingBubble; option: OptionLetter; darkness: number; lead: number }[]
  >();
  for (const bubble of bubbles) {
    const { questionNumber, option, x, y, r } = bubble;
    const darkness = Math.max(-0.2, measureInk(image, x, y, 1.3 * r));
    const entries = questions.get(questionNumber) ?? [];
    // The lead has to wait until all bubbles are measured, because the usual darkness of a letter
    // comes from the whole sheet.
    entries.push({ bubble, option, darkness, lead: 0 });
    questions.set(questionNumber, entries);
  }

  // Printed letters darken their rings differently: an E is no mark.
  const byOption = new Map<OptionLetter, number[]>();
  for (const { option, darkness } of [...questions.values()].flat())
    byOption.set(option, [...(byOption.get(option) ?? []), darkness]);
  const usual = printedInk(byOption, 0.5);
  // A darkness of 0.42 where the letter usually has 0.12 gives a lead of 0.30. Below eight
  // questions a letter has too few samples, and the median of the question's own rings takes its
  // place.
  for (const entries of questions.values()) {
    const own = median(entries.map(({ darkness }) => darkness));
    for (const entry of entries)
      entry.lead = entry.darkness - (questions.size >= 8 ? usual.get(entry.option)! : own);
    // Everything below relies on this order: the first entry is the likeliest mark, the second its
    // rival.
    entries.sort((a, b) => b.lead - a.lead);
  }

  // The first ring of each question may be a mark and is left out; the others show how much
  // unmarked rings vary.
  const pool = [...questions.values()].flatMap(entries => entries.slice(1).map(({ lead }) => lead));
  const middle = median(pool);
  // The median deviation, scaled to match a standard deviation for normal noise; a few double
  // marks hardly move it.
  const spread = median(pool.map(lead => Math.abs(lead - middle))) * 1.4826;
  // The default threshold of 0.18 gives a floor of 0.055. With a middle of 0.01, a spread of 0.004
  // leaves the limit at that floor, while a spread of 0.02 lifts it to 0.11.
  const floor = clamp(0.055 + (threshold - 0.18) * 0.35, 0.042, 0.14);
  const limit = Math.max(floor, middle + Math.max(0.035, 5 * spread));

  // One student presses about equally hard: what stays far below the other marks is a shadow, or was erased.
  const marks = [...questions.values()].map(([darkest]) => darkest!.lead).filter(lead => lead >= limit);
  // If the marks have a median lead of 0.40, a lead of 0.15 is dropped although it passes a limit
  // of 0.055.
  const least = Math.max(limit, 0.5 * median(marks));
  // Darkness minus lead is what the print alone accounts for. With a median of 0.40, a ring of
  // darkness 0.35 and lead 0.25 is looked at again; if its ink in shade is 0.22, only 0.12
  // remains, below 0.20, and it is a shadow.
  const isShadow = ({ bubble, darkness, lead }: { bubble: RingBubble; darkness: number; lead: number }) =>
    lead < 0.75 * median(marks) && inkInShade(image, bubble) - (darkness - lead) < least;

  const reading: RingReading = {
    answers: {},
    fillScoreMap: {},
    threshold: limit,
    answeredQuestions: 0,
    clearAnswers: 0,
  };
  for (let number = 1; number <= questionCount; number++) {
    const entries = questions.get(number);
    if (!entries) continue;
    // Sorts a copy, since the entries must stay ordered by lead.
    const fills = [...entries].sort((a, b) => a.option.localeCompare(b.option));
    // Scores keep the darkness of the printed letter and are stored for blank questions too.
    reading.fillScoreMap[number] = Object.fromEntries(
      fills.map(({ option, darkness }) => [option, round3(clamp(darkness, 0, 1))]),
    );
    const best = entries[0]!;
    const second = entries[1]?.lead ?? 0;
    if (best.lead < least || isShadow(best)) continue;
    reading.answeredQuestions++;
    // A double mark counts as answered, but never as clear.
    if (second >= limit && second >= RIVAL * best.lead) {
      reading.answers[number] = 'DOUBLE';
      continue;
    }
    reading.answers[number] = best.option;
    // A rival paler than usual counts as 0 and can't make the answer look clearer.
    if (best.lead - Math.max(0, second) >= limit) reading.clearAnswers++;
  }
  return reading;
}

export interface RingAttempt {
  /** The exam's grid, found and read; null when it isn't there. */
  reading: { grid: RingGridResult; corners: SheetCorners; evaluation: LayoutEvaluation } | null;
  /** What the paper shows instead. */
  detectedOptions?: number;
  mismatchCols?: number;
  mismatchRows?: number;
  /** It is there, upside down. */
  isReversed?: true;
}

export interface RingAttemptRules {
  questionCount: number;
  optionCount: number;
  columns: number;
  rowsPerCol: number;
  threshold: number;
  /**
   * Permits grids with other row counts than the rules name.
   */
  smart: boolean;
  allowRelaxed: boolean;
}

/** Tries one grid shape. */
export function tryRingGrid(
  findRings: (search: RingSearch) => readonly RingBlob[],
  light: GreyImage,
  rules: RingAttemptRules,
): RingAttempt {
  const { questionCount, optionCount, columns, rowsPerCol, smart, allowRelaxed, threshold } = rules;
  const grid = detectRingGrid(findRings, {
    jumlahSoal: questionCount,
    cols: columns,
    rowsPerCol,
    optionCount,
    allow4x13Fallback: smart && questionCount >= 36 && questionCount <= 49 && columns === 4,
    allowLargerRowFallback: smart,
    allowRelaxed,
  });
  const attempt: RingAttempt = { reading: null };
  if (grid.status === 'mismatch') {
    const { printedOptions, printedCols, printedRows } = grid;
    // Only 4 or 5 options are reported; other lengths leave the hint unset.
    if ((printedOptions === 4 || printedOptions === 5) && printedOptions !== optionCount)
      attempt.detectedOptions = printedOptions;
    if (printedCols > 0 && printedRows > 0)
      Object.assign(attempt, { mismatchCols: printedCols, mismatchRows: printedRows });
  }
  const { corners, printedRows } = grid;
  let expectedColumns = Math.min(columns, questionCount);
  // A longer grid needs fewer columns: 40 questions in rows of 15 fill 3 of 4.
  if (printedRows > 0) expectedColumns = Math.min(expectedColumns, Math.ceil(questionCount / printedRows));
  // Half of the questions, and at least three, must have rows that were really found; derived
  // places alone prove nothing.
  if (
    grid.status !== 'matched' ||
    !corners ||
    grid.measuredQuestions < Math.max(3, Math.ceil(0.5 * questionCount)) ||
    grid.matchedColumns < expectedColumns
  )
    return attempt;

  const {
    answers,
    fillScoreMap,
    answeredQuestions,
    clearAnswers,
    threshold: limit,
  } = readRingGridAnswers(light, grid.bubbles, questionCount, threshold);
  // Uses the grid's row count, since a fallback may have changed the one in the rules.
  const placed = { bubbles: grid.bubbles, answers, rowsPerCol: printedRows, radius: 1.3 * grid.radius };
  // The last letters of one column and the first of the next may pass for a row; then many marks stand beside it.
  const isShifted = strayMarks(light, placed).beside > 0.2;
  if (isShifted) return attempt;
  // The reading stays null here, as its answers would belong to other questions.
  if (isUpsideDown(light, placed)) return { ...attempt, isReversed: true };
  // A blank sheet passes the quality check; 4 answers need 2 clear ones, and 20 need 3.
  const evaluation: LayoutEvaluation = {
    H: computeHomography(corners),
    sheetWidthPx: distance(corners.tl, corners.tr) || light.width,
    radius: placed.radius,
    answers,
    fillScoreMap,
    overlayBubbles: grid.bubbles.map(({ questionNumber, option, x, y }) => ({
      questionNumber,
      option,
      x,
      y,
    })),
    effectiveThreshold: limit,
    verifiedQuestions: grid.measuredQuestions,
    matchedColumns: grid.matchedColumns,
    answeredQuestions,
    geometryValid: true,
    agreement: 1,
    answeredQualityValid:
      answeredQuestions === 0 ||
      clearAnswers >= Math.max(1, Math.min(3, Math.ceil(0.35 * answeredQuestions))),
  };
  return { ...attempt, reading: { grid, corners, evaluation } };
}
