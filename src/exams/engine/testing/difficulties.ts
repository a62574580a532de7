/*
 * Makes photographs of filled-in answer sheets by drawing them, and scores a reading of one
 * against the answers that were put on it. A single random generator, seeded from the difficulty's
 * place in the list and the picture's number, runs through layout, marks, finger and photograph in
 * turn, so the order of the draws is part of the result. Two paths lead there: a printed grid when
 * the difficulty names one, else our own sheet. Both mark the answers, draw the paper, may lay a
 * finger on it and end in the photograph. The score is counted apart, from the truth that the
 * specimen carries.
 */
import type { AnswerMap, Pixels, SheetExam, SheetScanResult, TemplateMode } from '../types';
import type { Colour, MarkKind } from './paper';
import { type Edge, photograph, type Shot } from './photograph';
import { between, pick, type Random, randomFrom } from './random';
import { drawOwnSheet, drawPrintedGrid, type FilledSheet, fillIn, type Habits } from './sheets';

/** A photographed sheet and what stands on it. */
export interface Specimen {
  pixels: Pixels;
  exam: SheetExam;
  templateMode: TemplateMode;
  truth: AnswerMap;
  /** A question whose answer lies under a finger. */
  covered?: number;
}

/**
 * What is left out stays ordinary: habits fall back to the usual pencils, and the shot to the
 * values of an evening at a desk. `rows` counts only together with `grid`.
 */
interface Difficulty {
  name: string;
  habits?: Partial<Habits>;
  /**
   * Replaces the usual values key by key. 'turned' gives only a roll, so its tilt, blur and noise
   * still come from `usual`.
   */
  shot?: (random: Random) => Partial<Shot>;
  /**
   * Also limits the sheet to 80 questions and lets the picture be wide.
   */
  halfPage?: boolean;
  nis?: boolean;
  /**
   * Without it our own sheet is drawn. 'rings' outlines the bubbles, 'letters' does not.
   */
  grid?: 'rings' | 'letters';
  /** Of a column; short ones by default. */
  rows?: number;
  /** A finger reaches over this edge, its tip on the nearest answers. */
  finger?: Edge;
}

/**
 * Stands in only when a difficulty names no kinds; a list of its own replaces this one whole.
 */
const PENCILS: MarkKind[] = ['full', 'full', 'hasty'];

/** What a teacher's phone takes at a desk on any evening. */
const usual = (random: Random): Partial<Shot> => ({
  roll: between(random, -4, 4),
  tiltX: between(random, -8, 8),
  tiltY: between(random, -8, 8),
  zoom: between(random, 0.88, 0.98),
  blur: between(random, 0.3, 0.8),
  noise: between(random, 1, 4),
  falloff: between(random, 0, 0.25),
});

/** A phone in the hand above the table: near, so that its far side looks much smaller, and in its own shadow. */
const held = (random: Random): Partial<Shot> => ({
  distance: between(random, 250, 400),
  roll: between(random, -8, 8),
  tiltX: between(random, -20, 20),
  tiltY: between(random, -20, 20),
  blur: between(random, 0.4, 1.1),
  noise: between(random, 2, 6),
  falloff: between(random, 0, 0.4),
  shadow: random() < 0.6 ? between(random, 0.2, 0.55) : 0,
});
const HANDS: Partial<Habits> = {
  kinds: ['full', 'hasty', 'weak', 'cross', 'pen'],
  erased: 0.03,
  double: 0.01,
};

/**
 * An entry's place is part of its seed, so a new one belongs at the end: put in earlier, it would
 * change the pictures of all that follow.
 */
