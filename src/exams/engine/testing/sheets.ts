/*
 * Draws answer sheets in memory and pairs each with the answers a careful reader should find on
 * it. `fillIn` turns a student's habits into a list of marks; `drawOwnSheet` or `drawPrintedGrid`
 * paints a form and then those marks, and `truthOf` derives the expected answers from the same
 * list. Both drawers note the centre of each bubble in `places` while they print it and look the
 * marks up there, so printing comes before marking. Chance comes only from the generator passed
 * in, so adding, removing or reordering a draw changes the rest of the picture for a given seed.
 */
import {
  buildGridLayout,
  buildNisBubbleLayout,
  buildQrSheetLayout,
  getOptionLetters,
  NIS_BLOCK_LAYOUT,
} from '../layout';
import { columnSeparators, SHEET_PARTS, sheetForm } from '../sheetForm';
import type { AnswerMap, OptionLetter } from '../types';
import {
  BLACK,
  type Colour,
  drawBox,
  drawFrame,
  drawMark,
  drawRing,
  type MarkKind,
  makePaper,
  type Paper,
  WHITE,
  write,
} from './paper';
import { between, pick, type Random } from './random';

/** One mark on the paper. */
export interface Mark {
  question: number;
  option: OptionLetter;
  kind: MarkKind;
}

export interface FilledSheet {
  paper: Paper;
  /** What a careful person reads on it. */
  truth: AnswerMap;
  /** Where a question's option stands, such as "1A", in millimetres. */
  places: ReadonlyMap<string, readonly [x: number, y: number]>;
  /** Where the answers stand, as fractions of the paper. */
  area?: readonly [left: number, top: number, right: number, bottom: number];
}

/**
 * Millimetres in one CSS pixel, 96 to the inch. Sizes of the form given in pixels are multiplied
 * by it, as the paper is measured in millimetres: 96 pixels become 25.4 mm.
 */
const MM = 25.4 / 96;
const GREY: Colour = [203, 213, 225];
const OUTLINE: Colour = [51, 65, 85];
const LETTER: Colour = [71, 85, 105];

/** What a person takes the marks for: an erased one doesn't count. */
export function truthOf(marks: readonly Mark[]): AnswerMap {
  const truth: AnswerMap = {};
  // The second counting mark on a question makes it DOUBLE, and a third leaves it so. Erased marks
  // are skipped before that, so an erased B beside a full C reads as C, and an erased mark alone
  // leaves no entry, just like a blank.
  for (const { question, option, kind } of marks)
    if (kind !== 'erased') truth[question] = truth[question] ? 'DOUBLE' : option;
  return truth;
}

export interface Habits {
  kinds: readonly MarkKind[];
  /** Shares of the questions. */
  blank?: number;
  double?: number;
  /** Corrected: an erased mark beside the one that counts, or alone. */
  erased?: number;
}

/**
 * Needs at least two options, because `other` is picked from the letters that remain once `option`
 * is taken out.
 */
export function fillIn(
  random: Random,
  questionCount: number,
  optionCount: number,
  { kinds, blank = 0.04, double = 0, erased = 0 }: Habits,
): Mark[] {
  const letters = getOptionLetters(optionCount);
  // One student uses one pencil.
  const kind = pick(random, kinds);
  const marks: Mark[] = [];
  for (let question = 1; question <= questionCount; question++) {
    // Both letters are drawn before it is known whether they are needed, so a blank question uses
    // up as many random numbers as a plainly answered one.
    const option = pick(random, letters);
    const other = pick(
      random,
      letters.filter(letter => letter !== option),
    );
    // One number decides between neighbouring ranges. With blank 0.04, erased 0.1 and double 0.05,
    // a chance below 0.04 leaves the question blank, below 0.14 corrects it, below 0.19 marks it
    // twice, and the rest get a single mark. Shares that add up to more than 1 would cut off the
    // later ones.
    const chance = random();
    if (chance < blank) continue;
    if (chance < blank + erased) {
      marks.push({ question, option: other, kind: 'erased' });
      // A quarter of the corrected questions keep nothing but the erased mark and so count as
      // blank.
      if (random() < 0.25) continue;
    } else if (chance < blank + erased + double) marks.push({ question, option: other, kind });
    // Corrected and double questions arrive here too and get their second mark, on a letter other
    // than the first.
    marks.push({ question, option, kind });
  }
  return marks;
}

export interface OwnSheet {
  questionCount: number;
  optionCount: number;
  halfPage?: boolean;
  /** Digits marked in the block for the student's number; makes it a spare sheet. */
  nis?: string;
}

