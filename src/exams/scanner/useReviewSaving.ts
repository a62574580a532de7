import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { showNumber } from '@/ui/numbers';
import { isTrial } from '../ljk/exam';
import type { Review } from './review';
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
  const { identifyMode, workingUjian } = settings;
  const [isSaving, setSaving] = useState(false);
  const [savedCount, setSavedCount] = useState(0);
  const [lastSaveMessage, setLastSaveMessage] = useState('');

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
          `${student.nama} • Skor ${showNumber(stored.skor_akhir)} (${stored.jumlah_benar}B/${stored.jumlah_salah}S)`,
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

  return { isSaving, savedCount, lastSaveMessage, confirmAndSave };
}

export function warnAboutStudent(unknownNis: string | null) {
  void dialogService.fire(
    'Siswa Belum Dipilih',
    `${unknownNis ? `NIS ${unknownNis} pada lembar ini tidak ada di daftar siswa. ` : ''}Pilih nama siswa target terlebih dahulu sebelum menyimpan hasil scan.`,
    'warning',
  );
}
