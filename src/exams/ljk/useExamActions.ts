import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { escapeHtml } from '@/core/lib/html';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { AnswerSheetExam } from './exam';
import {
  createLjkUjian,
  deleteLjkUjian,
  type ExamDraft,
  refreshExams,
  refreshResults,
  saveLjkUjian,
  syncHasilToNilai,
} from './mutations';
import type { ExamResults } from './useResults';

interface ExamActionsOptions {
  teacher: SessionUser;
  exam: AnswerSheetExam | null;
  results: ExamResults;
  /** Makes an exam the chosen one; an empty id stands for the newest. */
  onChoose: (id: string) => void;
  onEvaluation: (name: string) => void;
}

/** What is done with a whole exam, with its questions and reports. */
export function useExamActions({ teacher, exam, results, onChoose, onEvaluation }: ExamActionsOptions) {
  const { id_sekolah, username, nama } = teacher;
  const [isSending, setSending] = useState(false);

  /** Resolves to whether the exam is safe. */
  async function saveExam(draft: ExamDraft, before: AnswerSheetExam | null): Promise<boolean> {
    if (draft.jenis_evaluasi) onEvaluation(draft.jenis_evaluasi);
    try {
      const stored = await (before ? saveLjkUjian(before, draft) : createLjkUjian(draft));
      await refreshExams(id_sekolah, username);
      onChoose(stored.id);
      dialogService.toast(
        'Paket LJK Tersimpan',
        'success',
        `${stored.judul} (${stored.jumlah_soal} soal) siap dipakai.`,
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
    const { isConfirmed } = await dialogService.fire({
      title: 'Hapus Paket Ujian LJK?',
      text: `Paket "${exam.judul}" dan seluruh riwayat hasil scan-nya akan dihapus.`,
      icon: 'warning',
      danger: true,
      showCancelButton: true,
      confirmButtonText: 'Ya, Hapus',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    try {
      await deleteLjkUjian(exam);
      onChoose('');
      await refreshExams(id_sekolah, username);
    } catch (error) {
      void dialogService.fire(
        'Gagal Menghapus',
        messageOf(error) || 'Tidak dapat menghapus paket LJK.',
        'error',
      );
    }
  }

  async function handleKirimNilai() {
    const hasilList = results.gradable;
    if (!exam || hasilList.length === 0) {
      void dialogService.fire(
        'Belum Ada Data Scan',
        'Scan minimal 1 lembar LJK siswa terlebih dahulu.',
        'info',
      );
      return;
    }
    const [mapel, jenis, where] = [exam.mapel, exam.jenis_evaluasi, results.kelasInView].map(
      text => `<b>${escapeHtml(text)}</b>`,
    );
    const { isConfirmed } = await dialogService.fire({
      title: 'Kirim Nilai ke Buku Nilai?',
      html: `Sebanyak <b>${hasilList.length}</b> skor LJK akan dimasukkan ke buku nilai ${mapel} (${jenis}) kelas ${where}.<br><br><small>Nilai otomatis masuk sesuai kelas masing-masing siswa.</small>`,
      icon: 'question',
      showCancelButton: true,
      confirmButtonText: 'Simpan ke Buku Nilai',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    setSending(true);
    try {
      const { syncedCount, offline } = await syncHasilToNilai({ ujian: exam, hasilList, namaGuru: nama });
      await refreshResults(exam);
      dialogService.toast(
        offline ? 'Masuk Antrean Offline' : 'Berhasil Disinkronkan',
        offline ? 'info' : 'success',
        `${syncedCount} nilai siswa telah masuk ke Buku Nilai.`,
      );
    } catch (error) {
      void dialogService.fire(
        'Gagal Sinkron',
        messageOf(error) || 'Tidak dapat menyinkronkan ke tabel nilai.',
        'error',
      );
    } finally {
      setSending(false);
    }
  }

  return { isSending, saveExam, removeExam, handleKirimNilai };
}
