import { evaluateLayout, type LayoutEvaluation, readNisBubbles, round3 } from './bubbles';
import { buildGreyImage } from './image';
import {
  buildGridLayout,
  buildQrSheetLayout,
  clamp,
  DEFAULT_GRID_CONFIG,
  defaultColumnsFor,
  NIS_BLOCK_LAYOUT,
  overlayGridConfigs,
} from './layout';
import { findCornerMarkers } from './locate';
import { liesOnPrint, unseenQuestions } from './proof';
import { type RingAttempt, type RingAttemptRules, tryRingGrid } from './ringReading';
import { ringFinder } from './rings';
import { scoreAnswers } from './score';
import { LEAST_AGREEMENT } from './settle';
import { questionsUnderSkin } from './skin';
import { expectedGrid, shiftPlacement, snapGrid } from './snap';
import { strokesOf } from './strokes';
import type {
  DetectedLayout,
  GridConfig,
  Pixels,
  ScanOptions,
  SheetCorners,
  SheetExam,
  SheetQrPayload,
  SheetScanResult,
  TemplateMode,
} from './types';

/** Where the printed grid may be when a snapped one lies beside it, in letters and rows. */
const NEIGHBOURS = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

/** What a reading stands on. */
interface Structure {
  found: boolean;
  corners: SheetCorners;
  stability: number;
  mode: TemplateMode;
  /** The shape that was read. */
  columns: number;
  rows: number;
  expectedColumns: number;
  expectedRows: number;
  evaluation: LayoutEvaluation;
  ringUsed: boolean;
  switched: boolean;
}

type PaperNotes = Pick<RingAttempt, 'detectedOptions' | 'mismatchCols' | 'mismatchRows'>;

