import type { IdentifyMode } from './attribution';
import { distance } from './locate';
import { isSamePencil } from './strokes';
import type {
  Answer,
  AnswerMap,
  GridConfig,
  ScanOptions,
  SheetCorners,
  SheetQrPayload,
  SheetScanResult,
  TemplateMode,
} from './types';

/** What the live scanner remembers from frame to frame. Plain data: every step returns a new one. */
export interface FrameMemory {
  /** Raised by every capture and reset; what was started before it is out of date. */
  scanGeneration: number;
  frameCounter: number;
  /** The sheet has been lying still since this frame. */
  stillSince: number;
  stableFrames: number;
  corners: SheetCorners | null;
  previousGridAnswers: AnswerMap;
  /** Answers of the latest stable frames, three at most, for the vote. */
  recentReads: readonly AnswerMap[];
  heldQr: { payload: SheetQrPayload; frame: number; readAt: number } | null;
  gridFound: boolean;
  saved: SavedSheet | null;
  /** The frame before showed that sheet. */
  isSavedInSight: boolean;
  /** The frame before showed no sheet. */
  isEmpty: boolean;
  /** When a sheet was last in sight; null before the first frame. */
  seenAt: number | null;
  /** Since the last one was saved, there was none for as long as it takes to change sheets. */
  wasGone: boolean;
  /** A frame since the sheet has been lying still may have shown the saved one. */
  isDoubtful: boolean;
  /** Somebody is being asked whose sheet this is. */
  isUnclear: boolean;
}

/** The sheet that was saved last: while it still lies there, it must not become the next student's. */
export interface SavedSheet
  extends Pick<SheetScanResult, 'answers' | 'qrPayload' | 'detectedNis' | 'strokes'> {
  /** Where somebody has said that it still lies: until it moves, they aren't asked again. */
  lyingAt?: SheetCorners;
}

export function freshMemory(scanGeneration = 0, saved: SavedSheet | null = null): FrameMemory {
  return {
    scanGeneration,
    frameCounter: 0,
    stillSince: 0,
    stableFrames: 0,
    corners: null,
    previousGridAnswers: {},
    recentReads: [],
    heldQr: null,
    gridFound: false,
    saved,
    isSavedInSight: false,
    isEmpty: false,
    seenAt: null,
    wasGone: false,
    isDoubtful: false,
    isUnclear: false,
  };
}

/** After a capture or a reset: nothing that is still under way may count any more. */
export const nextGeneration = ({ scanGeneration }: FrameMemory, saved: SavedSheet | null = null) =>
  freshMemory(scanGeneration + 1, saved);

export const FRAME_WIDTH = 880;
export const FIRST_FRAME_MS = 90;
const QR_LIFE_MS = 4000;
const QR_LIFE_WITHOUT_SHEET_MS = 1500;
/** Movement of a corner between two frames, in pixels, from which on a sheet counts as moved. */
const MOVED = 20;
const STABLE_FRAMES = 3;
/** Nobody changes sheets in less; a picture may fail for a moment. */
const CHANGE_MS = 500;
/** A marked number that isn't read by then was left incomplete. */
const PATIENT_FRAMES = 8;

const isNear = (a: SheetCorners, b: SheetCorners) =>
  (['tl', 'tr', 'bl', 'br'] as const).every(at => distance(a[at], b[at]) < MOVED);

/** Whether two readings are of one sheet, but for a mark or two in doubt. */
function isAlike(a: AnswerMap, b: AnswerMap): boolean {
  const same = Object.entries(a).filter(([number, answer]) => b[number] === answer).length;
  return same >= 0.85 * Math.max(Object.keys(a).length, Object.keys(b).length);
}

/**
 * Whether this is the sheet that was saved last, or the next one; null when nobody can know. A phone in a hand moves, and
 * one frame locates the sheet by its squares, the next by its grid: only what stands on it tells. Another letter anywhere
 * makes it another student's, and so do the same letters from another pencil.
 */
