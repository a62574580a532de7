/*
 * Saves, deletes and hands over a whole exam for the screen that shows it, and tells the teacher
 * how each went. Handing over reads exam and results afresh, compares them with the marks in the
 * book of grades, asks the teacher, and only then sends. Saving an exam under another evaluation
 * also reports which marks stayed behind. Failures in these actions end in a dialog instead of
 * reaching the caller.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import { isNetworkError } from '@/core/backend/filters';
import { queryClient } from '@/core/backend/queryClient';
import { escapeHtml } from '@/core/lib/html';
import { messageOf } from '@/core/lib/text';
import { isDemoSession, type SessionUser } from '@/core/session/sessionRecord';
import { marksChanged } from '@/grades/shared/marksChanged';
import { showNumber } from '@/ui/numbers';
import { type AnswerSheetExam, type AnswerSheetResult, evaluationKey, isTrial, scoredAnew } from './exam';
import { type HandOverPlan, planHandOver } from './handOver';
import {
  createLjkUjian,
  deleteLjkUjian,
  EXAM_GONE,
  type ExamDraft,
  refreshExams,
  refreshResults,
  saveLjkUjian,
  syncHasilToNilai,
} from './mutations';
import { examMarks, ljkExams, ljkResults } from './queries';
import { buildRoster, resultsByNis } from './roster';
import type { ExamResults } from './useResults';

interface ExamActionsOptions {
  teacher: SessionUser;
  exam: AnswerSheetExam | null;
  results: ExamResults;
  /** Makes an exam the chosen one; an empty id stands for the newest. */
  onChoose: (id: string) => void;
  onEvaluation: (name: string) => void;
}

/** Null where the book of grades can't be asked. */
async function readMarks(exam: AnswerSheetExam, results: readonly AnswerSheetResult[]) {
  // Null means "not known", unlike an empty answer, which would say that the book holds no marks
  // for these students.
  if (!navigator.onLine || isDemoSession()) return null;
  const students = results.map(({ nis }) => nis);
  // Only a network failure counts as not knowing. Other errors go on to the caller: they stop a
  // hand-over, while tellMoved swallows them.
  return queryClient.fetchQuery(examMarks(exam, students)).catch(error => {
    if (isNetworkError(error)) return null;
    throw error;
  });
}

/**
 * Longest run of names in a dialog before the rest are only counted.
 */
const MOST_NAMES = 12;

function listOf(
  heading: string,
  marks: HandOverPlan['foreign'],
  say: (mark: string, score: string) => string,
) {
  if (marks.length === 0) return '';
  const names = marks
    .slice(0, MOST_NAMES)
    .map(
      ({ result, mark }) =>
        `${escapeHtml(result.nama_siswa)} ${say(showNumber(mark), showNumber(result.skor_akhir))}`,
    );
  // Of 15 marks, 12 are named and the last line reads "dan 3 lainnya"; the heading still says 15.
  if (marks.length > MOST_NAMES) names.push(`dan ${marks.length - MOST_NAMES} lainnya`);
  return `<br><br><b>${heading} (${marks.length})</b><br>${names.join('<br>')}`;
}