export const DIFFICULTIES: readonly Difficulty[] = [
  {
    name: 'straight from the printer',
    // Zoom is not named here and still varies between 0.88 and 0.98.
    shot: () => ({ roll: 0, tiltX: 0, tiltY: 0, blur: 0.3, noise: 0, falloff: 0 }),
  },
  { name: 'at a desk' },
  { name: 'turned', shot: r => ({ roll: pick(r, [-1, 1]) * between(r, 6, 12) }) },
  { name: 'from the side', shot: r => ({ tiltX: between(r, -26, 26), tiltY: between(r, -20, 20) }) },
  { name: 'out of focus', shot: r => ({ blur: between(r, 1.3, 2.2) }) },
  { name: 'shaken', shot: r => ({ shake: between(r, 3, 7) }) },
  { name: 'dark, noisy', shot: r => ({ noise: between(r, 9, 16), falloff: 0.5 }) },
  { name: 'lamp at one side', shot: r => ({ falloff: between(r, 0.5, 0.75) }) },
  { name: 'shadow across', shot: r => ({ shadow: between(r, 0.3, 0.6) }) },
  { name: 'strong JPEG', shot: r => ({ jpeg: between(r, 25, 50) }) },
  { name: 'far away', shot: r => ({ zoom: between(r, 0.55, 0.7) }) },
  { name: 'bent paper', shot: r => ({ bend: pick(r, [-1, 1]) * between(r, 0.006, 0.018) }) },
  { name: 'hard pencil', habits: { kinds: ['weak'] } },
  { name: 'small marks', habits: { kinds: ['small'] } },
  { name: 'pen', habits: { kinds: ['pen'] } },
  { name: 'erased marks', habits: { erased: 0.25 } },
  { name: 'double marks', habits: { double: 0.25 } },
  { name: 'few answers', habits: { blank: 0.7 } },
  { name: 'two to a page', halfPage: true },
  { name: 'spare sheet', nis: true },
  { name: 'thumb on the edge', shot: () => ({ cover: 'hand' }) },
  {
    name: 'all at once',
    habits: { kinds: ['full', 'weak', 'hasty', 'small'], erased: 0.08, double: 0.04 },
    // `tiltY` and `zoom` are left to `usual`.
    shot: r => ({
      roll: between(r, -7, 7),
      tiltX: between(r, -16, 16),
      blur: between(r, 0.8, 1.4),
      noise: between(r, 4, 9),
      falloff: 0.4,
      shadow: between(r, 0.1, 0.4),
      jpeg: 60,
      bend: between(r, -0.006, 0.006),
    }),
  },
  { name: 'corner covered', shot: () => ({ cover: 'corner' }) },
  { name: 'cut off', shot: () => ({ cutOff: true }) },
  { name: 'upside down', shot: () => ({ roll: 180 }) },
  { name: 'sideways', shot: r => ({ roll: pick(r, [-90, 90]) }) },
  { name: 'other grid', grid: 'rings' },
  {
    name: 'other grid, hard light',
    grid: 'rings',
    shot: r => ({ shadow: between(r, 0.2, 0.5), falloff: 0.4, blur: 1.2, noise: 6 }),
  },
  {
    name: 'other grid, side view',
    grid: 'rings',
    shot: r => ({ tiltX: between(r, -22, 22), roll: between(r, -9, 9) }),
  },
  { name: 'grid without rings', grid: 'letters' },
  { name: 'other grid, upside down', grid: 'rings', shot: () => ({ roll: 180 }) },
  { name: 'in the hand', habits: HANDS, shot: held },
  { name: 'in the hand, 20 rows', habits: HANDS, shot: held, grid: 'rings', rows: 20 },
  { name: 'in the hand, 25 rows', habits: HANDS, shot: held, grid: 'rings', rows: 25 },
  { name: 'in the hand, 30 rows', habits: HANDS, shot: held, grid: 'rings', rows: 30 },
  { name: 'finger from below', finger: 'below' },
  { name: 'finger from the left', finger: 'left' },
  { name: 'finger from the right', finger: 'right' },
  { name: 'finger from above', finger: 'above' },
  { name: 'other grid, finger from below', finger: 'below', grid: 'rings' },
  { name: 'other grid, finger from the right', finger: 'right', grid: 'rings' },
  {
    name: 'hard shadow, blank questions',
    habits: { blank: 0.3 },
    // A given edge replaces the soft one of 0.01 to 0.06 that the lighting would draw. On a
    // picture 880 pixels wide, 0.001 is about one pixel, so the shadow's border can look like a
    // drawn line.
    shot: r => ({ shadow: between(r, 0.25, 0.7), shadowEdge: between(r, 0.001, 0.01) }),
  },
  {
    name: 'other grid, hard shadow',
    habits: { blank: 0.3 },
    shot: r => ({ shadow: between(r, 0.25, 0.7), shadowEdge: between(r, 0.001, 0.01) }),
    grid: 'rings',
  },
];

const SKINS: Colour[] = [
  [232, 186, 156],
  [178, 128, 98],
  [141, 92, 66],
  [98, 64, 48],
  [62, 43, 35],
];

/** Lays the tip on an answer that is the nearest to its edge among those of its row or column. */
function layFingerOn(
  { paper, truth, places }: FilledSheet,
  from: Edge,
  random: Random,
): { finger: Shot['finger']; covered: number } {
  // Places are looked up by number and answer together, such as "12C". An answer without a place
  // there drops out.
  const marked = Object.entries(truth).flatMap(([number, answer]) => {
    const place = places.get(`${number}${answer}`);
    return place ? { number: Number(number), x: place[0], y: place[1] } : [];
  });
  // Smaller means nearer to the finger's edge. From below, a mark at y = 250 gives -250 and so
  // comes before one at 200.
  const depth = ({ x, y }: { x: number; y: number }) =>
    from === 'above' ? y : from === 'below' ? -y : from === 'left' ? x : -x;
  // Sorting in place is harmless, as `flatMap` made a new list. Choosing among four keeps the
  // finger from landing on the outermost answer each time.
  const nearest = marked.sort((a, b) => depth(a) - depth(b)).slice(0, 4);
  const { number, x, y } = pick(random, nearest);
  // Moved by up to 2 mm each way, then turned from millimetres into fractions of the paper, which
  // is what the photograph expects.
  const tip = {
    x: (x + between(random, -2, 2)) / paper.width,
    y: (y + between(random, -2, 2)) / paper.height,
  };
  const [width, shade] = [between(random, 12, 22), between(random, 0.2, 0.7)];
  return { finger: { tip, from, skin: pick(random, SKINS), width, shade }, covered: number };
}