function isSavedSheet({ saved, heldQr, wasGone }: FrameMemory, reading: SheetScanResult): boolean | null {
  const { answers, corners, detectedNis } = reading;
  if (!saved || (heldQr && saved.qrPayload && heldQr.payload.raw !== saved.qrPayload.raw)) return false;
  if (detectedNis && saved.detectedNis && detectedNis !== saved.detectedNis) return false;
  const isLetter = (answer?: Answer) => answer && answer !== 'DOUBLE';
  const isOther = Object.entries(answers).some(([number, answer]) => {
    const before = saved.answers[number];
    return isLetter(answer) && isLetter(before) && answer !== before;
  });
  if (isOther || !isAlike(saved.answers, answers)) return false;
  const isSame = isSamePencil(saved, reading);
  if (isSame === false) return false;
  if (heldQr?.payload.nis && saved.qrPayload) return true;
  // What went away and came back may be either, however much it looks like the saved one.
  if (wasGone) return null;
  return isSame ?? ((saved.lyingAt && isNear(saved.lyingAt, corners)) || null);
}

/** The next sheet of a pile may lie exactly where the saved one lay: that one's code must not name it. */
function withoutSavedCode(memory: FrameMemory, isSaved: boolean | null): FrameMemory {
  const { isSavedInSight, saved, heldQr, frameCounter } = memory;
  if (!isSavedInSight || isSaved !== false || (heldQr && heldQr.payload.raw !== saved?.qrPayload?.raw))
    return memory;
  return { ...memory, heldQr: null, stillSince: frameCounter };
}

/** A slow device gets fewer frames instead of a queue of them. */
export const nextFrameDelay = (tookMs: number) => Math.min(260, 80 + Math.round(tookMs));

/**
 * Begins a frame: what to read it with. The slow searches run on every third one while there is no sheet; but that the
 * saved one is gone must be certain at once, for the next may lie there a moment later.
 */
export function beginFrame(
  memory: FrameMemory,
  now: number,
): { memory: FrameMemory; qrPayload: SheetQrPayload | null; options: ScanOptions } {
  const heldQr = memory.heldQr && now - memory.heldQr.readAt <= QR_LIFE_MS ? memory.heldQr : null;
  const isThorough = memory.frameCounter % 3 === 0 || (memory.saved !== null && !memory.isEmpty);
  return {
    memory: { ...memory, frameCounter: memory.frameCounter + 1, heldQr },
    qrPayload: heldQr?.payload ?? null,
    options: { allowRelaxed: isThorough, allowSnap: isThorough || memory.gridFound },
  };
}

/** Keeps a code read from a frame, unless the scanner or the sheet has moved on since. */
export function holdQr(
  memory: FrameMemory,
  payload: SheetQrPayload | null,
  from: Pick<FrameMemory, 'scanGeneration' | 'frameCounter'>,
  now: number,
): FrameMemory {
  if (!payload || from.scanGeneration !== memory.scanGeneration || from.frameCounter < memory.stillSince)
    return memory;
  return { ...memory, heldQr: { payload, frame: from.frameCounter, readAt: now } };
}

export interface FrameSettings {
  templateMode: TemplateMode;
  identifyMode: IdentifyMode;
  /** Capture by itself. */
  autoLock: boolean;
  ujianId: string;
  questionCount: number;
  optionCount: number;
  gridConfig: GridConfig;
  /** No capture by itself before this moment. */
  captureCooldownUntil: number;
  /** The sheet of a student nobody knows: it was refused once and isn't taken again by itself. */
  unknownNis: string | null;
}

export interface FrameVerdict {
  memory: FrameMemory;
  statusText: string;
  /** 0 to 100. */
  lockProgress: number;
  /** The sheet belongs to another exam. */
  isForeign: boolean;
  /** Take this frame now, and store it with this method. */
  capture: 'auto_camera' | 'auto_grid' | 'auto_smart_grid' | null;
  /** It would be taken, but may be the sheet that was saved last: somebody has to say whose it is. */
  isUnclear: boolean;
}

type SheetVerdict = Omit<FrameVerdict, 'isUnclear'>;

