import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  beginFrame,
  FIRST_FRAME_MS,
  FRAME_WIDTH,
  type FrameMemory,
  freshMemory,
  holdQr,
  judgeFrame,
  nextFrameDelay,
  nextGeneration,
  type SavedSheet,
  voteAnswers,
} from '../engine/frameLoop';
import { frameOf, isFrame } from '../engine/pictures';
import { type FrameImage, ReaderMissing, type SheetReader } from '../engine/reader';
import type { SheetScanResult } from '../engine/types';
import { drawScanOverlay } from './drawings';
import { shrunk, sizeOfVideo } from './pictures';
import { showWholePicture } from './sheetCamera';
import { codeOfSheet, headOf, type SheetCodeReader, sheetQr } from './sheetCode';
import type { ScanQueue } from './useScanQueue';
import type { ScanSettings } from './useScanSettings';

const CODE_PACE_MS = 420;
/** Without a connection what reads codes or sheets may be missing. */
const RETRY_MS = 10_000;
/** The whole picture: the code is the smallest thing on a sheet. */
const CODE_SIDE = 1920;
/** Faster than that nobody reads. */
const STATUS_PACE_MS = 330;

export interface LiveState {
  text: string;
  /** Towards taking the sheet, 0 to 100. */
  progress: number;
  isForeign: boolean;
  /** May be the next sheet, or the one that was saved last. */
  isUnclear: boolean;
}

const LOOKING: LiveState = {
  text: 'Arahkan kamera ke lembar LJK...',
  progress: 0,
  isForeign: false,
  isUnclear: false,
};

/** What reads pictures beside the page. */
export interface Engine {
  reader: SheetReader;
  codes: SheetCodeReader;
}

/** Frames are read at one width, whatever the camera gives. */
const frameSize = ({ width, height }: { width: number; height: number }) => {
  const scale = Math.min(1, FRAME_WIDTH / width);
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
};

interface LiveFramesOptions {
  engine: RefObject<Engine | null>;
  settings: ScanSettings;
  queue: ScanQueue;
  autoLock: boolean;
  /** Somebody whose sheet was refused: it isn't taken again by itself. */
  unknownNis: string | null;
  /** False while a sheet is looked at, or a still picture is read. */
  isLive: boolean;
  /** A sheet has been lying still and is taken. */
  onSheet: (reading: SheetScanResult, method: string, image: FrameImage) => void;
}

