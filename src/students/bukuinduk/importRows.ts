import { knownClass, looseName, newClassName } from '@/core/lib/classNames';
import { groupBy } from '@/core/lib/groupBy';
import { readSex } from '@/core/lib/students';
import { isSamePerson } from '@/core/lib/text';
import {
  cellDay,
  cellPhone,
  hasLostDigits,
  recordsBelow,
  rowsAboveHeads,
  UNKNOWN_HEADS,
} from '@/core/spreadsheet/importSheet';
import type { CellValue, SheetContent } from '@/core/spreadsheet/workbookTask';
import { BIRTH_HEADS, type ImportField, type ImportRow, type StoredStudent, TEMPLATE } from './importColumns';

/** A student of the file, with the row's number as the spreadsheet shows it. */
export interface SheetStudent {
  row: number;
  student: ImportRow;
}

export interface SheetContents {
  /** One for each number: of several the last, at the place of the first. */
  students: SheetStudent[];
  /** Rows that can't be taken in, each with what is missing or wrong. */
  incomplete: string[];
  /** "Nama (NIS: …)" of each row whose number had come before. */
  doubled: string[];
}

const textOf = (value: CellValue) => String(value ?? '').trim();

const NISN_DIGITS = 10;

const NUMBERS: readonly ImportField[] = ['nis', 'nisn', 'no_hp'];
const LOST_DIGITS = 'tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks.';

/** What a spreadsheet does to numbers of other people's making is undone where their length is known. */
function cellText(field: ImportField, value: CellValue): string {
  if (field === 'no_hp') return cellPhone(value);
  // Two blanks look like one: there would be two classes that nobody can tell apart.
  if (field === 'kelas') return textOf(value).replace(/\s+/g, ' ');
  if (field === 'jk') return readSex(textOf(value)) ?? textOf(value);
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

/** Where the template's column heads stand; -1 on any other sheet. */
export const headOf = (rows: SheetContent['rows']): number =>
  rowsAboveHeads(rows, cells => cells.includes(TEMPLATE[0].header));

/** The students in an import file. Throws what is wrong with a file that holds none. */
export function readStudents(rows: SheetContent['rows']): SheetContents {
  const head = headOf(rows);
  const records = recordsBelow(rows, Math.max(head, 0) + 1);
  if (records.length === 0) throw new Error('File Excel kosong.');
  const students = new Map<string, SheetStudent>();
  const incomplete: string[] = [];
  const doubled: string[] = [];
  for (const { row, cells } of records) {
    const student = studentOf(cells);
    const { nis, nama, kelas } = student;
    if (nis === TEMPLATE[0].example && nama === 'CONTOH SISWA') continue;
    const lost = TEMPLATE.find(
      ({ field, header }) => NUMBERS.includes(field) && hasLostDigits(cells[header]),
    );
    const missing = [!nis && 'NIS', !nama && 'Nama Lengkap', !kelas && 'Kelas'].filter(Boolean);
    const fault =
      (missing.length > 0 && `${missing.join(', ')} kosong.`) ||
      (lost && `${lost.header.replace(' (Wajib)', '')} ${LOST_DIGITS}`) ||
      (student.jk && !readSex(student.jk) && `Jenis Kelamin "${student.jk}" bukan L atau P.`);
    if (fault) {
      incomplete.push(`Baris ${row}${nama && ` (${nama})`} dilewati: ${fault}`);
      continue;
    }
    if (students.has(nis)) doubled.push(`${nama} (NIS: ${nis})`);
    students.set(nis, { row, student });
  }
  if (students.size === 0) {
    const unknown = head < 0 ? ` ${UNKNOWN_HEADS}` : '';
    throw new Error(
      `Tidak ada data valid yang ditemukan. Pastikan Anda mengisi NIS, Nama Lengkap, dan Kelas.${unknown}`,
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

export interface StudentChange {
  row: number;
  /** As it is stored. */
  student: StoredStudent;
  /** What the file says otherwise. */
  change: Partial<ImportRow>;
}

/** Whom a row is about: by the number, also where a spreadsheet has taken its zeros away, or by one that the student had before. */
function finderOf(stored: readonly StoredStudent[]) {
  const known = new Map(stored.map(student => [student.nis, student]));
  const bare = groupBy(stored, ({ nis }) => nis.replace(/^0+/, ''));
  const former = new Map(stored.flatMap(student => (student.nis_lama ?? []).map(nis => [nis, student])));
  return ({ nis, nama }: ImportRow) => {
    const before = former.get(nis);
    // A number that was somebody's by mistake may be free for the child whom it belongs to.
    const renumbered = before && isSamePerson(nama, before.nama) ? before : undefined;
    const alike = known.has(nis) ? [] : (bare.get(nis) ?? []);
    return known.get(nis) ?? renumbered ?? (alike.length === 1 ? alike[0] : undefined);
  };
}

/** How a file writes each class, by its loose name: of several ways the most frequent, else the one in capitals. */
function spellingsOf(students: readonly SheetStudent[]): Map<string, string> {
  const rows = groupBy(students, ({ student }) => student.kelas);
  const byFrequency = [...rows].sort(([a, ofA], [b, ofB]) => ofA.length - ofB.length || (a < b ? 1 : -1));
  return new Map(byFrequency.map(([kelas]) => [looseName(kelas), newClassName(kelas)]));
}

/** Who of the file is new, and who differs from what the school has, and in what. `classes` are the school's, as it writes them. */
export function compareStudents(
  students: readonly SheetStudent[],
  stored: readonly StoredStudent[],
  classes: readonly string[],
) {
  const find = finderOf(stored);
  const spellings = spellingsOf(students);
  const added: SheetStudent[] = [];
  const changes: StudentChange[] = [];
  for (const { row, student: read } of students) {
    const kelas = knownClass(read.kelas, classes) ?? spellings.get(looseName(read.kelas))!;
    const next = { ...read, kelas };
    const student = find(read);
    if (!student) {
      added.push({ row, student: next });
      continue;
    }
    const differing = TEMPLATE.map(({ field }) => field).filter(
      field => field !== 'nis' && next[field] && textOf(student[field]) !== next[field],
    );
    const change = Object.fromEntries(differing.map(name => [name, next[name]]));
    if (differing.length > 0) changes.push({ row, student, change });
  }
  return { added, changes };
}

/** Whether a row bears another name than the student whose number it has: most likely it is somebody else. */
export const isRenamed = ({ student, change }: StudentChange): boolean =>
  change.nama !== undefined && !isSamePerson(change.nama, student.nama);
