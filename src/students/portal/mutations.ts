import { supabase } from '@/core/backend/client';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { localDate } from '@/core/lib/dates';
import type { Period } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { refreshStudents } from '../refreshStudents';
import type { OpenStudent } from './queries';

type Keyed = 'nilai' | 'absensi' | 'catatan_siswa';

export async function deleteRow(table: Keyed, idSekolah: string, id: string): Promise<void> {
  const reply = await supabase.from(table).delete().match({ id_sekolah: idSekolah, id }).select('id');
  changedRows(reply, 'Data sudah tidak ada atau tidak boleh dihapus.');
  refreshStudents();
}

export async function changeScore(idSekolah: string, id: string, skor: number): Promise<void> {
  const reply = await supabase
    .from('nilai')
    .update({ skor: Math.trunc(skor) })
    .match({ id_sekolah: idSekolah, id })
    .select('id');
  changedRows(reply, 'Gagal menyimpan perubahan');
  refreshStudents();
}

export async function changeAttendance(idSekolah: string, id: string, status: string): Promise<void> {
  const reply = await supabase
    .from('absensi')
    .update({ status })
    .match({ id_sekolah: idSekolah, id })
    .select('id');
  changedRows(reply, 'Status kehadiran tidak dapat diubah.');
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
  period: Period,
  grade: NewGrade,
): Promise<{ id: string; skor: number | null } | null> {
  const { mapel, jenis } = grade;
  const { error } = await supabase.from('nilai').insert({
    ...{ id_sekolah, nis: student.nis, nama: student.nama, kelas: student.kelas, ...period },
    ...{ mapel, jenis, skor: Math.trunc(grade.skor), tanggal: localDate(), nama_guru: nama || null },
  });
  if (error?.code === '23505') {
    const taken = { id_sekolah, nis: student.nis, mapel, jenis, ...period };
    const [stored] = rowsOf(await supabase.from('nilai').select('id,skor').match(taken));
    if (stored) return stored;
  }
  if (error) throw new Error(error.message);
  refreshStudents();
  return null;
}

export async function addNote(
  { id_sekolah, nama }: SessionUser,
  nis: string,
  period: Period,
  note: { jenis: string; catatan: string },
): Promise<void> {
  const { error } = await supabase.from('catatan_siswa').insert({
    ...{ id_sekolah, nis, ...period, ...note },
    ...{ tanggal: localDate(), pelapor: nama || 'Guru' },
    id: `CATATAN_${Date.now()}_${Math.floor(Math.random() * 1000)}`,
  });
  if (error) throw new Error(error.message);
  refreshStudents();
}
