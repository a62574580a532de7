/*
 * Runs one scanning session around a single review: while there is none and no still is being
 * read, camera frames count as live. Live frames, captured or uploaded photos, simulations and
 * repeat readings all end in acceptAnalysis, which finds the student, scores the answers and sets
 * the review. Saving or rescanning goes through resetForRescan, which clears the review and so
 * lets the camera go on. The reader and code reader sit in a ref shared with useLiveFrames, and
 * the picture last accepted sits in another for reading it again.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { playScanTone } from '@/core/scanner/signals';
import { matchScannedStudent, type SheetStudent } from '../engine/attribution';
import { getOptionLetters } from '../engine/layout';
import { beforeTurning, rotateCanvasQuarterTurns } from '../engine/orientation';
import { createSheetReader, type FrameAnswer, type FrameImage } from '../engine/reader';
import { scoreAnswers } from '../engine/score';
import { renderSimulatedSheet } from '../engine/simulate';
import type { AnswerMap, OptionLetter, Point, SheetQrPayload, SheetScanResult } from '../engine/types';
import { type AnswerSheetExam, type AnswerSheetResult, TEST_PARTICIPANT } from '../ljk/exam';
import type { examMarks } from '../ljk/queries';
import { buildReviewPreview } from './drawings';
import { pixelsOf, shrunk } from './pictures';
import { type Review, simulatedAnswers, storedReview, toggleCorrection } from './review';
import { codeOfSheet, createSheetCodeReader, headOf, type SeenCode, sheetQr } from './sheetCode';
import { type Engine, useLiveFrames } from './useLiveFrames';
import { useReviewSaving, warnAboutStudent } from './useReviewSaving';
import type { ScanQueue } from './useScanQueue';
import type { ScanSettings } from './useScanSettings';

/** Pauses before the next sheet is taken by itself. */
const AFTER_CAPTURE_MS = 2200;
const AFTER_RESCAN_MS = 700;
/** Photos are large; smaller ones show the code as well. */
const CODE_SIDE = 2400;

export interface ScannerSources {
  ujian: AnswerSheetExam;
  students: readonly SheetStudent[];
  results: readonly AnswerSheetResult[];
  /**
   * The NIS whose stored result opens as the first review. It is looked up on the first render
   * only, and without a match the camera starts straight away.
   */
  startNis: string | null;
  settings: ScanSettings;
  queue: ScanQueue;
  namaGuru: string;
  usernameGuru: string;
  autoLock: boolean;
  autoSyncNilai: boolean;
  /** What the book of grades says; null while no scores go there. */
  marks: ReturnType<typeof examMarks> | null;
  onResultSaved: () => void;
}