/** Decides after each frame what the teacher reads and whether the sheet is taken. */
export function judgeFrame(
  memory: FrameMemory,
  reading: SheetScanResult,
  settings: FrameSettings,
  now: number,
): FrameVerdict {
  const isGrid =
    settings.templateMode === 'external_grid' || reading.detectedLayout.autoSwitchedFromQr === true;
  const { heldQr } = memory;
  const isQrStale = !reading.cornersFound && heldQr && now - heldQr.readAt > QR_LIFE_WITHOUT_SHEET_MS;
  const kept: FrameMemory = {
    ...memory,
    heldQr: isQrStale ? null : heldQr,
    gridFound: isGrid && reading.cornersFound,
    seenAt: reading.cornersFound ? now : (memory.seenAt ?? now),
    wasGone: memory.wasGone || (memory.isEmpty && now - (memory.seenAt ?? now) >= CHANGE_MS),
    isEmpty: !reading.cornersFound,
  };
  const isSaved = reading.cornersFound && isSavedSheet(kept, reading);
  const judge = isGrid ? judgeGrid : judgeOwnSheet;
  const verdict = judge(
    { ...withoutSavedCode(kept, isSaved), isSavedInSight: isSaved === true },
    reading,
    settings,
    now,
  );
  const { hiddenQuestions: hidden, shadedQuestions: shaded } = reading;
  const isSeen = hidden.length + shaded.length === 0;
  if (verdict.isForeign || (!isSaved && isSeen)) {
    const isSameRun = verdict.memory.stableFrames > 1 || verdict.capture !== null;
    // A name that is read meanwhile settles it.
    const isDoubtful = isSaved === null || (memory.isDoubtful && isSameRun && reading.detectedNis === null);
    // Whoever is about to answer moves the phone.
    const isUnclear = isDoubtful && (verdict.capture !== null || (memory.isUnclear && isSaved === null));
    return {
      ...verdict,
      memory: {
        ...verdict.memory,
        isDoubtful,
        isUnclear,
        ...(isUnclear && { stableFrames: STABLE_FRAMES }),
      },
      ...(isUnclear && { statusText: 'Lembar siapa ini?', lockProgress: SEEN_PROGRESS, capture: null }),
      isUnclear,
    };
  }
  const isRecognised = verdict.lockProgress > SEEN_PROGRESS;
  const obstacle =
    hidden.length > 0
      ? `Soal ${spokenNumbers(hidden)} tertutup • Angkat tangan`
      : `Soal ${spokenNumbers(shaded)} kena bayangan • Geser lembar`;
  return {
    ...verdict,
    // Nothing of this may vote later: what is covered would count as blank.
    memory: {
      ...verdict.memory,
      stableFrames: 0,
      recentReads: [],
      isDoubtful: false,
      isUnclear: false,
      // The phone moves on over it: the latest look is the one to compare with.
      saved: isSaved && isSeen ? seenAgain(kept.saved!, reading) : kept.saved,
    },
    isUnclear: false,
    statusText: isSaved ? SAVED_TEXT : isRecognised ? obstacle : verdict.statusText,
    lockProgress: 0,
    capture: null,
  };
}

const seenAgain = (saved: SavedSheet, { strokes, corners }: SheetScanResult): SavedSheet => ({
  ...saved,
  strokes,
  ...(saved.lyingAt && { lyingAt: corners }),
});

const SAVED_TEXT = 'Sudah disimpan • Letakkan berikutnya';
/** A sheet is there, but not yet to be read. */
const SEEN_PROGRESS = 25;

/** "3–5, 9" */
export function spokenNumbers(numbers: readonly number[]): string {
  const runs: number[][] = [];
  for (const number of [...numbers].sort((a, b) => a - b)) {
    const run = runs.at(-1);
    if (run?.at(-1) === number - 1) run.push(number);
    else runs.push([number]);
  }
  return runs.map(run => (run.length > 1 ? `${run[0]}–${run.at(-1)}` : run[0])).join(', ');
}

/** The code read from this very sheet, since it has been lying still; that of the one before must not name it. */
function codeOf(memory: FrameMemory, stillSince: number, { qrPayload }: SheetScanResult) {
  const heldQr = memory.heldQr && memory.heldQr.frame >= stillSince ? memory.heldQr : null;
  return { heldQr, qr: heldQr && qrPayload?.raw === heldQr.payload.raw ? heldQr.payload : null };
}