/** The system's own sheet as it leaves the printer, with a student's marks on it. */
export function drawOwnSheet(random: Random, sheet: OwnSheet, marks: readonly Mark[]): FilledSheet {
  const { questionCount, optionCount, halfPage = false, nis } = sheet;
  const form = sheetForm(questionCount, halfPage);
  const paper = makePaper(210, halfPage ? 148.5 : 297);
  // Width and height run between the centres of the corner squares, not between the edges of the
  // frame, hence an inset taken off on both sides. `frameHeight` is already in millimetres; the
  // insets are in pixels.
  const width = (halfPage ? 195.3 : 194.8) - 2 * form.insetX * MM;
  const height = form.frameHeight - 2 * form.insetY * MM;
  const [left, top] = [(210 - width) / 2, halfPage ? 4 + form.insetY * MM : 6 + form.insetY * MM];
  // Turns the layout's fractions into millimetres: (0, 0) is the centre of the top left corner
  // square, (1, 1) that of the bottom right one.
  const at = (u: number, v: number) => [left + u * width, top + v * height] as const;

  const header = nis === undefined ? SHEET_PARTS.header : SHEET_PARTS.spareHeader;
  const [x0, y0] = at(header.left, header.top);
  const [x1, y1] = at(header.right, header.bottom);
  drawFrame(paper, x0, y0, x1, y1, MM, GREY);
  write(paper, scribble(random, 24), x0 + 3, y0 + 4, form.schoolName * MM, BLACK);
  for (const [line, length] of [46, 38].entries())
    write(paper, scribble(random, length), x0 + 3, y0 + 11 + line * 6, 8 * MM, LETTER);
  drawQr(random, paper, x1 - 3 - form.qrShown * MM, (y0 + y1 - form.qrShown * MM) / 2, form.qrShown * MM);

  for (const u of columnSeparators(questionCount)) {
    const [x, from] = at(u, SHEET_PARTS.separator.top);
    const [, to] = at(u, SHEET_PARTS.separator.bottom);
    // Dashes of 0.8 mm with gaps of the same length.
    for (let y = from; y < to; y += 1.6) drawBox(paper, x - 0.13, y, x + 0.13, y + 0.8, GREY);
  }

  const [radius, outline] = [(form.bubble * MM) / 2, form.bubbleOutline * MM];
  const places = new Map<string, readonly [number, number]>();
  for (const { questionNumber, option, u, v } of buildQrSheetLayout(questionCount, optionCount)) {
    const [x, y] = at(u, v);
    // The key joins number and letter, such as "12C"; marks are looked up by the same key below.
    places.set(`${questionNumber}${option}`, [x, y]);
    drawRing(paper, x, y, radius - outline / 2, outline, OUTLINE);
    write(paper, option, x, y, form.letter * MM, LETTER, 'centre');
    if (option === 'A')
      write(paper, `${questionNumber}.`, x - form.labelGap * MM, y, form.questionLabel * MM, BLACK, 'right');
  }
  if (nis !== undefined) {
    const panel = SHEET_PARTS.nisPanel;
    drawFrame(paper, ...at(panel.left, panel.top), ...at(panel.right, panel.bottom), MM, GREY);
    for (const { digitIndex, digitValue, u, v } of buildNisBubbleLayout(NIS_BLOCK_LAYOUT)) {
      const [x, y] = at(u, v);
      drawRing(paper, x, y, (form.nisBubble * MM) / 2, form.nisOutline * MM, LETTER);
      write(paper, String(digitValue), x, y, form.nisDigit * MM, LETTER, 'centre');
      // The character at a digit's position fills the bubble of the same value: "307" fills 3, 0
      // and 7 in the first three positions. Positions beyond the end of the string match nothing
      // and stay empty.
      if (nis[digitIndex] === String(digitValue))
        drawMark(paper, x, y, (form.nisBubble * MM) / 2, 'full', random);
    }
  }
  // Pencil goes over the printed rings and letters, so this follows the layout loop. A mark for a
  // question or option that the layout lacks has no place and would throw here, so the marks have
  // to fit this sheet's counts.
  for (const { question, option, kind } of marks)
    drawMark(paper, ...places.get(`${question}${option}`)!, radius, kind, random);
  const half = (form.markerSide * MM) / 2;
  for (const [x, y] of [at(0, 0), at(1, 0), at(0, 1), at(1, 1)])
    drawBox(paper, x - half, y - half, x + half, y + half, BLACK);
  const [footerX, footerY] = at(SHEET_PARTS.footer.left, 0.99);
  write(paper, scribble(random, 50), footerX + 3, footerY, form.footer * MM, GREY);
  return { paper, truth: truthOf(marks), places };
}

export interface PrintedGrid {
  questionCount: number;
  optionCount: number;
  columns: number;
  rows: number;
  ink: Colour;
  /** Diameter of a ring, in millimetres. */
  ring: number;
  /** Height of a row. */
  pitch: number;
  /** Rings around the letters; without them only marks and letters show where the options are. */
  outlined?: boolean;
}