/** Takes sheets from the camera, from photos or from nowhere, and keeps the one that is looked at until it is saved. */
export function useScanner(sources: ScannerSources) {
  const { students, results, settings, queue, autoLock } = sources;
  const { templateMode, identifyMode, gridConfig, questionCount, workingUjian } = settings;
  const [review, setReview] = useState<Review | null>(() => {
    const saved = results.find(({ nis }) => nis === sources.startNis);
    return saved ? storedReview(sources.ujian, saved) : null;
  });
  // Pauses the live frames and also locks out a second still while one is being read.
  const [isReading, setReading] = useState(false);
  const [unknownNis, setUnknownNis] = useState<string | null>(null);
  const [savedStudent, setSavedStudent] = useState<SheetStudent | null>(null);

  const engine = useRef<Engine>(null);
  // The accepted picture with its code, which readAgain needs. It stays null for a review opened
  // from a stored result, and a rescan empties it.
  const kept = useRef<{ image: FrameImage; qrPayload: SheetQrPayload | null }>(null);

  // Both readers last as long as the component and are closed with it. Stills and live frames
  // share them through the ref, so neither may close them.
  useEffect(() => {
    const [reader, codes] = [createSheetReader(), createSheetCodeReader()];
    engine.current = { reader, codes };
    return () => {
      reader.close();
      codes.close();
    };
  }, []);

  const { video, takeVideo, overlay, live, isCodeless, startOver, settleDoubt } = useLiveFrames({
    engine,
    settings,
    queue,
    autoLock,
    unknownNis,
    isLive: !review && !isReading,
    onSheet: acceptAnalysis,
  });

  /** Lays a sheet before the teacher, under the name that it belongs to. */
  function acceptAnalysis(
    reading: SheetScanResult,
    method: string,
    image: FrameImage | null,
    given: SheetStudent | null = null,
  ) {
    const { student: matched, unknownNis: nobody } = matchScannedStudent(
      reading,
      identifyMode,
      students,
      results,
      queue.targetStudent,
    );
    // Only when the queue is known and has no students does a sheet go to a test participant. Its
    // number comes from the code, then from the bubbles, then falls back to 1001. An unknown queue
    // gives null, so a list still loading is not taken for an empty one.
    const tried =
      queue.isKnown && queue.queueStudents.length === 0
        ? {
            nis: reading.qrPayload?.nis ?? reading.detectedNis ?? '1001',
            nama: TEST_PARTICIPANT,
            kelas: workingUjian.kelas ?? 'Umum',
          }
        : null;
    // A student handed in by the caller outranks whatever the sheet says; simulations and repeat
    // readings rely on this.
    const student = given ?? matched ?? tried;
    // Comes before the early return below, so the pause also follows a sheet that is turned down.
    startOver(AFTER_CAPTURE_MS);
    // Only methods starting with auto_ stop here. A manual capture or upload with an unknown
    // number goes on to a review whose student is null, which nameStudent can fill.
    if (!student && nobody && method.startsWith('auto_')) {
      // Whoever takes the sheet by hand can still say whose it is.
      setUnknownNis(nobody);
      warnAboutStudent(nobody);
      return;
    }
    // A code without an exam id does not count as foreign. A foreign sheet changes only the tone;
    // its review opens all the same.
    const isForeign = Boolean(reading.qrPayload?.ujianId) && reading.qrPayload!.ujianId !== workingUjian.id;
    playScanTone(!isForeign);
    // The reading keeps the answers as they were read, while the review's own answers field is the
    // one that correct changes.
    const scored = { ...reading, ...scoreAnswers(reading.answers, workingUjian) };
    kept.current = image && { image, qrPayload: reading.qrPayload };
    setReview({
      reading: scored,
      answers: reading.answers,
      student,
      method,
      preview: buildReviewPreview(image, reading, (workingUjian.kunci_jawaban ?? {}) as AnswerMap),
      hasImage: image !== null,
      corrects: null,
    });
  }

  /** The code of the very sheet that was read, if the picture shows it. */
  async function findCode(picture: ImageBitmap, seen: readonly SeenCode[], answer: FrameAnswer<FrameImage>) {
    const { reading, image, turns = 0 } = answer;
    // Without found corners, or when the layout was switched away from the QR one, there is no
    // reliable place to compare codes with, so the choice is made without corners.
    if (!reading.cornersFound || reading.detectedLayout.autoSwitchedFromQr)
      return codeOfSheet(seen, null, picture);
    // The corners are in the pixels of the reader's turned, smaller image and must go back to the
    // original picture. An odd number of quarter turns swaps the sides: a 4000 px wide picture
    // read as 1200 × 1600 after one turn has scale 4000 / 1600 = 2.5.
    const scale = picture.width / (turns % 2 === 0 ? image.width : image.height);
    const place = (corner: Point) => {
      const { x, y } = beforeTurning(corner, image, turns);
      return { x: x * scale, y: y * scale };
    };
    const { tl, tr, bl, br } = reading.corners;
    const corners = { tl: place(tl), tr: place(tr), bl: place(bl), br: place(br) };
    const text = codeOfSheet(seen, corners, picture);
    if (text) return text;
    // Second try, when no code seen in the whole picture fits: only the head of the sheet is cut
    // from the full-size original, so its code is not shrunk along with the rest.
    const head = await createImageBitmap(picture, ...headOf(corners));
    return codeOfSheet((await engine.current!.codes.read(head)) ?? [], null, head);
  }

  /** Reads one picture, whichever way up it was taken, with the code that it shows itself. */
  async function readStill(source: Blob | HTMLVideoElement, method: string) {
    const { reader, codes } = engine.current!;
    startOver();
    // The message thrown here reaches the teacher through the dialog in reading.
    const picture = await createImageBitmap(source).catch(() => {
      throw new Error('File gambar tidak valid');
    });
    try {
      const isOwn = templateMode === 'tavinelo_qr';
      const seen = (isOwn && (await codes.read(shrunk(picture, picture, CODE_SIDE)))) || [];
      // The code is chosen twice. The reader needs a payload before any corners are known, so this
      // first choice uses none; once the corners are there, findCode replaces it before the sheet
      // is accepted.
      const answer = await reader.readFrame(shrunk(picture, picture), {
        exam: workingUjian,
        templateMode,
        gridConfig,
        qrPayload: sheetQr(workingUjian.id_sekolah, codeOfSheet(seen, null, picture)),
        anyWayUp: true,
      });
      if (!answer) return;
      if (isOwn)
        answer.reading.qrPayload = sheetQr(workingUjian.id_sekolah, await findCode(picture, seen, answer));
      acceptAnalysis(answer.reading, method, answer.image);
    } finally {
      // Frees the bitmap on every way out, including an unreadable sheet or an error, so findCode
      // has to be awaited before this.
      picture.close();
    }
  }

  /** Runs while the camera's pictures wait. */
  async function reading(work: () => Promise<void>) {
    if (isReading) return;
    setReading(true);
    try {
      await work();
    } catch (error) {
      void dialogService.fire(
        'Gagal Membaca Foto',
        messageOf(error) || 'Pastikan foto jelas dan tidak blur.',
        'error',
      );
    } finally {
      setReading(false);
    }
  }

  async function captureNow() {
    // Below HAVE_CURRENT_DATA the video has no frame to copy, so createImageBitmap would have
    // nothing to read.
    if (!video || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) {
      void dialogService.fire(
        'Kamera Belum Siap',
        'Aktifkan kamera terlebih dahulu atau gunakan Unggah Foto LJK.',
        'info',
      );
      return;
    }
    await reading(() => readStill(video, 'manual_capture'));
  }

  const readUploadedPhoto = (file: File) => reading(() => readStill(file, 'photo_upload'));

  const runSimulation = () =>
    reading(async () => {
      const student = queue.targetStudent ??
        students[0] ?? { nis: '1001', nama: 'Siswa Simulasi 1', kelas: workingUjian.kelas ?? 'X-1' };
      const answers = simulatedAnswers(
        (workingUjian.kunci_jawaban ?? {}) as AnswerMap,
        questionCount,
        getOptionLetters(settings.optionCount),
      );
      startOver();
      const sheet = await createImageBitmap(renderSimulatedSheet(workingUjian, student, answers));
      const isOwn = templateMode === 'tavinelo_qr';
      // The payload is handed over directly, so a simulation tests the reading of bubbles and not
      // that of the code.
      const answer = await engine.current!.reader.readFrame(sheet, {
        exam: workingUjian,
        templateMode,
        gridConfig,
        qrPayload: isOwn ? { ujianId: workingUjian.id, nis: student.nis, raw: '' } : null,
      });
      if (answer) acceptAnalysis(answer.reading, 'omr_simulation', answer.image, student);
    });

  /** Reads the picture under review again, with the settings as they are now. */
  const readAgain = (isTurned: boolean) =>
    reading(async () => {
      const { image, qrPayload } = kept.current ?? {};
      // Nothing happens for a review opened from a stored result, since no picture was kept.
      if (!image || !review) return;
      startOver();
      // After a turn by hand the reader must take the picture as it stands; with anyWayUp it could
      // choose another direction and undo the turn.
      const answer = await engine.current!.reader.readFrame(
        isTurned ? rotateCanvasQuarterTurns(pixelsOf(image), 1) : image,
        {
          exam: workingUjian,
          templateMode,
          gridConfig,
          qrPayload: templateMode === 'tavinelo_qr' ? qrPayload : null,
          anyWayUp: !isTurned,
        },
      );
      // Method and student carry over, but corrections made by hand do not: acceptAnalysis starts
      // again from the answers just read. It also keeps the image returned here, so a further turn
      // adds to this one.
      if (answer) acceptAnalysis(answer.reading, review.method, answer.image, review.student);
    });

  // Used both for giving up a sheet and after saving it. Only a save records savedStudent and
  // hands the finished reading to startOver; a plain rescan passes undefined.
  function resetForRescan(holdMs: number, isSaved = false) {
    kept.current = null;
    setReview(null);
    if (isSaved && review) setSavedStudent(review.student);
    startOver(holdMs, isSaved && review ? review.reading : undefined);
  }

  const saving = useReviewSaving({ sources, review, resetForRescan });

  return {
    overlay,
    video,
    takeVideo,
    live,
    isCodeless,
    savedStudent,
    settleDoubt,
    review,
    isReading,
    ...saving,
    captureNow,
    readUploadedPhoto,
    runSimulation,
    readAgain,
    rescan: () => resetForRescan(AFTER_RESCAN_MS),
    correct: useCallback(
      (question: number, letter: OptionLetter) =>
        setReview(
          current => current && { ...current, answers: toggleCorrection(current.answers, question, letter) },
        ),
      [],
    ),
    nameStudent: (student: SheetStudent) => setReview(current => current && { ...current, student }),
  };
}

export type Scanner = ReturnType<typeof useScanner>;
