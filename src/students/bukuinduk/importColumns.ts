import type { StudentRow } from '../student';

export const BIRTH_HEADS = [
  'Tanggal Lahir (DD-MM-YYYY / YYYY-MM-DD)',
  'Tanggal Lahir (YYYY-MM-DD)',
  'Tanggal Lahir',
] as const;

/**
 * All that an import takes in: what each column of the template is called, how wide it is, where it goes, and a student who
 * doesn't exist. What is read, compared and stored follows from it.
 */
export const TEMPLATE = [
  { header: 'NIS (Wajib)', width: 15, field: 'nis', example: '12345' },
  { header: 'NISN', width: 15, field: 'nisn', example: '999111000' },
  { header: 'Nama Lengkap (Wajib)', width: 35, field: 'nama', example: 'CONTOH SISWA' },
  { header: 'Kelas (Wajib)', width: 15, field: 'kelas', example: 'X-1' },
  { header: 'Jenis Kelamin (L/P)', width: 20, field: 'jk', example: 'L' },
  { header: 'No. HP', width: 20, field: 'no_hp', example: '081200000000' },
  { header: 'Alamat Domisili', width: 45, field: 'alamat', example: 'Jl. Contoh No. 1, Kota' },
  { header: 'Tempat Lahir', width: 20, field: 'tempat_lahir', example: 'Kota Contoh' },
  { header: BIRTH_HEADS[0], width: 35, field: 'tanggal_lahir', example: '01-01-2010' },
  { header: 'Nama Ayah', width: 25, field: 'nama_ayah', example: 'Nama Ayah' },
  { header: 'Pekerjaan Ayah', width: 20, field: 'pekerjaan_ayah', example: 'PNS' },
  { header: 'Nama Ibu', width: 25, field: 'nama_ibu', example: 'Nama Ibu' },
  { header: 'Pekerjaan Ibu', width: 20, field: 'pekerjaan_ibu', example: 'Guru' },
  { header: 'Agama', width: 15, field: 'agama', example: 'Islam' },
] as const satisfies readonly { header: string; width: number; field: keyof StudentRow; example: string }[];

export type ImportField = (typeof TEMPLATE)[number]['field'];

/** A student in a file, with what the file tells. */
export type ImportRow = { [Field in ImportField]?: string } & Record<'nis' | 'nama' | 'kelas', string>;

/** A student as the school has it. */
export type StoredStudent = Pick<StudentRow, 'id' | 'status' | ImportField> & {
  /** Numbers that the student had before. */
  nis_lama?: readonly string[];
};