/** An answer grid as schools print it themselves: a heading, columns of numbered rows, a line around them. */
export function drawPrintedGrid(random: Random, grid: PrintedGrid, marks: readonly Mark[]): FilledSheet {
  const { questionCount, optionCount, columns, rows, ink, outlined = true } = grid;
  const paper = makePaper(210, 297);
  // Pitch and ring are wishes, cut down until the grid fits. 50 rows asked for at 6 mm get 225 /
  // 50 = 4.5 mm, and a ring then measures at most 0.75 × 4.5 = 3.375 mm, which keeps neighbouring
  // rows apart.
  const pitch = Math.min(grid.pitch, 225 / rows);
  const ring = Math.min(grid.ring, 0.75 * pitch);
  // The grid starts at a random height, but moves up when its last row would end below 290 mm: 50
  // rows of 4.5 mm start at 65 mm at the latest.
  const top = Math.min(between(random, 50, 80), 290 - rows * pitch);
  // A column takes what its options need, up to its share of 180 mm. Five options with rings of
  // 3.375 mm need 43.875 mm; four columns allow 45 and leave that as it is, five allow only 36.
  const columnWidth = Math.min(180 / columns, (ring + 2.6) * optionCount + 14);
  const left = (210 - columnWidth * columns) / 2;
  for (const [line, length] of [20, 34, 28].entries())
    write(paper, scribble(random, length), 20, 16 + line * 8, line === 0 ? 5.5 : 3.6, BLACK);
  drawFrame(paper, left - 2, top - pitch, left + columnWidth * columns + 2, top + rows * pitch, 0.4, ink);

  // Keeps letters from running into each other where options stand closer than a ring is wide. A
  // column of 36 mm with five options gives 23.04 / 4 = 5.76 mm, so a ring of 3.375 mm remains the
  // limit.
  const step = ((columnWidth * 0.64) / (optionCount - 1)) as number;
  const places = new Map<string, readonly [number, number]>();
  for (const { questionNumber, option, u } of buildGridLayout(questionCount, columns, rows, optionCount)) {
    const x = left + u * columnWidth * columns;
    // The row follows from the question number, counting down each column: with 20 rows, question
    // 25 stands in the fifth row. `u` above spans all columns together, hence the full width
    // there.
    const y = top + ((questionNumber - 1) % rows) * pitch;
    places.set(`${questionNumber}${option}`, [x, y]);
    if (outlined) drawRing(paper, x, y, ring / 2, 0.35, ink);
    write(paper, option, x, y, Math.min(ring, step) * 0.62, ink, 'centre', false);
    if (option === 'A') write(paper, `${questionNumber}.`, x - ring / 2 - 1.8, y, ring * 0.7, BLACK, 'right');
  }
  for (const { question, option, kind } of marks)
    drawMark(paper, ...places.get(`${question}${option}`)!, ring / 2, kind, random);
  // Reaches beyond the printed frame by 2 mm at the sides and 4 mm above and below, so that the
  // frame itself lies inside.
  const area = [
    (left - 4) / paper.width,
    (top - pitch - 4) / paper.height,
    (left + columnWidth * columns + 4) / paper.width,
    (top + rows * pitch + 4) / paper.height,
  ] as const;
  return { paper, truth: truthOf(marks), places, area };
}

const scribble = (random: Random, length: number) =>
  Array.from({ length }, () => (random() < 0.15 ? ' ' : pick(random, [...'ABCDE1234567890']))).join('');

/** Something that looks like a QR code; nobody reads it here. */
function drawQr(random: Random, paper: Paper, left: number, top: number, side: number) {
  const modules = 25;
  // One module of margin on each side makes 27 across; `square` adds 1 to its coordinates to step
  // over it.
  const size = side / (modules + 2);
  const square = (x: number, y: number, count: number, colour: Colour) =>
    drawBox(
      paper,
      left + (x + 1) * size,
      top + (y + 1) * size,
      left + (x + 1 + count) * size,
      top + (y + 1 + count) * size,
      colour,
    );
  // Noise covers the whole code first, and the corner patterns are painted over it afterwards.
  for (let y = 0; y < modules; y++)
    for (let x = 0; x < modules; x++) if (random() < 0.5) square(x, y, 1, BLACK);
  for (const [x, y] of [
    [0, 0],
    [modules - 7, 0],
    [0, modules - 7],
  ] as const) {
    // Each square covers the middle of the one before, so the order matters. The white one, 8 wide
    // and starting half a module early, clears a thin border around the pattern; black 7, white 5
    // and black 3 then form the nested rings.
    square(x - 0.5, y - 0.5, 8, WHITE);
    square(x, y, 7, BLACK);
    square(x + 1, y + 1, 5, WHITE);
    square(x + 2, y + 2, 3, BLACK);
  }
}
