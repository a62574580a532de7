import type { SheetStudent } from '../engine/attribution';
import { scoreAnswers } from '../engine/score';
import type { AnswerMap } from '../engine/types';
import { type AnswerSheetExam, isTrial } from '../ljk/exam';
import { saveLjkHasil, syncHasilToNilai } from '../ljk/mutations';

interface ScannedSheet {
  ujian: AnswerSheetExam;
  student: SheetStudent;
  answers: AnswerMap;
  method: string;
  autoSyncNilai: boolean;
  namaGuru: string;
  usernameGuru: string;
  /** What the book of grades was known to say of the student. */
  seen: readonly number[];
}

/** Stores what a sheet says, and its score in the book of grades when the teacher wants it there at once. */
export async function saveScanResult({
  ujian,
  student,
  answers,
  method,
  autoSyncNilai,
  namaGuru,
  usernameGuru,
  seen,
}: ScannedSheet) {
  const { benar, salah, kosong, skorAkhir } = scoreAnswers(answers, ujian);
  const stored = await saveLjkHasil(usernameGuru, {
    ujian_id: ujian.id,
    id_sekolah: ujian.id_sekolah,
    nis: student.nis,
    nama_siswa: student.nama,
    kelas: student.kelas || ujian.kelas,
    jawaban_siswa: answers,
    jumlah_benar: benar,
    jumlah_salah: salah,
    jumlah_kosong: kosong,
    skor_akhir: skorAkhir,
    // Only a score that has arrived there counts as handed over.
    is_synced_nilai: false,
    metode_scan: method,
  });
  if (!autoSyncNilai || isTrial(stored)) return { stored, grade: null };
  const { offline } = await syncHasilToNilai({
    ujian,
    hasilList: [stored],
    namaGuru,
    seen: { [student.nis]: seen },
  });
  return { stored, grade: offline ? 'Nilai Menunggu Koneksi' : 'Masuk Buku Nilai' };
}