/** Whether all is read that may tell whose sheet it is; if nothing does, somebody is asked. */
function isNamed(
  qr: SheetQrPayload | null,
  { detectedNis }: SheetScanResult,
  stableFrames: number,
  { templateMode, identifyMode, unknownNis }: FrameSettings,
): boolean {
  if (unknownNis !== null && unknownNis === (qr?.nis ?? detectedNis)) return false;
  if (identifyMode === 'nis_bubbles') return detectedNis !== null || stableFrames >= PATIENT_FRAMES;
  return templateMode !== 'tavinelo_qr' || identifyMode !== 'qr_auto' || qr !== null;
}

const FOREIGN = {
  statusText: 'QR milik paket ujian lain • Ganti paket ujian atau pastikan lembar benar',
  lockProgress: 0,
  isForeign: true,
  capture: null,
};

const progressOf = (frames: number) => Math.min(100, Math.round((frames / STABLE_FRAMES) * 100));

function judgeOwnSheet(
  memory: FrameMemory,
  reading: SheetScanResult,
  settings: FrameSettings,
  now: number,
): SheetVerdict {
  const { gridConfig, questionCount } = settings;
  const { corners, detectedLayout: layout } = reading;
  if (!reading.cornersFound) {
    const columns = Math.min(gridConfig.columns, questionCount);
    return {
      memory: { ...memory, stableFrames: 0, corners: null, recentReads: [] },
      statusText: gridConfig.smartDetect
        ? `Mencari LJK ${columns} kolom × ${questionCount} soal...`
        : 'Mencari 4 kotak hitam sudut LJK...',
      lockProgress: 0,
      isForeign: false,
      capture: null,
    };
  }

  const before = memory.corners;
  const lastRead = memory.recentReads.at(-1);
  // The next sheet of a pile may lie exactly where this one lay.
  const isStill =
    before !== null && isNear(before, corners) && (!lastRead || isAlike(lastRead, reading.answers));
  const stillSince = isStill ? memory.stillSince : memory.frameCounter;
  const { heldQr, qr } = codeOf(memory, stillSince, reading);
  const next: FrameMemory = {
    ...memory,
    corners,
    stillSince,
    heldQr,
    stableFrames: isStill ? memory.stableFrames + 1 : 1,
    recentReads: [...(isStill ? memory.recentReads : []), reading.answers].slice(-3),
  };

  if (qr?.ujianId && qr.ujianId !== settings.ujianId)
    return { ...FOREIGN, memory: { ...next, stableFrames: 0, recentReads: [] } };

  const { matchedColumns: matched, expectedColumns: expected, verifiedQuestions: verified } = layout;
  const found = `${matched}/${expected} kolom`;
  const isAcceptable =
    layout.structureLocked ||
    (Boolean(qr?.nis) && matched >= Math.max(1, Math.ceil(expected * 0.5)) && reading.stabilityScore >= 0.72);
  if (!isAcceptable)
    return {
      memory: { ...next, stableFrames: Math.min(next.stableFrames, 1) },
      statusText: `Sudut ditemukan • Verifikasi ${found} (${verified}/${questionCount} soal)...`,
      lockProgress: SEEN_PROGRESS,
      isForeign: false,
      capture: null,
    };

  const isReady = isNamed(qr, reading, next.stableFrames, settings);
  const capture =
    settings.autoLock &&
    isReady &&
    next.stableFrames >= STABLE_FRAMES &&
    now >= settings.captureCooldownUntil &&
    layout.answeredQuestions > 0;
  return {
    memory: capture ? { ...next, stableFrames: 0 } : next,
    statusText: `Terkunci ${found} • ${verified}/${questionCount} soal${qr?.nis ? ` • QR: ${qr.nis}` : ''}`,
    // A full ring promises a capture: it waits for the code.
    lockProgress: Math.min(isReady ? 100 : 67, progressOf(next.stableFrames)),
    isForeign: false,
    capture: capture ? 'auto_camera' : null,
  };
}

