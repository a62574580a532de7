/*
 * Plays scripted frames through `beginFrame`, `judgeFrame` and `holdQr` and checks whether a sheet
 * is captured, asked about or left alone. The helper `run` carries one memory from frame to frame
 * and makes up the reading of each, so that the decisions are tested without a picture. Codes
 * reach the memory after the frame they were read from has been judged, and so count from the next
 * frame on. The last tests call `holdQr` and `voteAnswers` directly.
 */
import { expect, it } from 'vitest';
import {
  beginFrame,
  type FrameSettings,
  type FrameVerdict,
  freshMemory,
  holdQr,
  judgeFrame,
  nextGeneration,
  type SavedSheet,
  voteAnswers,
} from './frameLoop';
import { DEFAULT_GRID_CONFIG } from './layout';
import { parseSheetQr } from './payload';
import type { Strokes } from './strokes';
import { randomFrom } from './testing/random';
import type { AnswerMap, SheetScanResult } from './types';

/**
 * The strictest way to be named: with `qr_auto` on this template a sheet needs its code before it
 * is captured. Tests about stillness or saved sheets switch to `auto_next`, where no code is
 * needed.
 */
const settings: FrameSettings = {
  templateMode: 'tavinelo_qr',
  identifyMode: 'qr_auto',
  autoLock: true,
  ujianId: 'u1',
  questionCount: 20,
  optionCount: 4,
  gridConfig: DEFAULT_GRID_CONFIG,
  captureCooldownUntil: 0,
  unknownNis: null,
};

/**
 * What is left out gets a default in `run`; `{}` is therefore a frame without a sheet, though it
 * still carries answers and strokes.
 */
interface Frame {
  /** Where the sheet lies; none: no sheet. */
  at?: number;
  /** A code that is read from this frame, and known from the next one on. */
  code?: string;
  /**
   * Two answers when left out, so that a sheet isn't held back for being blank.
   */
  answers?: AnswerMap;
  /**
   * False leaves the structure unconfirmed, which keeps the sheet from being captured however long
   * it lies still.
   */
  isLocked?: boolean;
  /** Questions under somebody's hand. */
  hidden?: number[];
  /** Questions over which the edge of a shadow runs. */
  shaded?: number[];
  /** Located by its grid, not by its squares. */
  byGrid?: boolean;
  /** Whose pencil it was; 0: too little stands there to tell. */
  hand?: number;
}

/**
 * The hand is the seed: the tests rely on equal hands giving equal strokes and on different hands
 * giving strokes that can be told apart.
 */
const strokesBy = (hand: number): Strokes => {
  const random = randomFrom(hand);
  const numbers = hand === 0 ? [] : Array.from({ length: 20 }, (_, at) => at + 1);
  return Object.fromEntries(numbers.map(number => [number, Array.from({ length: 6 }, random)]));
};

/**
 * All four corners shift sideways by `at`, so the difference between two values is the distance
 * each corner moved: 9 counts as still, 25 as moved, the limit being 20.
 */
function cornersAt(at = 0) {
  const corner = (x: number, y: number) => ({ x: x + at, y });
  return { tl: corner(50, 50), tr: corner(800, 50), bl: corner(50, 1000), br: corner(800, 1000) };
}