/** Reads one picture of an answer sheet. Never fails: what wasn't found or isn't sure stands in the result. */
export function scanAnswerSheet(
  pixels: Pixels,
  exam: SheetExam,
  templateMode: TemplateMode,
  gridOverrides: Partial<GridConfig> | null = null,
  qrPayload: SheetQrPayload | null = null,
  { allowRelaxed = true, allowSnap = true }: ScanOptions = {},
): SheetScanResult {
  const image = buildGreyImage(pixels);
  const questionCount = exam.jumlah_soal;
  const optionCount = exam.opsi_jawaban;
  const chosen = overlayGridConfigs(exam.grid_config as Partial<GridConfig> | null, gridOverrides);

  const usualColumns = defaultColumnsFor(questionCount);
  const usualRows = Math.ceil(questionCount / usualColumns);
  const columns = clamp(chosen.columns || usualColumns, 1, 5);
  const rows = Math.max(1, chosen.rowsPerCol || Math.ceil(questionCount / columns));
  const config: GridConfig = { ...DEFAULT_GRID_CONFIG, ...chosen, columns, rowsPerCol: rows, optionCount };
  const smart = config.smartDetect !== false;
  const sheetNis = qrPayload?.nis?.trim();
  const qrNis = sheetNis && sheetNis.toUpperCase() !== 'BLANK' ? sheetNis : null;
  const notes: PaperNotes = {};

  /** Nothing else that seems to fit such a sheet can be right. */
  let isUpsideDown = false;
  const findRings = ringFinder(pixels);
  const ringGrid = (columns: number, rowsPerCol: number) => {
    const rules: RingAttemptRules = {
      questionCount,
      optionCount,
      columns,
      rowsPerCol,
      threshold: config.threshold,
      smart,
      allowRelaxed,
    };
    const { reading, isReversed, ...paper } = tryRingGrid(findRings, image, rules);
    isUpsideDown ||= isReversed === true;
    Object.assign(notes, paper);
    return reading;
  };

  const snappedGrid = (adaptive: boolean) => {
    const place = allowSnap ? snapGrid : expectedGrid;
    const { corners, columns, rowsPerCol, placement, snapped } = place(image, questionCount, config);
    const rules = {
      questionCount,
      columns,
      rowsPerCol,
      external: true,
      threshold: config.threshold,
      adaptive,
    };
    const read = (letters: number, rows: number) => {
      const shifted = shiftPlacement(placement, columns, rowsPerCol, optionCount, letters, rows);
      const layout = buildGridLayout(questionCount, columns, rowsPerCol, optionCount, shifted);
      const evaluation = evaluateLayout(image, corners, layout, rules);
      const { answers, overlayBubbles: bubbles, radius } = evaluation;
      return { evaluation, isProven: liesOnPrint(image, { bubbles, answers, rowsPerCol, radius }) };
    };
    const first = read(0, 0);
    const proven =
      first.isProven || !snapped
        ? first
        : NEIGHBOURS.map(([letters, rows]) => read(letters, rows)).find(({ isProven }) => isProven);
    const { evaluation, isProven } = proven ?? first;
    evaluation.geometryValid &&= isProven && !isUpsideDown;
    return { snapped, corners, columns, rows: rowsPerCol, evaluation };
  };

  const expectedColumns = Math.min(columns, questionCount);
  const structure = templateMode === 'tavinelo_qr' ? readOwnSheet() : readPrintedGrid();
  const { evaluation, mode, rows: rowsPerCol } = structure;
  const isPlaced = structure.found && evaluation.geometryValid;
  // Marks read beside their places are worse than none: people would save them.
  if (!isPlaced) Object.assign(evaluation, { answers: {}, answeredQuestions: 0 });
  const { answers, overlayBubbles: bubbles, radius } = evaluation;

  let detectedNis = qrNis;
  if (!qrNis && structure.found && config.enableNisBubbles && config.nisDigits > 0) {
    const block =
      mode === 'tavinelo_qr'
        ? NIS_BLOCK_LAYOUT
        : {
            digits: config.nisDigits,
            left: config.nisRoiLeft,
            top: config.nisRoiTop,
            width: config.nisRoiWidth,
            height: config.nisRoiHeight,
          };
    detectedNis = readNisBubbles(image, evaluation, block, config.nisDigits);
  }

  const grid = { bubbles, answers, rowsPerCol, radius };
  const underSkin = isPlaced ? questionsUnderSkin(image, pixels, grid) : [];
  // A dark finger looks like a mark, and beside a light one another letter may seem to be it.
  for (const number of underSkin) delete answers[number];
  const unseen = isPlaced ? unseenQuestions(image, grid) : { hiddenQuestions: [], shadedQuestions: [] };
  const score = scoreAnswers(answers, exam);
  for (const detail of score.details)
    detail.fillScores = evaluation.fillScoreMap[detail.questionNumber] ?? {};
  return {
    ...score,
    cornersFound: structure.found,
    corners: structure.corners,
    stabilityScore: structure.stability,
    qrPayload,
    detectedNis,
    answers,
    ...unseen,
    hiddenQuestions: [...new Set([...underSkin, ...unseen.hiddenQuestions])],
    strokes: strokesOf(image, grid),
    overlayBubbles: bubbles,
    detectedLayout: describe(structure, notes, questionCount, optionCount, smart),
  };

  /** The system's own sheet by its corner squares; when they fail, the answers may still stand there as a grid. */
  function readOwnSheet(): Structure {
    const read = (corners: SheetCorners, alternative = false) =>
      evaluateLayout(image, corners, buildQrSheetLayout(questionCount, optionCount, alternative), {
        questionCount,
        columns: usualColumns,
        rowsPerCol: usualRows,
        external: false,
        threshold: clamp(chosen.threshold ?? 0.22, 0.1, 0.45),
        adaptive: smart,
      });
    const locateSheetCorners = (relaxed: boolean) => {
      const squares = findCornerMarkers(image, relaxed);
      const evaluation = read(squares.corners);
      return { ...squares, evaluation, found: squares.found && evaluation.agreement >= LEAST_AGREEMENT };
    };
    let located = locateSheetCorners(false);
    // Four other things may stand like a sheet's corners while a far, small one is overlooked.
    if (!located.found && allowRelaxed) located = locateSheetCorners(true);
    const { corners, confidence, found } = located;
    let { evaluation } = located;
    const { verifiedQuestions: verified, answeredQuestions: answered, matchedColumns: matched } = evaluation;
    if (found && (verified < Math.ceil(0.9 * questionCount) || answered < Math.ceil(0.85 * questionCount))) {
      const other = read(corners, true);
      const hasMoreAnswers =
        other.answeredQuestions >= answered + Math.max(2, Math.ceil(0.1 * questionCount)) &&
        other.verifiedQuestions >= verified;
      const fitsBetter =
        other.verifiedQuestions >= verified + 3 &&
        other.matchedColumns >= matched &&
        other.answeredQuestions >= answered;
      if (other.agreement > evaluation.agreement && (hasMoreAnswers || fitsBetter)) evaluation = other;
    }
    const own: Structure = {
      found,
      corners,
      stability: found ? confidence : 0,
      mode: 'tavinelo_qr',
      columns: usualColumns,
      rows: usualRows,
      expectedColumns,
      expectedRows: rows,
      evaluation,
      ringUsed: false,
      switched: false,
    };
    const answers = evaluation.answeredQuestions;
    const layoutOk =
      found &&
      evaluation.matchedColumns >= Math.max(1, Math.ceil(0.75 * usualColumns)) &&
      evaluation.verifiedQuestions >= Math.max(3, Math.ceil(0.55 * questionCount));
    const isDoubtful = !found || (!qrNis && !layoutOk && answers < Math.ceil(0.5 * questionCount));
    return (smart && isDoubtful && readOwnSheetAsGrid(own, answers)) || own;
  }

  function readOwnSheetAsGrid(own: Structure, answers: number): Structure | null {
    const needed = qrNis
      ? Math.max(answers + Math.max(3, Math.floor(0.15 * questionCount)), Math.floor(0.6 * questionCount))
      : own.found
        ? Math.max(answers + 2, Math.floor(0.35 * questionCount))
        : Math.max(3, Math.floor(0.3 * questionCount));
    const switched = { found: true, mode: 'external_grid', switched: true } as const;
    const shapes = [[expectedColumns, rows]];
    if (usualColumns !== expectedColumns || usualRows !== rows) shapes.push([usualColumns, usualRows]);
    for (const [columns, rows] of shapes) {
      const ring = ringGrid(columns!, rows!);
      if (!ring) continue;
      const { answeredQualityValid, answeredQuestions } = ring.evaluation;
      if (
        !answeredQualityValid ||
        answeredQuestions < (own.found ? Math.max(answers + 1, Math.min(needed, 3)) : 1)
      )
        break;
      return {
        ...own,
        ...switched,
        corners: ring.corners,
        stability: 0.96,
        columns: ring.grid.printedCols,
        rows: ring.grid.printedRows,
        expectedColumns: Math.min(columns!, questionCount),
        expectedRows: rows!,
        evaluation: ring.evaluation,
        ringUsed: true,
      };
    }
    const { snapped, ...grid } = snappedGrid(true);
    if (!snapped || grid.evaluation.answeredQuestions < needed) return null;
    return { ...own, ...switched, ...grid, stability: 0.94 };
  }

  function readPrintedGrid(): Structure {
    const common = { mode: 'external_grid', expectedColumns, expectedRows: rows, switched: false } as const;
    const ring = ringGrid(columns, rows);
    if (ring)
      return {
        ...common,
        found: true,
        corners: ring.corners,
        stability: 0.97,
        columns: ring.grid.printedCols,
        rows: ring.grid.printedRows,
        evaluation: ring.evaluation,
        ringUsed: true,
      };
    const { snapped, ...grid } = snappedGrid(smart);
    return { ...common, ...grid, found: snapped, stability: snapped ? 0.96 : 0.5, ringUsed: false };
  }
}

