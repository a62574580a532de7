/*
 * Writes the portal's marks, attendance and notes. Each write names the school beside the row's
 * id, and changes to a mark or an attendance row also carry the value that was on screen. The
 * steps run in a fixed order: the write is awaited, then parents are notified where that applies,
 * then refreshStudents is called. A failed write throws before the later steps and reaches the
 * caller.
 */
import { supabase } from '@/core/backend/client';
import { notifyParents } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import { deleteRow, type NewEntry, storeRows, updateRow } from '@/core/backend/writes';
import { localDate } from '@/core/lib/dates';
import type { AcademicPeriod } from '@/core/lib/period';
import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { refreshStudents } from '../refreshStudents';
import type { OpenStudent } from './queries';
import type { Attendance, Grade } from './record';

/** Only what was shown goes: a colleague may have corrected it. */
export async function deleteGrade(id_sekolah: string, { id, skor }: Pick<Grade, 'id' | 'skor'>) {
  await deleteRow('nilai', { id_sekolah, id }, { skor });
  refreshStudents();
}

/**
 * Passes the shown status as the condition, as deleteGrade does with the mark. Parents aren't
 * notified of deletions.
 */
export async function deleteAttendance(
  id_sekolah: string,
  { id, status }: Pick<Attendance, 'id' | 'status'>,
) {
  await deleteRow('absensi', { id_sekolah, id }, { status });
  refreshStudents();
}

/**
 * The condition is empty: a note is deleted by its id alone, whatever its text is by now.
 */
export async function deleteNote(id_sekolah: string, id: string) {
  await deleteRow('catatan_siswa', { id_sekolah, id }, {});
  refreshStudents();
}

/** Replaces the mark that was shown, unless a colleague has changed it since. */
export async function changeScore(
  id_sekolah: string,
  { id, skor: shown }: Pick<Grade, 'id' | 'skor'>,
  skor: number,
): Promise<void> {
  // The new mark is cut to a whole number, 79.6 to 79, but `shown` goes in untouched, because it
  // has to equal what is stored.
  await updateRow('nilai', { id_sekolah, id }, { skor: Math.trunc(skor) }, { onlyIf: { skor: shown } });
  // Not awaited, so the refresh doesn't wait for the notification.
  void notifyParents('nilai', [{ id, id_sekolah }], 'UPDATE');
  refreshStudents();
}

export async function changeAttendance(
  id_sekolah: string,
  { id, status: shown }: Pick<Attendance, 'id' | 'status'>,
  status: string,
): Promise<void> {
  await updateRow('absensi', { id_sekolah, id }, { status }, { onlyIf: { status: shown } });
  void notifyParents('absensi', [{ id, id_sekolah }], 'UPDATE');
  refreshStudents();
}

export interface NewGrade {
  mapel: string;
  jenis: string;
  skor: number;
}

/** Stores a mark. When the evaluation has one already nothing changes, and the answer is that mark. */
export async function addGrade(
  { id_sekolah, nama }: SessionUser,
  student: OpenStudent,
  period: AcademicPeriod,
  { id, at }: NewEntry,
  grade: NewGrade,
): Promise<{ id: string; skor: number | null } | null> {
  const { mapel, jenis } = grade;
  const row = {
    id,
    id_sekolah,
    nis: student.nis,
    nama: student.nama,
    kelas: student.kelas,
    ...period,
    mapel,
    jenis,
    skor: Math.trunc(grade.skor),
    tanggal: localDate(at),
    nama_guru: nama || null,
  };
  try {
    await storeRows('nilai', [row]);
  } catch (error) {
    // 23505 is PostgreSQL's code for a broken unique constraint; other errors go straight to the
    // caller.
    if ((error as { code?: string }).code !== '23505') throw error;
    // Searches by the folded subject and evaluation names, so the existing mark is found even when
    // it was spelled differently.
    const place = { kunci_mapel: subjectKey(mapel), kunci_jenis: plain(jenis), ...period };
    const scores = supabase
      .from('nilai')
      .select('id,skor')
      .match({ id_sekolah, nis: student.nis, ...place });
    const [stored] = rowsOf(await scores);
    // With no such mark the conflict lay elsewhere, and the original error is thrown rather than
    // reporting success.
    if (stored) return stored;
    throw error;
  }
  // It may take the place of a deleted one that the family has read.
  void notifyParents('nilai', [{ id, id_sekolah }], 'UPDATE');
  refreshStudents();
  return null;
}

/**
 * The random part, 0 to 999, separates notes made within the same millisecond; it makes a clash
 * unlikely, not impossible.
 */
export const newNoteId = () => `CATATAN_${Date.now()}_${Math.floor(Math.random() * 1000)}`;

export async function addNote(
  { id_sekolah, nama }: SessionUser,
  nis: string,
  period: AcademicPeriod,
  { id, at }: NewEntry,
  note: { jenis: string; catatan: string },
): Promise<void> {
  const row = { id, id_sekolah, nis, ...period, ...note, tanggal: localDate(at), pelapor: nama || 'Guru' };
  await storeRows('catatan_siswa', [row], { isFixed: true });
  refreshStudents();
}