/** Runs frames 200 ms apart; returns each one's verdict. */
function run(
  frames: Frame[],
  changed: Partial<FrameSettings> = {},
  saved: SavedSheet | null = null,
): FrameVerdict[] {
  let memory = freshMemory(0, saved);
  return frames.map((frame, number) => {
    const {
      at,
      code,
      answers = { 1: 'A', 2: 'B' },
      isLocked = true,
      hidden = [],
      shaded = [],
      byGrid,
      hand = 1,
    } = frame;
    // The spacing matters for a sheet that goes away: one missed frame puts 400 ms between two
    // sightings, two put 600 ms, and from 500 ms on it counts as gone.
    const now = number * 200;
    const begun = beginFrame(memory, now);
    // A sheet located by its grid gets corners 200 px off, whatever `at` says, so position can't
    // be what recognises it. The code comes from `begun`, after outdated ones were dropped.
    const reading = {
      cornersFound: at !== undefined,
      corners: cornersAt(byGrid ? 200 : at),
      hiddenQuestions: hidden,
      shadedQuestions: shaded,
      strokes: strokesBy(hand),
      stabilityScore: 1,
      qrPayload: begun.qrPayload,
      detectedNis: begun.qrPayload?.nis ?? null,
      answers,
      detectedLayout: {
        columns: 2,
        rowsPerCol: 10,
        expectedColumns: 2,
        expectedRowsPerCol: 10,
        matchedColumns: 2,
        verifiedQuestions: 20,
        answeredQuestions: Object.keys(answers).length,
        structureLocked: isLocked,
        ...(byGrid && { autoSwitchedFromQr: true }),
      },
    } as SheetScanResult;
    const verdict = judgeFrame(begun.memory, reading, { ...settings, ...changed }, now);
    // `begun.memory` holds the number of the frame the code was read from; `holdQr` compares it
    // with the frame since which the sheet has been still. A capture doesn't start a new
    // generation here: the count merely begins again.
    memory = code ? holdQr(verdict.memory, parseSheetQr(code), begun.memory, now) : verdict.memory;
    return verdict;
  });
}

const captures = (verdicts: FrameVerdict[]) => verdicts.map(({ capture }) => capture !== null);
const still = (count: number, frame: Frame = {}) =>
  Array.from({ length: count }, () => ({ at: 0, ...frame }));

it('takes a sheet after three still frames, once its code was read from them', () => {
  const verdicts = run([{ at: 0, code: 'LJK|u1|1001' }, ...still(2)]);
  expect(captures(verdicts)).toEqual([false, false, true]);
  // One, two and three of three frames. The missing code limits progress to 67, which the first
  // frame's 33 doesn't reach.
  expect(verdicts.map(({ lockProgress }) => lockProgress)).toEqual([33, 67, 100]);
  expect(verdicts[2]!.statusText).toBe('Terkunci 2/2 kolom • 20/20 soal • QR: 1001');
});

it('waits for the code, and never uses that of the sheet before', () => {
  const withoutCode = run(still(6));
  expect(captures(withoutCode)).not.toContain(true);
  expect(withoutCode.at(-1)!.lockProgress).toBe(67);

  // The jump of 60 px makes the second frame the start of a new stillness. The code belongs to the
  // frame before that, so it is dropped and the new sheet stays unnamed.
  const swapped = run([{ at: 0, code: 'LJK|u1|1001' }, { at: 60 }, { at: 60 }, { at: 60 }, { at: 60 }]);
  expect(captures(swapped)).not.toContain(true);
});

it('judges stillness from frame to frame, so that a slow drift does not start it again', () => {
  // Each step is 9 px, though the last frame lies 27 px from the first. The capture at the third
  // frame sets the count back, hence the final false.
  const drift = run(
    [0, 9, 18, 27].map(at => ({ at })),
    { identifyMode: 'auto_next' },
  );
  expect(captures(drift)).toEqual([false, false, true, false]);
  const jumps = run(
    [0, 25, 50, 75].map(at => ({ at })),
    { identifyMode: 'auto_next' },
  );
  expect(captures(jumps)).not.toContain(true);
});

// Six frames are twice what a capture needs, so it is the named reason that holds each sheet back.
// The cooldown of 5000 outlasts the last frame, at 1000 ms.
it.each<[string, Frame[], Partial<FrameSettings>]>([
  ['of another exam', still(6, { code: 'LJK|u2|1001' }), {}],
  ['of a student nobody knows', still(6, { code: 'LJK|u1|777' }), { unknownNis: '777' }],
  ['without answers', still(6, { answers: {} }), { identifyMode: 'auto_next' }],
  ['that was taken a moment ago', still(6), { identifyMode: 'auto_next', captureCooldownUntil: 5000 }],
  ['whose structure is in doubt', still(6, { isLocked: false }), { identifyMode: 'auto_next' }],
])('never takes a sheet by itself %s', (_, frames, changed) => {
  expect(captures(run(frames, changed))).not.toContain(true);
});

/**
 * Eight answers, so that one in doubt leaves 7 of 8 equal, or 0.875, just above the 0.85 from
 * which two readings count as alike.
 */
