import { knownClass, sortedClasses } from '@/core/lib/classNames';
import { groupBy } from '@/core/lib/groupBy';
import { cellDay, cellPhone, recordsBelow } from '@/core/spreadsheet/importSheet';
import type { CellValue, SheetContent } from '@/core/spreadsheet/workbookTask';
import type { StudentRow } from '../student';
import type { ImportRow } from './mutations';

const NUMBER_HEAD = 'NIS (Wajib)';
const BIRTH_HEADS = [
  'Tanggal Lahir (DD-MM-YYYY / YYYY-MM-DD)',
  'Tanggal Lahir (YYYY-MM-DD)',
  'Tanggal Lahir',
];

/** The official template: what each column is called, how wide it is, where it goes, and a student who doesn't exist. */
export const TEMPLATE: readonly { header: string; width: number; field: keyof ImportRow; example: string }[] =
  [
    { header: NUMBER_HEAD, width: 15, field: 'nis', example: '12345' },
    { header: 'NISN', width: 15, field: 'nisn', example: '999111000' },
    { header: 'Nama Lengkap (Wajib)', width: 35, field: 'nama', example: 'CONTOH SISWA' },
    { header: 'Kelas (Wajib)', width: 15, field: 'kelas', example: 'X-1' },
    { header: 'Jenis Kelamin (L/P)', width: 20, field: 'jk', example: 'L' },
    { header: 'No. HP', width: 20, field: 'no_hp', example: '081200000000' },
    { header: 'Alamat Domisili', width: 45, field: 'alamat', example: 'Jl. Contoh No. 1, Kota' },
    { header: 'Tempat Lahir', width: 20, field: 'tempat_lahir', example: 'Kota Contoh' },
    { header: BIRTH_HEADS[0]!, width: 35, field: 'tanggal_lahir', example: '01-01-2010' },
    { header: 'Nama Ayah', width: 25, field: 'nama_ayah', example: 'Nama Ayah' },
    { header: 'Pekerjaan Ayah', width: 20, field: 'pekerjaan_ayah', example: 'PNS' },
    { header: 'Nama Ibu', width: 25, field: 'nama_ibu', example: 'Nama Ibu' },
    { header: 'Pekerjaan Ibu', width: 20, field: 'pekerjaan_ibu', example: 'Guru' },
  ];

/** People put a title or their school's name above the heads. */
const HEAD_WITHIN = 10;

/** A student of the file, with the row's number as the spreadsheet shows it. */
export interface SheetStudent {
  row: number;
  student: ImportRow;
}

export interface SheetContents {
  /** One for each number: of several the last, at the place of the first. */
  students: SheetStudent[];
  /** Rows that lack what every student needs, each with what is missing. */
  incomplete: string[];
  /** "Nama (NIS: …)" of each row whose number had come before. */
  doubled: string[];
}

const textOf = (value: CellValue) => String(value ?? '').trim();

const NISN_DIGITS = 10;

/** What a spreadsheet does to numbers of other people's making is undone where their length is known. */
function cellText(field: keyof ImportRow, value: CellValue): string {
  if (field === 'no_hp') return cellPhone(value);
  if (field === 'nisn' && typeof value === 'number') return String(value).padStart(NISN_DIGITS, '0');
  return textOf(value);
}

/** Only what the row says: an empty cell changes nothing. */
function studentOf(cells: Record<string, CellValue>): ImportRow {
  const birth = BIRTH_HEADS.map(head => cells[head]).find(value => textOf(value));
  const texts = TEMPLATE.map(({ header, field }) => [field, cellText(field, cells[header])]);
  const filled = Object.fromEntries(texts.filter(([, text]) => text));
  return {
    nis: '',
    nama: '',
    kelas: '',
    ...filled,
    // What is no date stays readable for the office.
    ...(birth !== undefined && { tanggal_lahir: cellDay(birth) ?? textOf(birth) }),
  };
}