/** Reads the camera's pictures one after the other, and says what is missing until a sheet can be taken. */
export function useLiveFrames({
  engine,
  settings,
  queue,
  autoLock,
  unknownNis,
  isLive,
  onSheet,
}: LiveFramesOptions) {
  const { templateMode, identifyMode, gridConfig, questionCount, workingUjian } = settings;
  const [video, setVideo] = useState<HTMLVideoElement | null>(null);
  const newestVideo = useRef<HTMLVideoElement | null>(null);
  const [live, setLive] = useState(LOOKING);
  const [isCodeless, setCodeless] = useState(false);
  const overlay = useRef<HTMLCanvasElement>(null);
  const memory = useRef<FrameMemory>(freshMemory());
  const pausedUntil = useRef(0);
  const codeAt = useRef(0);
  const isCodeSought = useRef(false);
  /** The sheet's head and the whole picture take turns: the corners may be something else's. */
  const isHeadSeen = useRef(false);
  const statusAt = useRef(0);
  const unclear = useRef<SheetScanResult | null>(null);

  /**
   * Nothing that is still being read counts any more, and no sheet is taken by itself for a while. The saved one stays
   * known: it may still lie there after a setting was changed or a picture taken by hand.
   */
  function startOver(holdMs = 0, saved: SavedSheet | null = memory.current.saved) {
    memory.current = nextGeneration(memory.current, saved);
    engine.current?.reader.forget();
    if (holdMs > 0) pausedUntil.current = Date.now() + holdMs;
    setLive(LOOKING);
    // What was drawn belongs to the sheet before.
    if (overlay.current) overlay.current.width = 0;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: pictures read with other settings are out of date
  useEffect(() => startOver(), [templateMode, identifyMode, gridConfig, workingUjian]);

  function show(next: LiveState) {
    const now = Date.now();
    // After a sheet was taken the ring rests, even if it still lies there.
    const rested = now < pausedUntil.current ? { ...next, progress: 0 } : next;
    setLive(before => {
      const isNewKind = before.isForeign !== rested.isForeign || before.isUnclear !== rested.isUnclear;
      const keepsText = before.text !== rested.text && !isNewKind && now - statusAt.current < STATUS_PACE_MS;
      if (!keepsText && before.text !== rested.text) statusAt.current = now;
      const shown = keepsText ? { ...rested, text: before.text } : rested;
      return shown.text === before.text && shown.progress === before.progress && !isNewKind ? before : shown;
    });
  }

  async function decodeFrameQr(picture: HTMLVideoElement) {
    if (isCodeSought.current || Date.now() - codeAt.current < CODE_PACE_MS) return;
    isCodeSought.current = true;
    codeAt.current = Date.now();
    const from = memory.current;
    try {
      const size = sizeOfVideo(picture);
      const sheet = from.corners;
      const isWhole = !sheet || isHeadSeen.current;
      isHeadSeen.current = !isWhole;
      const scale = size.width / frameSize(size).width;
      const seen = isWhole
        ? (frameOf(picture) ?? shrunk(picture, size, CODE_SIDE))
        : await createImageBitmap(picture, ...headOf(sheet, scale));
      const codes = await engine.current!.codes.read(seen);
      setCodeless(codes === null);
      if (!codes) {
        codeAt.current = Date.now() + RETRY_MS;
        return;
      }
      // By now the sheet has been found in the frames since.
      const text = codeOfSheet(codes, isWhole ? memory.current.corners : null, frameSize(size));
      memory.current = holdQr(memory.current, sheetQr(workingUjian.id_sekolah, text), from, Date.now());
    } finally {
      isCodeSought.current = false;
    }
  }

  const readFrame = useEffectEvent(async (picture: HTMLVideoElement, isOver: () => boolean) => {
    const size = sizeOfVideo(picture);
    if (picture.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || size.width === 0) return;
    const begun = beginFrame(memory.current, Date.now());
    memory.current = begun.memory;
    const { width, height } = frameSize(size);
    const frame = frameOf(picture) ?? shrunk(picture, size, Math.max(width, height));
    // After the frame: the camera goes on, and a code from before it may be that of the sheet before.
    if (templateMode === 'tavinelo_qr' && identifyMode === 'qr_auto')
      decodeFrameQr(picture).catch(error => console.warn('Kode pada lembar tidak dapat dicari:', error));
    const answer = await engine.current!.reader.readFrame(frame, {
      exam: workingUjian,
      templateMode,
      gridConfig,
      qrPayload: begun.qrPayload,
      options: begun.options,
    });
    if (!answer) return;
    const { reading, image } = answer;
    const release = () => 'close' in image && image.close();
    if (isOver()) return release();
    const verdict = judgeFrame(
      memory.current,
      reading,
      {
        templateMode,
        identifyMode,
        autoLock: autoLock && queue.isKnown,
        ujianId: workingUjian.id,
        questionCount,
        optionCount: settings.optionCount,
        gridConfig,
        captureCooldownUntil: pausedUntil.current,
        unknownNis,
      },
      Date.now(),
    );
    memory.current = verdict.memory;
    if (overlay.current)
      drawScanOverlay(overlay.current, { width, height }, reading, {
        templateMode,
        gridConfig,
        questionCount,
      });
    const { statusText: text, lockProgress: progress, isForeign, isUnclear } = verdict;
    show({ text, progress, isForeign, isUnclear });
    if (isUnclear) unclear.current = reading;
    if (verdict.capture) {
      const answers = voteAnswers(verdict.memory.recentReads, reading.answers, questionCount);
      const kept = isFrame(image) ? shrunk(image, size, Math.max(width, height)) : image;
      onSheet({ ...reading, answers }, verdict.capture, kept);
      if (kept === image) return;
    }
    release();
  });

  useEffect(() => {
    if (!video || !isLive) return;
    let isStopped = false;
    let timer = setTimeout(scanFrameLoop, FIRST_FRAME_MS);
    async function scanFrameLoop() {
      const started = performance.now();
      let isMissing = false;
      await readFrame(video!, () => isStopped).catch(error => {
        console.warn('Gambar kamera tidak terbaca:', error);
        isMissing = error instanceof ReaderMissing;
        if (isMissing) setLive({ ...LOOKING, text: error.message });
      });
      const delay = isMissing ? RETRY_MS : nextFrameDelay(performance.now() - started);
      if (!isStopped) timer = setTimeout(scanFrameLoop, delay);
    }
    return () => {
      isStopped = true;
      clearTimeout(timer);
    };
  }, [video, isLive]);

  async function takeVideo(next: HTMLVideoElement | null) {
    newestVideo.current = next;
    if (next) await showWholePicture(next);
    if (newestVideo.current === next) setVideo(next);
  }

  /** Somebody has said whether the sheet in doubt is the saved one. */
  function settleDoubt(isSaved: boolean) {
    const sheet = unclear.current;
    startOver(0, isSaved && sheet ? { ...sheet, lyingAt: sheet.corners } : null);
  }

  return { video, takeVideo, overlay, live, isCodeless, startOver, settleDoubt };
}