const SHEET: AnswerMap = { 1: 'A', 2: 'B', 3: 'C', 4: 'D', 5: 'A', 6: 'B', 7: 'C', 8: 'D' };

/**
 * Still alike to `SHEET` by the same sum, and a blank isn't another letter: only the pencil can
 * tell this sheet from the saved one.
 */
const ONE_BLANK: AnswerMap = { ...SHEET };
delete ONE_BLANK[3];

it.each<[string, Frame[], 'taken' | 'asked about' | 'left']>([
  ['the saved one, while it lies there', still(9), 'left'],
  ['the saved one, while the phone moves', [0, 40, 80, 80, 80, 80, 80].map(at => ({ at })), 'left'],
  [
    'the saved one, located by its squares or its grid',
    [...still(4), ...still(4, { byGrid: true }), ...still(4)],
    'left',
  ],
  ['the saved one, with a mark in doubt', still(6, { answers: { ...SHEET, 3: 'DOUBLE' } }), 'left'],
  [
    'the saved one, under a hand that comes to take it',
    [...still(4, { answers: { 1: 'A' }, hidden: [2] }), ...still(4)],
    'left',
  ],
  ['the saved one, missed in one frame', [...still(3), {}, ...still(4)], 'left'],
  ['the saved one, back in sight', [...still(3), {}, {}, ...still(4), { at: 40 }], 'asked about'],
  ['one with too few marks to know it by', still(4, { hand: 0 }), 'asked about'],
  ['the next one, with another letter', still(3, { answers: { ...SHEET, 1: 'C' } }), 'taken'],
  ['the next one, with the same answers', [...still(3), ...still(3, { hand: 2 })], 'taken'],
  ['the next one, a blank apart', still(3, { answers: ONE_BLANK, hand: 2 }), 'taken'],
  ['the next one, after a glimpse of the desk', [{ at: 0 }, {}, {}, ...still(3, { hand: 2 })], 'taken'],
  ['one with too few marks, back in sight', [...still(3), {}, {}, ...still(4, { hand: 0 })], 'asked about'],
])('after a sheet was saved: %s', (_, frames, outcome) => {
  // Without a code or number on either side, the answers, the strokes and the time out of sight
  // have to decide.
  const saved = { answers: SHEET, qrPayload: null, detectedNis: null, strokes: strokesBy(1) };
  // The two templates are judged by different functions, but what happens to a saved sheet must be
  // the same for both.
  for (const templateMode of ['tavinelo_qr', 'external_grid'] as const) {
    const verdicts = run(
      frames.map(frame => ({ answers: SHEET, ...frame })),
      { identifyMode: 'auto_next', templateMode, questionCount: 10 },
      saved,
    );
    // A capture may come at any frame, while a question must still stand at the last one, even
    // after the phone has moved.
    expect(captures(verdicts).includes(true)).toBe(outcome === 'taken');
    expect(verdicts.at(-1)!.isUnclear).toBe(outcome === 'asked about');
    if (outcome !== 'left') expect(verdicts.at(-1)!.statusText).not.toContain('Sudah disimpan');
  }
});

it('asks once about a saved sheet with too few marks, until it moves', () => {
  // With no strokes to compare, `lyingAt` is what keeps the sheet recognised.
  const saved = { answers: SHEET, qrPayload: null, detectedNis: null, strokes: {}, lyingAt: cornersAt(0) };
  // The remembered place follows each 9 px step. The jump from 36 back to 0 is too far, and three
  // still frames later the question comes.
  const drifting = [0, 9, 18, 27, 36].map(at => ({ at, answers: SHEET, hand: 0 }));
  const verdicts = run(
    [...drifting, ...still(3, { answers: SHEET, hand: 0 })],
    { identifyMode: 'auto_next' },
    saved,
  );
  expect(verdicts.map(({ isUnclear }) => isUnclear)).toEqual([...Array(7).fill(false), true]);
  expect(captures(verdicts)).not.toContain(true);
});

