/*
 * Checks the decisions around scanning a sheet with plain data and no camera: how a grid is laid
 * out, which code names which sheet, when the user must be asked, and how answers are corrected or
 * simulated. The tests hand small literals straight to the functions and compare what comes back.
 * Only the one about former numbers needs shared state, which it puts into the query cache first.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { DEFAULT_GRID_CONFIG } from '../engine/layout';
import { parseSheetQr } from '../engine/payload';
import type { AnswerMap } from '../engine/types';
import { questionMap, relaidGrid, suitsLandscape } from './gridShape';
import { doubtAbout, type Review, replacesOther, simulatedAnswers, toggleCorrection } from './review';
import { codeOfSheet, sheetQr } from './sheetCode';

const grid = (columns: number, rowsPerCol: number) => ({ ...DEFAULT_GRID_CONFIG, columns, rowsPerCol });

// Each expected grid has room for its count. 25 questions take 2×13 with 26 places, while 45 stay
// on 4×13 although 52 places are more than they need.
test.each([
  [20, [4, 10], [2, 10]],
  [25, [4, 10], [2, 13]],
  [30, [3, 10], [3, 10]],
  [30, [4, 10], [4, 8]],
  [45, [4, 13], [4, 13]],
  [45, [4, 10], [4, 12]],
  [7, [2, 10], [1, 7]],
])('%i questions on a grid of %j take %j', (count, [from, high], [columns, rowsPerCol]) => {
  expect(relaidGrid(grid(from!, high!), count)).toMatchObject({ columns, rowsPerCol });
});

// The places listed end at whichever is smaller, count or capacity: 50 questions in 4×10 stop at
// 40 under a warning, and in 4×13 the last column ends at 50 instead of 52. A column without
// questions is left out, as K3 is for 20 questions in 3×10.
test.each([
  [40, 4, 10, 'Peta 40 soal (4×10)', 'K1: 1–10 • K2: 11–20 • K3: 21–30 • K4: 31–40'],
  [50, 4, 10, 'Kapasitas 40 < 50 soal!', 'K1: 1–10 • K2: 11–20 • K3: 21–30 • K4: 31–40'],
  [50, 4, 13, 'Peta 50 soal (4×13, kapasitas 52)', 'K1: 1–13 • K2: 14–26 • K3: 27–39 • K4: 40–50'],
  [20, 3, 10, 'Peta 20 soal (3×10, kapasitas 30)', 'K1: 1–10 • K2: 11–20'],
])('%i questions in %i × %i: %s', (count, columns, rowsPerCol, heading, places) => {
  expect(questionMap({ columns, rowsPerCol }, count)).toMatchObject({ heading, columns: places });
});

test('of two sheets that are not cut apart yet, each is named by its own code', () => {
  const codes = [
    { text: 'lower', x: 0.85, y: 0.6 },
    { text: 'upper', x: 0.85, y: 0.1 },
  ];
  // Codes lie in fractions and corners in pixels, so the size joins them: 0.1 × 1000 puts the
  // upper code at y 100, within 40 to 480, and 0.6 puts the lower one at 600, within 540 to 980.
  const size = { width: 800, height: 1000 };
  const sheet = (top: number) => ({
    tl: { x: 50, y: top },
    tr: { x: 750, y: top },
    bl: { x: 50, y: top + 440 },
    br: { x: 750, y: top + 440 },
  });
  expect(codeOfSheet(codes, sheet(40), size)).toBe('upper');
  expect(codeOfSheet(codes, sheet(540), size)).toBe('lower');
  // A lone code still has to lie between the corners. Without corners a lone code is accepted, but
  // two are not.
  expect(codeOfSheet(codes.slice(0, 1), sheet(40), size)).toBeNull();
  expect(codeOfSheet(codes, null, size)).toBeNull();
  expect(codeOfSheet(codes.slice(0, 1), null, size)).toBe('lower');
});

test('a sheet that was printed under a former number is still its student’s', () => {
  // The renumbering is looked up under the school's id, so the 'A' in this key must match the one
  // given to sheetQr.
  queryClient.setQueryData(['nis_berganti', 'A'], [{ lama: '101', baru: '104' }]);
  expect(['101', '102', 'BLANK'].map(nis => sheetQr('A', `LJK|E1|${nis}`)?.nis)).toEqual([
    '104',
    '102',
    null,
  ]);
  expect(sheetQr('A', null)).toBeNull();
});

test('only a wide grid asks for the phone on its side', () => {
  expect(suitsLandscape('external_grid', grid(4, 10))).toBe(true);
  expect(suitsLandscape('external_grid', grid(2, 25))).toBe(false);
  expect(suitsLandscape('tavinelo_qr', grid(4, 10))).toBe(false);
});

test.each([
  ['another sheet', { 1: 'B' }, null, true],
  ['the same sheet again', { 1: 'C' }, null, false],
  ['a correction', { 1: 'A' }, '7', false],
  ['a correction of what another device has corrected since', { 1: 'B' }, '7', true],
  ['a correction that was given to somebody else', { 1: 'A' }, '8', true],
])('asks before %s takes the place of a result: %#', (_, jawaban_siswa, corrects, asks) => {
  // The cast lets a partial review through, so a further field read by replacesOther would be
  // undefined here.
  const review = { answers: { 1: 'C' }, reading: { answers: { 1: 'A' } }, corrects } as unknown as Review;
  expect(replacesOther(review, { nis: '7', jawaban_siswa })).toBe(asks);
});

test.each([
  ['a sheet under its own name', 'LJK|u1|7', [], null],
  ['a sheet out of turn', 'LJK|u1|8', [], 'NIS 8'],
  ['a spare sheet', 'LJK|u1|BLANK', [], null],
  ['a code in the book beside it', 'https://buku.example', [], null],
  ['a thumb on the answers', 'LJK|u1|7', [3, 4], 'Soal 3–4'],
])('%s is saved unasked only where nothing is in doubt', (_, code, hiddenQuestions, doubt) => {
  const reading = {
    qrPayload: parseSheetQr(code),
    hiddenQuestions,
    shadedQuestions: [],
    detectedLayout: { structureLocked: true },
  };
  const student = { nis: '7', nama: 'Ani', kelas: 'X-1' };
  const text = doubtAbout({ reading, answers: {}, student } as unknown as Review);
  // A missing text where doubt is expected gives undefined, which fails against true.
  expect(doubt ? text?.includes(doubt) : text === null).toBe(true);
});

test('a tap corrects an answer, a second one takes it away', () => {
  const answers: AnswerMap = { 1: 'A', 2: 'DOUBLE' };
  expect(toggleCorrection(answers, 1, 'A')).toEqual({ 2: 'DOUBLE' });
  expect(toggleCorrection(answers, 2, 'C')).toEqual({ 1: 'A', 2: 'C' });
  // The input must stay as it was, since corrections return a new map.
  expect(answers).toEqual({ 1: 'A', 2: 'DOUBLE' });
});

test('a tried-out sheet is wrong on every fifth question', () => {
  const key = Object.fromEntries(Array.from({ length: 20 }, (_, at) => [at + 1, 'D']));
  const answers = simulatedAnswers(key, 20, ['A', 'B', 'C', 'D']);
  const wrong = Object.entries(answers).filter(([, letter]) => letter !== 'D');
  expect(wrong).toEqual([5, 10, 15, 20].map(number => [String(number), 'A']));
});