const COUNTS = [10, 20, 25, 30, 40, 50, 60, 80, 100];
const INKS: Colour[] = [
  [40, 40, 44],
  [200, 60, 90],
  [40, 110, 170],
  [90, 90, 95],
];
/**
 * Questions, columns, rows to a column. Here the columns are all full: 45 is 3 × 15.
 */
const GRIDS = [
  [10, 1, 10],
  [20, 2, 10],
  [30, 3, 10],
  [40, 4, 10],
  [40, 2, 20],
  [45, 3, 15],
  [50, 5, 10],
  [50, 2, 25],
] as const;
/** A long column's last rows may stay empty. */
const longGrids = (rows: number) =>
  [1, 2, 3, 4].flatMap(columns => [
    [columns * rows, columns, rows] as const,
    [columns * rows - 3, columns, rows] as const,
  ]);

/** The picture of a number: always the same one. */
export function specimen(difficulty: Difficulty, number: number): Specimen {
  // The entry is found by identity, so it must be the very object from the list; a copy would give
  // -1. 'turned' stands at index 2, so its picture 7 has seed 2007. Numbers must stay below 1000,
  // or they run into the seeds of the next difficulty.
  const random = randomFrom(DIFFICULTIES.indexOf(difficulty) * 1000 + number);
  const habits: Habits = { kinds: PENCILS, ...difficulty.habits };
  const optionCount = pick(random, [4, 5]);
  // Phones stand upright; a computer's camera or a phone on its side gives a wide picture.
  const wide = difficulty.halfPage && random() < 0.5;
  // Later spreads win. `usual` makes all its draws even where the difficulty then overrides them.
  const shot: Shot = {
    width: 880,
    height: wide ? 660 : 1173,
    ...usual(random),
    ...difficulty.shot?.(random),
  };
  if (difficulty.grid) {
    // With 30 rows the choices are 30, 27, 60, 57, 90 and 87 questions; 120 and 117 fall to the
    // limit of 100.
    const [questionCount, columns, rows] = pick(
      random,
      difficulty.rows ? longGrids(difficulty.rows).filter(([count]) => count <= 100) : GRIDS,
    );
    const outlined = difficulty.grid === 'rings';
    const look = {
      ink: pick(random, INKS),
      ring: between(random, 4, 5.2),
      pitch: between(random, 6.2, 7.5),
      outlined,
    };
    const marks = fillIn(random, questionCount, optionCount, habits);
    const filled = drawPrintedGrid(random, { questionCount, optionCount, columns, rows, ...look }, marks);
    const { paper, truth, area } = filled;
    // Only possible once the sheet is drawn, since the finger needs the places of the marks.
    // Without a finger both stay undefined.
    const { finger, covered } = difficulty.finger ? layFingerOn(filled, difficulty.finger, random) : {};
    // The count may be less than columns times rows: 97 questions in 4 columns of 25 leave three
    // rows empty.
    const exam = {
      jumlah_soal: questionCount,
      opsi_jawaban: optionCount,
      grid_config: { columns, rowsPerCol: rows },
    };
    // `area` makes the camera frame the grid instead of the whole paper.
    return {
      pixels: photograph(paper, { ...shot, area, finger }, random),
      exam,
      templateMode: 'external_grid',
      truth,
      covered,
    };
  }
  const questionCount = pick(
    random,
    COUNTS.filter(count => !difficulty.halfPage || count <= 80),
  );
  const marks = fillIn(random, questionCount, optionCount, habits);
  const sheet = {
    questionCount,
    optionCount,
    halfPage: difficulty.halfPage,
    nis: difficulty.nis ? '1042' : undefined,
  };
  const filled = drawOwnSheet(random, sheet, marks);
  const { paper, truth } = filled;
  const { finger, covered } = difficulty.finger ? layFingerOn(filled, difficulty.finger, random) : {};
  // Spreading `false` adds nothing, so `grid_config` exists only on sheets with `nis`.
  const exam = {
    jumlah_soal: questionCount,
    opsi_jawaban: optionCount,
    ...(difficulty.nis && { grid_config: { enableNisBubbles: true } }),
  };
  return {
    pixels: photograph(paper, { ...shot, finger }, random),
    exam,
    templateMode: 'tavinelo_qr',
    truth,
    covered,
  };
}

/** How many questions were read as a person would, otherwise, or left to a person: blank or as a double mark. */
export function compareReading(
  { answers }: Pick<SheetScanResult, 'answers'>,
  truth: AnswerMap,
  { jumlah_soal }: SheetExam,
): { right: number; wrong: number; doubtful: number } {
  const count = { right: 0, wrong: 0, doubtful: 0 };
  // Goes by the exam's questions, not by the answers found: a missing answer counts as doubtful,
  // one beyond the last question is ignored.
  for (let number = 1; number <= jumlah_soal; number++) {
    const answer = answers[number];
    // With truth A, B, C and a reading of A, D, DOUBLE, each count ends at 1. An answer read where
    // the truth has none is wrong, not doubtful.
    if (answer === truth[number]) count.right++;
    else if (answer && answer !== 'DOUBLE') count.wrong++;
    else count.doubtful++;
  }
  return count;
}