it.each<[string, AnswerMap]>([
  ['answers of its own', { ...SHEET, 1: 'C' }],
  ['the same answers', SHEET],
])('names the next sheet of a pile, with %s, by its own code alone', (_, answers) => {
  const saved = {
    answers: SHEET,
    qrPayload: parseSheetQr('LJK|u1|1001'),
    detectedNis: '1001',
    strokes: strokesBy(1),
  };
  const lying = still(3, { answers: SHEET, code: 'LJK|u1|1001' });
  // The code 1001 is young enough to be kept, but it must be dropped once another sheet replaces
  // the saved one in the same place.
  expect(captures(run([...lying, ...still(6, { answers, hand: 2 })], {}, saved))).not.toContain(true);
  const next = still(6, { answers, code: 'LJK|u1|1002', hand: 2 });
  const taken = run([...lying, ...next], {}, saved).find(({ capture }) => capture);
  expect(taken?.statusText).toContain('QR: 1002');
});

it('waits until the hand has left the sheet, and takes nothing for blank that it covered', () => {
  const covered = still(5, { answers: { 1: 'A' }, hidden: [2, 3, 4, 7] });
  const verdicts = run([...covered, ...still(3)], { identifyMode: 'auto_next' });
  expect(verdicts[4]!.statusText).toBe('Soal 2–4, 7 tertutup • Angkat tangan');
  // Covered frames don't count towards stillness, so three uncovered ones are needed from the
  // sixth on.
  expect(captures(verdicts)).toEqual([...Array(7).fill(false), true]);
  const { memory } = verdicts.at(-1)!;
  // The fallback is empty: the answer to question 2 can only come from readings made after the
  // hand had left.
  expect(voteAnswers(memory.recentReads, {}, 2)).toEqual({ 1: 'A', 2: 'B' });
});

it('asks for light, not for a hand, where only a shadow ends on a question', () => {
  const verdicts = run(still(5, { answers: { 1: 'A' }, shaded: [2] }), { identifyMode: 'auto_next' });
  expect(verdicts[4]!.statusText).toBe('Soal 2 kena bayangan • Geser lembar');
  expect(captures(verdicts)).not.toContain(true);
});

it('takes no code for a sheet that came to lie exactly where the last one lay', () => {
  // The corners are the same, but no answer agrees, and that alone starts the stillness anew and
  // outdates the code.
  const next = still(4, { answers: { 1: 'D', 2: 'C' } });
  expect(captures(run([{ at: 0, code: 'LJK|u1|1001' }, ...next]))).not.toContain(true);
});

it('drops a code whose reading ends after a capture', () => {
  const memory = freshMemory();
  // Both memories are at frame 0, so the generation alone makes the code late.
  const late = holdQr(nextGeneration(memory), parseSheetQr('LJK|u1|1001'), memory, 0);
  expect(late.heldQr).toBeNull();
});

it('takes a printed grid when three readings agree', () => {
  const answers = Object.fromEntries(Array.from({ length: 20 }, (_, at) => [at + 1, 'A'])) as AnswerMap;
  // Four of twenty differ, which leaves 0.8 alike, below 0.85: the third reading starts a new
  // count instead of completing the old one.
  const other = { ...answers, 1: 'B', 2: 'B', 3: 'B', 4: 'B' } as AnswerMap;
  const grid = { templateMode: 'external_grid' } as const;
  expect(captures(run(still(4, { answers }), grid))).toEqual([false, false, true, false]);
  expect(
    captures(
      run(
        [
          { at: 0, answers },
          { at: 0, answers },
          { at: 0, answers: other },
        ],
        grid,
      ),
    ),
  ).not.toContain(true);
});

// Two equal readings of three win. With three readings and no pair the question stays blank, even
// if the latest has an answer; with two that disagree, the latest decides.
it.each<[AnswerMap[], AnswerMap]>([
  [[{ 1: 'A' }, { 1: 'A' }, { 1: 'B' }], { 1: 'A' }],
  [[{ 1: 'A' }, { 1: 'B' }, { 1: 'C' }], {}],
  [[{ 1: 'A' }, { 1: 'B' }], { 1: 'B' }],
  [[{}, {}, { 1: 'B' }], {}],
])('lets the latest readings vote: %j', (reads, expected) => {
  expect(voteAnswers(reads, reads.at(-1)!, 1)).toEqual(expected);
});