/** Says what will change in the book of grades. Marks that others have given stay, unless the teacher replaces them. */
async function askToSend(
  exam: AnswerSheetExam,
  kelas: string,
  { added, corrected, foreign }: HandOverPlan,
): Promise<'keep' | 'replace' | null> {
  // These texts go into the dialog as HTML, so they are escaped before the tags are put around
  // them.
  const [mapel, jenis, where] = [exam.mapel, exam.jenis_evaluasi, kelas].map(
    text => `<b>${escapeHtml(text)}</b>`,
  );
  const { isConfirmed, isDenied } = await dialogService.fire({
    title: 'Kirim Nilai ke Buku Nilai?',
    html: [
      `Sebanyak <b>${added.length + corrected.length}</b> skor LJK akan dimasukkan ke buku nilai ${mapel} (${jenis}) kelas ${where}.`,
      listOf('Berubah', corrected, (mark, score) => `${mark} → ${score}`),
      listOf('Diisi lain di buku nilai, dipertahankan', foreign, (mark, score) => `${mark} (LJK ${score})`),
      '<br><br><small>Nilai otomatis masuk sesuai kelas masing-masing siswa.</small>',
    ].join(''),
    icon: 'question',
    confirmButtonText: 'Simpan ke Buku Nilai',
    showDenyButton: foreign.length > 0,
    denyButtonText: 'Ganti Semua',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // The deny button, offered only when foreign marks exist, means replace. Confirming keeps those
  // marks, and cancelling or closing the dialog gives null, which sends nothing.
  if (isDenied) return 'replace';
  return isConfirmed ? 'keep' : null;
}

/**
 * The marks of an exam follow it into another evaluation, but for those that were changed since, or would meet others there.
 * Says how many did, and whose would count twice.
 */
async function tellMoved(before: AnswerSheetExam, exam: AnswerSheetExam, sent: readonly AnswerSheetResult[]) {
  // Without marks handed over earlier, or with the same evaluation key, nothing can have moved,
  // and the book need not be read.
  if (sent.length === 0 || evaluationKey(before) === evaluationKey(exam)) return '';
  void marksChanged(exam.id_sekolah);
  const left = await readMarks(before, sent).catch(() => null);
  if (!left) return '';
  // The marks are read under the old evaluation, so a student still found there was left behind.
  // With 30 sent and 2 found, the dialog names those 2 and the returned text speaks of 28 moved.
  const names = sent.filter(({ nis }) => nis in left).map(({ nama_siswa }) => nama_siswa);
  if (names.length > 0) {
    const more = names.length > MOST_NAMES ? `, dan ${names.length - MOST_NAMES} lainnya` : '';
    // Not awaited, so that saving goes on while the warning is open.
    void dialogService.fire(
      'Sebagian Nilai Tidak Ikut Pindah',
      `Nilai siswa berikut tetap di "${before.jenis_evaluasi}" dan ikut dihitung, karena berbeda dari hasil LJK atau karena "${exam.jenis_evaluasi}" sudah terisi. Periksa di Input Nilai: ${names.slice(0, MOST_NAMES).join(', ')}${more}.`,
      'warning',
    );
  }
  const moved = sent.length - names.length;
  return moved > 0 ? ` ${moved} nilai di buku nilai ikut pindah ke ${exam.jenis_evaluasi}.` : '';
}

/** What is done with a whole exam, with its questions and reports. */
export function useExamActions({ teacher, exam, results, onChoose, onEvaluation }: ExamActionsOptions) {
  const { id_sekolah, username, nama } = teacher;
  const [isSending, setSending] = useState(false);

  /** Resolves to whether the exam is safe. */
  async function saveExam(draft: ExamDraft, before: AnswerSheetExam | null): Promise<boolean> {
    // Passed on before the save, so the evaluation stays chosen even if saving fails.
    if (draft.jenis_evaluasi) onEvaluation(draft.jenis_evaluasi);
    try {
      const stored = await (before ? saveLjkUjian(before, draft) : createLjkUjian(draft));
      // Only results already handed over can have marks in the book that follow the exam.
      const sent = results.results.filter(({ is_synced_nilai }) => is_synced_nilai);
      const moved = before ? await tellMoved(before, stored, sent) : '';
      if (before) void refreshResults(stored);
      // Awaited before the exam is chosen, so that the list is refreshed by the time its id is
      // looked for.
      await refreshExams(id_sekolah, username);
      onChoose(stored.id);
      dialogService.toast(
        'Paket LJK Tersimpan',
        'success',
        `${stored.judul} (${stored.jumlah_soal} soal) siap dipakai.${moved}`,
      );
      return true;
    } catch (error) {
      void dialogService.fire(
        'Gagal Menyimpan',
        messageOf(error) || 'Tidak dapat menyimpan paket LJK.',
        'error',
      );
      return false;
    }
  }

  async function removeExam() {
    if (!exam) return;
    const { length } = results.results;
    const text = `Paket "${exam.judul}" dan seluruh riwayat hasil scan-nya akan dihapus.`;
    const { isConfirmed } = await dialogService.fire({
      title: 'Hapus Paket Ujian LJK?',
      text: length > 0 ? `${text} Saat ini ada ${length} hasil.` : text,
      icon: 'warning',
      danger: true,
      restsOn: [],
      showCancelButton: true,
      confirmButtonText: 'Ya, Hapus',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    try {
      await deleteLjkUjian(exam, length);
      // Here the choice is cleared before the list is refreshed, the reverse of saving: the id of
      // a deleted exam must not stay chosen while the list reloads.
      onChoose('');
      await refreshExams(id_sekolah, username);
    } catch (error) {
      // The deletion failed, so the results are read again and the next attempt starts from the
      // stored ones.
      void refreshResults(exam);
      tellFailure(error, 'Gagal Menghapus', messageOf(error) || 'Tidak dapat menghapus paket LJK.');
    }
  }

  async function handleKirimNilai() {
    const tellNothing = () =>
      void dialogService.fire(
        'Belum Ada Data Scan',
        'Scan minimal 1 lembar LJK siswa terlebih dahulu.',
        'info',
      );
    if (!exam) return tellNothing();
    setSending(true);
    try {
      // The key may have been corrected on another device, or a sheet scanned again, since this list was read.
      const [exams, stored] = await Promise.all([
        queryClient.fetchQuery(ljkExams(id_sekolah, username)),
        queryClient.fetchQuery(ljkResults(exam.id, id_sekolah, username)),
      ]);
      // An exam that is no longer in the fresh list was deleted meanwhile; the error ends up in
      // the dialog below.
      const ujian = exams.find(({ id }) => id === exam.id);
      if (!ujian) throw new Error(EXAM_GONE);
      // Only resultsInView is used, so no students are needed. The class filter goes by the class
      // written in each result, and the scores are worked out anew from the exam just read.
      const { resultsInView } = buildRoster([], scoredAnew(ujian, stored), results.kelas);
      const hasilList = resultsInView.filter(result => !isTrial(result));
      if (hasilList.length === 0) return tellNothing();
      // The plan gets the new scores, the results as they were stored, and the book's marks, or
      // null when these can't be asked.
      const plan = planHandOver(hasilList, resultsByNis(stored), await readMarks(ujian, hasilList));
      const { added, corrected, foreign } = plan;
      // Foreign marks count here too: even if nothing is to be added or corrected, the teacher may
      // still want to replace them.
      if (added.length + corrected.length + foreign.length === 0) {
        dialogService.toast('Buku Nilai Sudah Sesuai', 'success', 'Semua skor LJK sudah ada di buku nilai.');
        return;
      }
      const choice = await askToSend(ujian, results.kelasInView, plan);
      if (!choice) return;
      const others = foreign.map(({ result }) => result);
      // With 10 added, 2 corrected and 3 foreign, 'keep' sends 12 results and lists 3 as kept,
      // while 'replace' sends all 15 and keeps none. The seen marks are those the plan was based
      // on, by nis, for both corrected and foreign ones.
      const { syncedCount, offline } = await syncHasilToNilai({
        ujian,
        hasilList: [
          ...added,
          ...corrected.map(({ result }) => result),
          ...(choice === 'replace' ? others : []),
        ],
        kept: choice === 'keep' ? others : [],
        seen: Object.fromEntries([...corrected, ...foreign].map(({ result, mark }) => [result.nis, [mark]])),
        namaGuru: nama,
      });
      await refreshResults(exam);
      dialogService.toast(
        offline ? 'Masuk Antrean Offline' : 'Berhasil Disinkronkan',
        offline ? 'info' : 'success',
        offline
          ? `${syncedCount} nilai siswa masuk ke Buku Nilai begitu ada koneksi.`
          : `${syncedCount} nilai siswa telah masuk ke Buku Nilai.`,
      );
    } catch (error) {
      void dialogService.fire(
        'Gagal Sinkron',
        messageOf(error) || 'Tidak dapat menyinkronkan ke tabel nilai.',
        'error',
      );
    } finally {
      // Runs on the early returns as well, such as a cancelled question; otherwise isSending would
      // stay true.
      setSending(false);
    }
  }

  return { isSending, saveExam, removeExam, handleKirimNilai };
}