function judgeGrid(
  memory: FrameMemory,
  reading: SheetScanResult,
  settings: FrameSettings,
  now: number,
): SheetVerdict {
  const { answers, cornersFound, detectedLayout: layout } = reading;
  const answered = Object.keys(answers).length;
  const minimum = Math.max(2, Math.min(8, Math.ceil(settings.questionCount * 0.2)));
  const verdict = { statusText: gridStatus(reading, settings), isForeign: false, capture: null };
  if (!cornersFound || !layout.structureLocked || answered < minimum)
    return {
      ...verdict,
      memory: { ...memory, stableFrames: 0, recentReads: [], previousGridAnswers: answers },
      lockProgress: cornersFound && layout.matchedColumns > 0 ? SEEN_PROGRESS : 0,
    };

  const isSame =
    Object.keys(memory.previousGridAnswers).length >= minimum && isAlike(memory.previousGridAnswers, answers);
  const stillSince = isSame ? memory.stillSince : memory.frameCounter;
  const { heldQr, qr } = codeOf(memory, stillSince, reading);
  if (qr?.ujianId && qr.ujianId !== settings.ujianId)
    return { ...FOREIGN, memory: { ...memory, stillSince, heldQr, stableFrames: 0, recentReads: [] } };
  const stableFrames = isSame ? memory.stableFrames + 1 : 1;
  const isReady = isNamed(qr, reading, stableFrames, settings);
  const capture =
    settings.autoLock && isReady && stableFrames >= STABLE_FRAMES && now >= settings.captureCooldownUntil;
  return {
    ...verdict,
    memory: {
      ...memory,
      stillSince,
      heldQr,
      stableFrames: capture ? 0 : stableFrames,
      recentReads: [...(isSame ? memory.recentReads : []), answers].slice(-3),
      previousGridAnswers: answers,
    },
    lockProgress: Math.min(isReady ? 100 : 67, progressOf(stableFrames)),
    capture: capture ? (layout.autoSwitchedFromQr ? 'auto_smart_grid' : 'auto_grid') : null,
  };
}

function gridStatus(
  { cornersFound, detectedLayout: layout }: SheetScanResult,
  { questionCount, optionCount }: FrameSettings,
): string {
  const { columns, rowsPerCol, expectedColumns, expectedRowsPerCol, detectedOptions } = layout;
  const shape = `${columns}×${rowsPerCol}`;
  const expected = `${expectedColumns}×${expectedRowsPerCol}`;
  const found = `${layout.matchedColumns}/${expectedColumns} kolom • ${layout.verifiedQuestions}/${questionCount} soal`;
  if (layout.structureLocked) return `Terkunci ${shape} (${found})`;
  if (detectedOptions && detectedOptions !== optionCount)
    return `Kertas terdeteksi ${detectedOptions} opsi (Setting: ${optionCount}) • Ubah Opsi Jawaban`;
  if (cornersFound && shape !== expected)
    return `Terdeteksi ${shape} (Setting: ${expected}) • Sesuaikan setting kolom/baris`;
  if (!cornersFound && layout.mismatchCols && layout.mismatchRows)
    return `Terdeteksi grid ${layout.mismatchCols}×${layout.mismatchRows} (Setting: ${expected}) • Sesuaikan Grid`;
  if (cornersFound) return `Menyelaraskan ${shape} (${found})...`;
  return `Arahkan kotak jawaban ${expected} (${questionCount} soal) ke dalam bingkai...`;
}

/** What most of the latest stable frames read. Where three disagree the question stays blank. */
export function voteAnswers(
  recentReads: readonly AnswerMap[],
  answers: AnswerMap,
  questionCount: number,
): AnswerMap {
  const reads = recentReads.slice(-3);
  if (reads.length < 2) return answers;
  const voted: AnswerMap = {};
  for (let number = 1; number <= questionCount; number++) {
    const given = reads.flatMap(read => read[number] ?? []);
    const winner = given.find((answer, at) => given.indexOf(answer) < at);
    const answer = winner ?? (reads.length < 3 ? answers[number] : undefined);
    if (answer) voted[number] = answer;
  }
  return voted;
}
