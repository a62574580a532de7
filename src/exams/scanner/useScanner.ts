import { useCallback, useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { playScanTone } from '@/core/scanner/signals';
import { matchScannedStudent, type SheetStudent } from '../engine/attribution';
import { getOptionLetters } from '../engine/layout';
import { rotateCanvasQuarterTurns } from '../engine/orientation';
import { parseSheetQr } from '../engine/payload';
import { createSheetReader, type FrameImage } from '../engine/reader';
import { scoreAnswers } from '../engine/score';
import { renderSimulatedSheet } from '../engine/simulate';
import type { AnswerMap, OptionLetter, SheetQrPayload, SheetScanResult } from '../engine/types';
import { type AnswerSheetExam, type AnswerSheetResult, isTrial, TEST_PARTICIPANT } from '../ljk/exam';
import { buildReviewPreview } from './drawings';
import { pixelsOf, shrunk, sizeOfVideo } from './pictures';
import { type Review, simulatedAnswers, storedReview, toggleCorrection } from './review';
import { saveScanResult } from './saveScan';
import { codeOfSheet, createSheetCodeReader } from './sheetCode';
import { type Engine, useLiveFrames } from './useLiveFrames';
import type { ScanQueue } from './useScanQueue';
import type { ScanSettings } from './useScanSettings';

/** Pauses before the next sheet is taken by itself. */
const AFTER_CAPTURE_MS = 2200;
const AFTER_SAVE_MS = 1400;
const AFTER_RESCAN_MS = 700;
/** Photos are large; smaller ones show the code as well. */
const CODE_SIDE = 2400;

interface ScannerSources {
  ujian: AnswerSheetExam;
  students: readonly SheetStudent[];
  results: readonly AnswerSheetResult[];
  startNis: string | null;
  settings: ScanSettings;
  queue: ScanQueue;
  namaGuru: string;
  usernameGuru: string;
  autoLock: boolean;
  autoSyncNilai: boolean;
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
  const [isReading, setReading] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [savedCount, setSavedCount] = useState(0);
  const [lastSaveMessage, setLastSaveMessage] = useState('');
  const [unknownNis, setUnknownNis] = useState<string | null>(null);

  const engine = useRef<Engine>(null);
  const kept = useRef<{ image: FrameImage; qrPayload: SheetQrPayload | null }>(null);

  useEffect(() => {
    const [reader, codes] = [createSheetReader(), createSheetCodeReader()];
    engine.current = { reader, codes };
    return () => {
      reader.close();
      codes.close();
    };
  }, []);

  const { video, takeVideo, overlay, live, isCodeless, startOver } = useLiveFrames({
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
    const tried =
      queue.queueStudents.length === 0
        ? {
            nis: reading.qrPayload?.nis ?? reading.detectedNis ?? '1001',
            nama: TEST_PARTICIPANT,
            kelas: workingUjian.kelas ?? 'Umum',
          }
        : null;
    const student = given ?? matched ?? tried;
    startOver(AFTER_CAPTURE_MS);
    if (!student && method.startsWith('auto_')) {
      // Whoever takes the sheet by hand can still say whose it is.
      setUnknownNis(nobody);
      warnAboutStudent(nobody);
      return;
    }
    const isForeign = Boolean(reading.qrPayload?.ujianId) && reading.qrPayload!.ujianId !== workingUjian.id;
    playScanTone(!isForeign);
    const scored = { ...reading, ...scoreAnswers(reading.answers, workingUjian) };
    kept.current = image && { image, qrPayload: reading.qrPayload };
    setReview({
      reading: scored,
      answers: reading.answers,
      student,
      method,
      preview: buildReviewPreview(image, reading, (workingUjian.kunci_jawaban ?? {}) as AnswerMap),
      hasImage: image !== null,
    });
  }

  interface Still {
    source: ImageBitmap | HTMLVideoElement;
    size: { width: number; height: number };
    method: string;
  }

  /** Reads one picture, whichever way up it was taken, with the code that it shows itself. */
  async function readStill({ source, size, method }: Still) {
    const { reader, codes } = engine.current!;
    startOver();
    const isOwn = templateMode === 'tavinelo_qr';
    const seen = (isOwn && (await codes.read(shrunk(source, size, CODE_SIDE)))) || [];
    const answer = await reader.readFrame(shrunk(source, size), {
      exam: workingUjian,
      templateMode,
      gridConfig,
      qrPayload: parseSheetQr(codeOfSheet(seen, null, size)),
      anyWayUp: true,
    });
    if (!answer) return;
    const { reading, image } = answer;
    const isTurned = image.width > image.height !== size.width > size.height;
    if (seen.length > 1 && reading.cornersFound && !isTurned)
      reading.qrPayload = parseSheetQr(codeOfSheet(seen, reading.corners, image));
    acceptAnalysis(reading, method, image);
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
    if (!video || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) {
      void dialogService.fire(
        'Kamera Belum Siap',
        'Aktifkan kamera terlebih dahulu atau gunakan Unggah Foto LJK.',
        'info',
      );
      return;
    }
    await reading(() => readStill({ source: video, size: sizeOfVideo(video), method: 'manual_capture' }));
  }

  const readUploadedPhoto = (file: File) =>
    reading(async () => {
      const photo = await createImageBitmap(file).catch(() => {
        throw new Error('File gambar tidak valid');
      });
      try {
        await readStill({ source: photo, size: photo, method: 'photo_upload' });
      } finally {
        photo.close();
      }
    });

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
      if (!image || !review) return;
      startOver();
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
      if (answer) acceptAnalysis(answer.reading, review.method, answer.image, review.student);
    });

  function resetForRescan(holdMs: number, isSaved = false) {
    kept.current = null;
    setReview(null);
    // Only the camera's own readings can be found again in its picture.
    startOver(holdMs, isSaved && review?.method.startsWith('auto_') ? review.reading : null);
  }

  async function confirmAndSave() {
    if (isSaving || !review) return;
    const { student, reading: read, method } = review;
    if (!student) {
      warnAboutStudent(null);
      return;
    }
    if (read.qrPayload?.ujianId && read.qrPayload.ujianId !== workingUjian.id) {
      const { isConfirmed } = await dialogService.fire({
        title: 'QR Beda Paket Ujian',
        text: 'QR pada lembar ini berasal dari paket ujian lain. Tetap simpan dengan kunci jawaban paket aktif?',
        icon: 'warning',
        showCancelButton: true,
        confirmButtonText: 'Tetap Simpan',
        cancelButtonText: 'Batal',
      });
      if (!isConfirmed) return;
    }
    const before = queue.savedByNis.get(student.nis);
    if (before && !isTrial(before) && isTrial({ metode_scan: method, nama_siswa: student.nama })) {
      void dialogService.fire(
        'Hasil Asli Dipertahankan',
        `${student.nama} sudah memiliki hasil scan. Uji simulasi tidak menggantikannya.`,
        'info',
      );
      resetForRescan(AFTER_SAVE_MS);
      return;
    }
    setSaving(true);
    try {
      const { stored, isGrade } = await saveScanResult({
        ...sources,
        ...review,
        ujian: workingUjian,
        student,
      });
      const next = identifyMode === 'auto_next' ? queue.moveOn(student.nis) : null;
      setLastSaveMessage(
        [
          `${student.nama} • Skor ${stored.skor_akhir} (${stored.jumlah_benar}B/${stored.jumlah_salah}S)`,
          isGrade && 'Masuk Buku Nilai',
          next && `Berikutnya: #${next.position} ${next.student.nama}`,
        ]
          .filter(Boolean)
          .join(' → '),
      );
      setSavedCount(count => count + 1);
      sources.onResultSaved();
      resetForRescan(AFTER_SAVE_MS, true);
    } catch (error) {
      void dialogService.fire(
        'Gagal Menyimpan',
        messageOf(error) || 'Tidak dapat menyimpan hasil LJK.',
        'error',
      );
    } finally {
      setSaving(false);
    }
  }

  return {
    overlay,
    video,
    takeVideo,
    live,
    isCodeless,
    review,
    isReading,
    isSaving,
    savedCount,
    lastSaveMessage,
    captureNow,
    readUploadedPhoto,
    runSimulation,
    readAgain,
    confirmAndSave,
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

function warnAboutStudent(unknownNis: string | null) {
  void dialogService.fire(
    'Siswa Belum Dipilih',
    `${unknownNis ? `NIS ${unknownNis} pada lembar ini tidak ada di daftar siswa. ` : ''}Pilih nama siswa target terlebih dahulu sebelum menyimpan hasil scan.`,
    'warning',
  );
}

export type Scanner = ReturnType<typeof useScanner>;
