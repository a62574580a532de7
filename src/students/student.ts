import type { Database } from '@/core/backend/database.types';
import { gradeOfClass, KINDERGARTEN } from '@/core/lib/classNames';
import { dayKey, todayWib } from '@/core/lib/dates';
import { periodOfMonth } from '@/core/lib/period';
import { readSex, sexWord } from '@/core/lib/students';

export type StudentRow = Database['public']['Tables']['siswa']['Row'];

/** DD-MM-YYYY; "-" for none. A text that is no date stays as it stands. */
export function formatStudentDate(stored: string | null | undefined): string {
  if (!stored) return '-';
  return dayKey(stored)?.split('-').reverse().join('-') ?? stored;
}

const FIRST_GRADES: readonly (number | null)[] = [KINDERGARTEN, 1, 7, 10];

/** The class that took a student in; null where the present one is another, because he has moved up since. */
export function classOfEntry(
  { kelas, tgl_masuk }: Pick<StudentRow, 'kelas' | 'tgl_masuk'>,
  today = todayWib(),
): string | null {
  const entry = dayKey(tgl_masuk);
  const isNew = entry !== null && periodOfMonth(entry).tahun_ajaran === periodOfMonth(today).tahun_ajaran;
  return isNew || FIRST_GRADES.includes(gradeOfClass(kelas)) ? kelas : null;
}

export const sexName = (jk: string | null | undefined): string =>
  readSex(jk) === 'L' ? 'Laki-Laki' : sexWord(jk);

/** For lists. */
export const sexLetter = (jk: string | null | undefined): string => readSex(jk) ?? '-';

type Papers = Pick<
  StudentRow,
  'nisn' | 'alamat' | 'nama_ayah' | 'nama_ibu' | 'foto' | 'berkas_kk' | 'berkas_ijazah' | 'berkas_akta'
>;

/** What the office still has to ask the family for. */
export function listIncompleteStudentData(student: Papers): string[] {
  const wanted: [string, unknown][] = [
    ['NISN', student.nisn],
    ['Alamat Domisili', student.alamat],
    ['Data Orang Tua (Ayah/Ibu)', student.nama_ayah || student.nama_ibu],
    ['Pas Foto', student.foto],
    ['Fotokopi KK', student.berkas_kk],
    ['Ijazah Sebelumnya', student.berkas_ijazah],
    ['Akta Kelahiran', student.berkas_akta],
  ];
  return wanted.flatMap(([name, value]) => (value ? [] : [name]));
}
