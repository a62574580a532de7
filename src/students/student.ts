import type { Database } from '@/core/backend/database.types';
import { dayKey } from '@/core/lib/dates';

export type StudentRow = Database['public']['Tables']['siswa']['Row'];

/** DD-MM-YYYY; "-" for none. A text that is no date stays as it stands. */
export function formatStudentDate(stored: string | null | undefined): string {
  if (!stored) return '-';
  return dayKey(stored)?.split('-').reverse().join('-') ?? stored;
}

/** Older rows and imports hold the whole word. */
export const isBoy = (jk: string | null | undefined): boolean =>
  jk === 'L' || jk?.toLowerCase() === 'laki-laki';

export const sexName = (jk: string | null | undefined): string => (isBoy(jk) ? 'Laki-Laki' : 'Perempuan');

/** For lists: without an entry the letter is that which a save would write. */
export const sexLetter = (jk: string | null | undefined): 'L' | 'P' =>
  jk === 'P' || jk?.toLowerCase() === 'perempuan' ? 'P' : 'L';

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