/** Decides whether the recognised structure can be trusted. */
function describe(
  structure: Structure,
  notes: PaperNotes,
  questionCount: number,
  optionCount: number,
  smart: boolean,
): DetectedLayout {
  const { evaluation, columns, rows, expectedColumns, expectedRows, ringUsed, switched } = structure;
  const { matchedColumns, verifiedQuestions, answeredQuestions } = evaluation;
  const isOwn = structure.mode === 'tavinelo_qr';
  const share = (part: number) => Math.max(3, Math.ceil(part * questionCount));

  let fits: boolean;
  if (isOwn)
    fits =
      matchedColumns >= Math.max(1, Math.ceil(0.75 * columns)) &&
      verifiedQuestions >= share(0.55) &&
      answeredQuestions >= 1;
  else {
    const needed = Math.min(expectedColumns, Math.ceil(questionCount / Math.max(1, rows)));
    const is4x13 =
      smart &&
      questionCount >= 36 &&
      questionCount <= 49 &&
      expectedColumns === 4 &&
      columns === 4 &&
      rows === 13;
    fits =
      matchedColumns >= needed &&
      (columns === expectedColumns || columns === needed) &&
      (rows === expectedRows || (ringUsed && smart && rows >= expectedRows) || is4x13) &&
      (notes.detectedOptions ?? 0) <= optionCount &&
      verifiedQuestions >= share(ringUsed ? 0.55 : 0.72) &&
      answeredQuestions >= Math.min(3, Math.max(1, Math.floor(0.12 * questionCount)));
  }
  return {
    columns,
    rowsPerCol: rows,
    adaptiveThreshold: round3(evaluation.effectiveThreshold),
    expectedColumns: isOwn ? columns : expectedColumns,
    expectedRowsPerCol: expectedRows,
    matchedColumns,
    verifiedQuestions,
    answeredQuestions,
    structureLocked:
      structure.found &&
      evaluation.geometryValid &&
      evaluation.answeredQualityValid &&
      structure.stability >= 0.72 &&
      fits,
    ...(switched && { autoSwitchedFromQr: true }),
    ...(ringUsed && { ringGridUsed: true }),
    ...notes,
  };
}
