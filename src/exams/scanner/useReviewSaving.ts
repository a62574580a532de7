/*
 * Takes a reviewed sheet through a fixed row of checks before it is stored: a known student, the
 * right exam, earlier results, doubtful reading, and marks already in the book of grades. A
 * declined question ends the save with nothing written and the review still open. Two answers are
 * kept in refs for the sheets that follow. Only after storing do the queue, the message and the
 * counter move on, and the scanner is reset last.
 */
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { showNumber } from '@/ui/numbers';
import { scoreAnswers } from '../engine/score';
import { type AnswerSheetResult, isTrial } from '../ljk/exam';
import { storedBefore } from '../ljk/queries';
import { doubtAbout, type Review, replacesOther } from './review';
import { saveScanResult } from './saveScan';
import type { ScannerSources } from './useScanner';

/** Pause before the next sheet is taken by itself. */
const AFTER_SAVE_MS = 1400;

interface Reviewed {
  sources: ScannerSources;
  review: Review | null;
  resetForRescan: (holdMs: number, isSaved?: boolean) => void;
}

/** Stores the sheet under review, once it is clear whose it is and that it belongs to this exam. */
export function useReviewSaving({ sources, review, resetForRescan }: Reviewed) {
  const { queue, settings } = sources;
  const { workingUjian } = settings;
  const [isSaving, setSaving] = useState(false);
  const [savedCount, setSavedCount] = useState(0);
  const [lastSaveMessage, setLastSaveMessage] = useState('');
  /** Asked once for the pile: a class may have marks under this evaluation already. */
  const replacesMarks = useRef<boolean | null>(null);
  /** Likewise, where the results can't be read: a room without a connection, and an exam made elsewhere. */
  const replacesUnseen = useRef(false);

  async function confirmAndSave() {
    if (isSaving || !review) return;
    setSaving(true);
    try {
      // A declined question returns normally, so only a thrown error reaches the dialog below.
      await save(review);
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

  async function save(review: Review) {
    const { student, reading: read, method } = review;
    if (!student) {
      warnAboutStudent(null);
      return;
    }
    // A code without an exam id, or no code at all, passes without a question.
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
    const isTried = isTrial({ metode_scan: method, nama_siswa: student.nama });
    // For a trial no marks are handed in, as saveScanResult never passes a trial on to the book.
    const stored = await storedBefore(
      workingUjian,
      sources.usernameGuru,
      student.nis,
      isTried ? null : sources.marks,
    );
    if (!stored.isKnown) {
      // Only a yes is remembered. After a no the ref stays false, so the next sheet whose earlier
      // result can't be read asks again.
      replacesUnseen.current ||= await askAboutUnseen();
      if (!replacesUnseen.current) return;
    }
    const { result: before, mark } = stored;
    // A trial may replace another trial, but never a real result. The scanner is reset here
    // although nothing was stored, and the queue stays where it is.
    if (before && !isTrial(before) && isTried) {
      void dialogService.fire(
        'Hasil Asli Dipertahankan',
        `${student.nama} sudah memiliki hasil scan. Uji simulasi tidak menggantikannya.`,
        'info',
      );
      resetForRescan(AFTER_SAVE_MS);
      return;
    }
    const doubt = doubtAbout(review);
    if (doubt && !isTried && !(await askAboutDoubt(doubt))) return;
    const score = scoreAnswers(review.answers, workingUjian).skorAkhir;
    // An earlier trial gives way to a real sheet without a question.
    if (before && !isTrial(before) && replacesOther(review, before) && !(await askToReplace(before, score)))
      return;
    let { autoSyncNilai } = sources;
    // A mark equal to the score handed over earlier came from a scan, so it may be replaced
    // unasked. With 70 sent and 70 in the book, a new 80 goes through; had the book been changed
    // to 75, the question comes.
    const sent = before?.is_synced_nilai ? Number(before.skor_akhir) : null;
    if (mark !== undefined && mark !== score && mark !== sent) {
      // Null means undecided: cancelling ends this save, and the next conflict asks again. True
      // and false both stay, and they override the sync setting only for sheets with such a
      // conflict. On false the result is still stored, but its score isn't sent to the book.
      replacesMarks.current ??= await askAboutMarks(student.nama, mark, score);
      if (replacesMarks.current === null) return;
      autoSyncNilai = replacesMarks.current;
    }
    // The named fields must follow the spreads, or the sync setting from the sources would win
    // over the choice made above.
    const { stored: saved, grade } = await saveScanResult({
      ...sources,
      ...review,
      ujian: workingUjian,
      student,
      autoSyncNilai,
      seen: [mark, sent].flatMap(known => known ?? []),
    });
    // Reached only once storing has succeeded, so a failed save leaves the same student in turn.
    // The answer is null when sheets don't come in order or the list holds a single student, and
    // the message then leaves that part out.
    const next = queue.moveOn(student.nis);
    setLastSaveMessage(
      [
        `${student.nama} • Skor ${showNumber(saved.skor_akhir)} (${saved.jumlah_benar}B/${saved.jumlah_salah}S)`,
        grade,
        next && `Berikutnya: #${next.position} ${next.student.nama}`,
      ]
        .filter(Boolean)
        .join(' → '),
    );
    setSavedCount(count => count + 1);
    sources.onResultSaved();
    resetForRescan(AFTER_SAVE_MS, true);
  }

  return { isSaving, savedCount, lastSaveMessage, confirmAndSave };
}

async function askAboutDoubt(text: string): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Simpan Bacaan Ini?',
    text,
    confirmButtonText: 'Sudah Cocok, Simpan',
    showCancelButton: true,
    cancelButtonText: 'Periksa Lagi',
  });
  return isConfirmed;
}

async function askAboutUnseen(): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Hasil Sebelumnya Belum Terbaca',
    text: 'Jika siswa sudah punya hasil di paket ini, lembar yang Anda simpan menggantikannya. Pilihan Anda berlaku sampai scanner ditutup.',
    confirmButtonText: 'Tetap Simpan',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

async function askToReplace(before: AnswerSheetResult, score: number): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Ganti Hasil Sebelumnya?',
    text: `${before.nama_siswa} sudah punya hasil dengan jawaban lain: skor ${showNumber(before.skor_akhir)}. Lembar ini: skor ${showNumber(score)}.`,
    confirmButtonText: 'Ya, Ganti',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

async function askAboutMarks(name: string, mark: number, score: number): Promise<boolean | null> {
  const { isConfirmed, isDenied } = await dialogService.fire({
    icon: 'warning',
    title: 'Ganti Nilai di Buku Nilai?',
    text: `Buku nilai sudah berisi ${showNumber(mark)} untuk ${name}; lembar ini ${showNumber(score)}. Pilihan Anda berlaku untuk semua lembar sampai scanner ditutup.`,
    confirmButtonText: 'Ya, Ganti',
    showDenyButton: true,
    denyButtonText: 'Pertahankan Nilai Buku',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // Three outcomes: true replaces the mark, false keeps the book's, and null is a cancelled
  // dialog, which must stay distinct from false because the caller stores false for the pile.
  return isConfirmed || (isDenied ? false : null);
}

/**
 * Doesn't wait for the dialog to close. With a number the text first says that it isn't on the
 * list; null leaves that sentence out.
 */
export function warnAboutStudent(unknownNis: string | null) {
  void dialogService.fire(
    'Siswa Belum Dipilih',
    `${unknownNis ? `NIS ${unknownNis} pada lembar ini tidak ada di daftar siswa. ` : ''}Pilih nama siswa target terlebih dahulu sebelum menyimpan hasil scan.`,
    'warning',
  );
}
