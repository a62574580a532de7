import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { type KehadiranRapor, type KehadiranRow, knownAbsences } from '@/grades/shared/eraportUtils';

/**
 * A student's attendance in a period; undefined where the lessons know nothing of him. Throws when it can't be read: a
 * report card must not print zeros instead.
 */
export async function fetchKehadiranRapor(
  idSekolah: string,
  nis: string,
  semester: string,
  tahunAjaran: string,
): Promise<KehadiranRapor | undefined> {
  const period = { p_id_sekolah: idSekolah, p_tahun_ajaran: tahunAjaran, p_semester: semester, p_nis: [nis] };
  const [student] = rowsOf(await supabase.rpc('presensi_siswa', period, READING));
  if (!student) return undefined;
  const lessons = student.pelajaran as [string | null, string | null, string | null][];
  return knownAbsences(lessons.map(([tanggal, status, mapel]): KehadiranRow => ({ tanggal, status, mapel })));
}
