/*
 * Defines the columns an export can have and how each gets its cell from a student. One table is
 * the source of the names, their type and their order, so a new column is added there alone.
 */
import { readSex } from '@/core/lib/students';
import { formatStudentDate } from '../student';
import type { readForExport } from './queries';

/**
 * Follows the query's result, so a field dropped there fails to compile here.
 */
export type ExportStudent = Awaited<ReturnType<typeof readForExport>>[number];

/**
 * The order of the keys is the order of the columns in the file.
 */
const VALUES = {
  // `index` starts at 0, the printed number at 1.
  NO: (_, index) => index + 1,
  NIS: ({ nis }) => nis,
  NISN: ({ nisn }) => nisn,
  'NAMA LENGKAP': ({ nama }) => nama,
  'L/P': ({ jk }) => readSex(jk),
  KELAS: ({ kelas }) => kelas,
  AGAMA: ({ agama }) => agama,
  'TEMPAT LAHIR': ({ tempat_lahir }) => tempat_lahir,
  'TGL LAHIR': ({ tanggal_lahir }) => formatStudentDate(tanggal_lahir),
  'NO HP': ({ no_hp }) => no_hp,
  ALAMAT: ({ alamat }) => alamat,
  'NAMA AYAH': ({ nama_ayah }) => nama_ayah,
  'PEKERJAAN AYAH': ({ pekerjaan_ayah }) => pekerjaan_ayah,
  'NAMA IBU': ({ nama_ibu }) => nama_ibu,
  'PEKERJAAN IBU': ({ pekerjaan_ibu }) => pekerjaan_ibu,
} satisfies Record<string, (student: ExportStudent, index: number) => string | number | null>;

export type ExportColumn = keyof typeof VALUES;

/**
 * `inOrder` filters this list, so KELAS and NIS ticked in that order come out as NIS, NAMA
 * LENGKAP, KELAS.
 */
export const MASTER_BOOK_COLUMNS = Object.keys(VALUES) as ExportColumn[];

export const MASTER_BOOK_DEFAULT_COLUMNS: ExportColumn[] = ['NO', 'NIS', 'NAMA LENGKAP', 'L/P', 'KELAS'];

/** Every list needs it. */
export const NAME_COLUMN: ExportColumn = 'NAMA LENGKAP';

/**
 * Null and empty text both become a dash, so no cell is left blank.
 */
export const exportCell = (column: ExportColumn, student: ExportStudent, index: number): string | number =>
  VALUES[column](student, index) || '-';

/** In the order of the book, however they were ticked. */
export const inOrder = (chosen: readonly ExportColumn[]): ExportColumn[] =>
  MASTER_BOOK_COLUMNS.filter(column => column === NAME_COLUMN || chosen.includes(column));