/** The students in an import file. Throws what is wrong with a file that holds none. */
export function readStudents(rows: SheetContent['rows']): SheetContents {
  const head = rows.slice(0, HEAD_WITHIN).findIndex(cells => cells.includes(NUMBER_HEAD));
  const records = recordsBelow(rows, Math.max(head, 0) + 1);
  if (records.length === 0) throw new Error('File Excel kosong.');
  const students = new Map<string, SheetStudent>();
  const incomplete: string[] = [];
  const doubled: string[] = [];
  for (const { row, cells } of records) {
    const student = studentOf(cells);
    const { nis, nama, kelas } = student;
    if (nis === TEMPLATE[0]!.example && nama === 'CONTOH SISWA') continue;
    const missing = [!nis && 'NIS', !nama && 'Nama Lengkap', !kelas && 'Kelas'].filter(Boolean);
    if (missing.length > 0) {
      incomplete.push(`Baris ${row}${nama && ` (${nama})`} dilewati: ${missing.join(', ')} kosong.`);
      continue;
    }
    if (students.has(nis)) doubled.push(`${nama} (NIS: ${nis})`);
    students.set(nis, { row, student });
  }
  if (students.size === 0) {
    throw new Error(
      'Tidak ada data valid yang ditemukan. Pastikan Anda mengisi NIS, Nama Lengkap, dan Kelas.',
    );
  }
  return { students: [...students.values()], incomplete, doubled };
}

const NAMED_DOUBLES = 10;

export function describeDoubles(doubled: readonly string[]): string {
  const named = doubled.slice(0, NAMED_DOUBLES).join(', ');
  const rest = doubled.length > NAMED_DOUBLES ? ' dan lainnya.' : '';
  return `Ditemukan ${doubled.length} baris dengan NIS ganda di Excel (hanya baris terakhir yang diproses): ${named}${rest}`;
}

const COMPARED = [
  'nama',
  'kelas',
  'jk',
  'no_hp',
  'alamat',
  'tempat_lahir',
  'tanggal_lahir',
  'nama_ayah',
  'pekerjaan_ayah',
  'nama_ibu',
  'pekerjaan_ibu',
  'nisn',
] as const satisfies readonly (keyof ImportRow)[];

/** A student as the school has it. */
export type StoredStudent = Pick<StudentRow, 'nis' | 'status' | (typeof COMPARED)[number]>;

export interface StudentChange {
  row: number;
  /** As it is stored. */
  student: StoredStudent;
  /** What the file says otherwise. */
  change: Partial<ImportRow>;
}

/** The same number, also where a spreadsheet has taken its zeros away. */
function finderOf(stored: readonly StoredStudent[]) {
  const known = new Map(stored.map(student => [student.nis, student]));
  const bare = groupBy(stored, ({ nis }) => nis.replace(/^0+/, ''));
  return (nis: string) => {
    const alike = known.has(nis) ? [] : (bare.get(nis) ?? []);
    return known.get(nis) ?? (alike.length === 1 ? alike[0] : undefined);
  };
}

/** Who of the file is new, and who differs from what the school has, and in what. */
export function compareStudents(students: readonly SheetStudent[], stored: readonly StoredStudent[]) {
  const find = finderOf(stored);
  const classes = sortedClasses(stored.map(({ kelas }) => kelas));
  const added: SheetStudent[] = [];
  const changes: StudentChange[] = [];
  for (const { row, student: read } of students) {
    const next = { ...read, kelas: knownClass(read.kelas, classes) ?? read.kelas };
    const student = find(read.nis);
    if (!student) {
      added.push({ row, student: next });
      continue;
    }
    const differing = COMPARED.filter(name => next[name] && textOf(student[name]) !== next[name]);
    const change = Object.fromEntries(differing.map(name => [name, next[name]]));
    if (differing.length > 0) changes.push({ row, student, change });
  }
  return { added, changes };
}

const lettersOf = (name: string) => name.toLowerCase().replace(/[^a-z]/g, '');

/** Whether a row bears another name than the student whose number it has: most likely it is somebody else. */
export const isRenamed = ({ student, change }: StudentChange): boolean =>
  change.nama !== undefined && lettersOf(change.nama) !== lettersOf(student.nama);
