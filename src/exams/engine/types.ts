import type { Strokes } from './strokes';

/** The system's own sheet with four corner squares, or an answer grid printed by somebody else. */
export type TemplateMode = 'tavinelo_qr' | 'external_grid';

export type OptionLetter = 'A' | 'B' | 'C' | 'D' | 'E';
export type Answer = OptionLetter | 'DOUBLE';
/** By question number, "1", "2", …; a blank question has no entry. */
export type AnswerMap = Record<string, Answer>;

/** How an answer grid is arranged and where a picture is expected to show it (fractions of the picture). */
export interface GridConfig {
  columns: number;
  /** 0: as many as the questions need. */
  rowsPerCol: number;
  optionCount: number;
  roiLeft: number;
  roiTop: number;
  roiWidth: number;
  roiHeight: number;
  /** How dark a bubble must be to count as marked, 0 to 1. */
  threshold: number;
  enableNisBubbles: boolean;
  nisDigits: number;
  nisRoiLeft: number;
  nisRoiTop: number;
  nisRoiWidth: number;
  nisRoiHeight: number;
  /** Adapts thresholds and shapes to the picture; off: only what is configured. */
  smartDetect: boolean;
}

/** What the engine reads of an exam; a row of `ljk_ujian` fits. */
export interface SheetExam {
  jumlah_soal: number;
  opsi_jawaban: number;
  /** A stored `GridConfig`, whole or in part. */
  grid_config?: unknown;
  /** A stored `AnswerMap`. */
  kunci_jawaban?: unknown;
  bobot_benar?: number | string | null;
  bobot_salah?: number | string | null;
  bobot_kosong?: number | string | null;
  skala_maksimal?: number | string | null;
}

/** What a sheet's QR code says. */
export interface SheetQrPayload {
  ujianId: string | null;
  nis: string | null;
  raw: string;
}

/** A picture as `getImageData` gives it: RGBA, top row first. */
export interface Pixels {
  width: number;
  height: number;
  data: Uint8ClampedArray<ArrayBuffer>;
}

export interface Point {
  x: number;
  y: number;
}

export interface SheetCorners {
  tl: Point;
  tr: Point;
  bl: Point;
  br: Point;
}

/** How dark each option of a question is, 0 to 1. */
export type FillScores = Partial<Record<OptionLetter, number>>;

export interface OverlayBubble extends Point {
  questionNumber: number;
  option: OptionLetter;
}

export interface QuestionDetail {
  questionNumber: number;
  selected: Answer | null;
  keyAnswer: OptionLetter | null;
  isCorrect: boolean;
  fillScores: FillScores;
}

export interface ScoreResult {
  details: QuestionDetail[];
  benar: number;
  salah: number;
  kosong: number;
  skorAkhir: number;
}

export interface DetectedLayout {
  columns: number;
  rowsPerCol: number;
  adaptiveThreshold: number;
  expectedColumns: number;
  expectedRowsPerCol: number;
  matchedColumns: number;
  verifiedQuestions: number;
  answeredQuestions: number;
  /** The printed structure was recognised beyond doubt: only then may a sheet be taken without a person. */
  structureLocked: boolean;
  autoSwitchedFromQr?: true;
  ringGridUsed?: true;
  /** The paper shows another number of options than the exam has. */
  detectedOptions?: number;
  /** The paper shows a grid of another shape. */
  mismatchCols?: number;
  mismatchRows?: number;
}

export interface SheetScanResult extends ScoreResult {
  cornersFound: boolean;
  /** In pixels of the picture that was read. */
  corners: SheetCorners;
  stabilityScore: number;
  qrPayload: SheetQrPayload | null;
  detectedNis: string | null;
  answers: AnswerMap;
  /** Without an answer, but something lies over their bubbles: they aren't blank, they are unread. */
  hiddenQuestions: number[];
  /** Likewise, where the edge of a hard shadow runs. */
  shadedQuestions: number[];
  strokes: Strokes;
  overlayBubbles: OverlayBubble[];
  detectedLayout: DetectedLayout;
}

export interface ScanOptions {
  /** Search a second time with weaker demands when nothing was found. Default true. */
  allowRelaxed?: boolean;
  /** Try to lay a grid over marks without recognisable rings, by far the slowest way. Default true. */
  allowSnap?: boolean;
}
