import { groupBy } from '@/core/lib/groupBy';
import { subjectKey } from '@/core/lib/subjects';
import type { SheetContent } from '@/core/spreadsheet/workbookTask';
import { meanScore } from './savedEvaluations';
import type { Scores } from './scores';

interface Student {
  nis: string;
  nama: string;
}

interface Sheet {
  rows: SheetContent['rows'];
  sheetName: string;
  /** Of the class that the scores are for. */
  students: readonly Student[];
  /** Counts where the sheet names no pass mark of its own. */
  defaultKkm?: number;
}

export interface GradeSheetParseResult {
  sheetName: string;
  /** The name in the sheet's head, else the sheet's own. */
  detectedJenis: string;
  /** "X-1/Matematika", as the template writes it. */
  detectedKelasMapel: string;
  detectedMateri: string;
  detectedKkm: number | null;
  scoresByNis: Scores;
  matchedStudents: { nis: string; nama: string; skor: number; isTuntas: boolean }[];
  /** Students without a score. */
  emptyCount: number;
  invalidRows: { rowNumber: number; label: string; rawValue: string }[];
  /** Scores of nobody in the class. */
  unmatchedRows: { rowNumber: number; nis: string; nama: string; skor: number }[];
  /** Scores of a name that several students bear, without a number to tell which. */
  ambiguousRows: { rowNumber: number; nama: string }[];
  /** Scores with the number of one classmate and the name of another: sorted by hand, names move and numbers don't. */
  mixedRows: { rowNumber: number; nama: string }[];
  avgScore: number;
  tuntasCount: number;
  remedialCount: number;
}

type Cells = readonly (string | number | boolean | null | undefined)[];

const textAt = (cells: Cells, at: number | undefined) =>
  at === undefined ? '' : String(cells[at] ?? '').trim();

/** What the first rows of a sheet say about it; a later row holds over an earlier one. */
function readFacts(rows: readonly Cells[]) {
  const facts = { jenis: '', kelasMapel: '', materi: '', kkm: null as number | null };
  for (const cells of rows.slice(0, 6)) {
    const [a = '', b = '', c = '', d = '', e = ''] = [0, 1, 2, 3, 4].map(at => textAt(cells, at));
    const [first, third, fourth] = [a, c, d].map(text => text.toLowerCase()) as [string, string, string];
    if ((first === 'evaluasi' || first.includes('nama evaluasi')) && b) facts.jenis = b;
    if (fourth.includes('kelas') && e) facts.kelasMapel = e;
    else if (third.includes('kelas') && d) facts.kelasMapel = d;
    if (first.includes('materi') && b) facts.materi = b;
    if (/kkm|kktp/.test(first)) {
      const kkm = Number(b || c);
      if (kkm > 0 && kkm <= 100) facts.kkm = Math.round(kkm);
    }
  }
  return facts;
}

interface Columns {
  nis?: number;
  nisn?: number;
  nama?: number;
  nilai?: number;
}

const HEADS: readonly (readonly [keyof Columns, RegExp])[] = [
  ['nis', /^(nis|no induk|nomor induk)$/],
  ['nisn', /^nisn$/],
  ['nama', /^(nama$|nama siswa|nama lengkap)/],
  ['nilai', /^(nilai|skor)$|^nilai /],
];

/** As the template has it, for sheets without a readable head. */
const USUAL: Columns = { nis: 1, nama: 2, nilai: 3 };

function findHead(rows: readonly Cells[]): { head: number; columns: Columns } {
  for (const [head, cells] of rows.slice(0, 12).entries()) {
    const columns: Columns = {};
    for (const [at] of cells.entries()) {
      const title = textAt(cells, at).toLowerCase();
      const column = HEADS.find(([, names]) => names.test(title))?.[0];
      if (column) columns[column] = at;
    }
    if (columns.nilai !== undefined && (columns.nis !== undefined || columns.nama !== undefined))
      return { head, columns };
  }
  return { head: 5, columns: USUAL };
}

/** Spreadsheets cut the zeros in front of numbers. */
const withoutZeros = (nis: string) => nis.replace(/^0+(?=\d)/, '');

/** Apostrophes come in many forms, and blanks in any number. */
const foldedName = (name: string) =>
  name
    .toLowerCase()
    .replace(/[`'’‘]/g, "'")
    .replace(/\s+/g, ' ')
    .trim();

function studentFinder(students: readonly Student[]) {
  const byNis = new Map(students.map(student => [student.nis.trim(), student]));
  const byNumber = new Map(students.map(student => [withoutZeros(student.nis.trim()), student]));
  const byName = groupBy(students, ({ nama }) => foldedName(nama));
  const withNumber = (nis: string) => byNis.get(nis) ?? byNumber.get(withoutZeros(nis));
  /** Several when only the name could tell, and doesn't; null when number and name are two students'. */
  return (nis: string, nisn: string, nama: string): readonly Student[] | null => {
    const student = withNumber(nis) ?? withNumber(nisn);
    const named = byName.get(foldedName(nama)) ?? [];
    if (student && named.length > 0 && !named.includes(student)) return null;
    return student ? [student] : named;
  };
}

/** Reads the scores of one sheet and finds their students; every row that can't be used is named. */
export function parseNilaiExcelSheet({
  rows,
  sheetName,
  students,
  defaultKkm = 75,
}: Sheet): GradeSheetParseResult {
  const facts = readFacts(rows);
  const { head, columns } = findHead(rows);
  const kkm = facts.kkm ?? defaultKkm;
  const find = studentFinder(students);
  const matched = new Map<string, GradeSheetParseResult['matchedStudents'][number]>();
  const invalidRows: GradeSheetParseResult['invalidRows'] = [];
  const unmatchedRows: GradeSheetParseResult['unmatchedRows'] = [];
  const ambiguousRows: GradeSheetParseResult['ambiguousRows'] = [];
  const mixedRows: GradeSheetParseResult['mixedRows'] = [];
  let emptyCount = 0;

  for (const [index, cells] of rows.entries()) {
    if (index <= head) continue;
    const rowNumber = index + 1;
    const [nis, nisn, nama] = [columns.nis, columns.nisn, columns.nama].map(at => textAt(cells, at)) as [
      string,
      string,
      string,
    ];
    const rawValue = textAt(cells, columns.nilai);
    if (rawValue === '' || rawValue === '-') {
      if (nis || nama) emptyCount++;
      continue;
    }
    const value = Number(rawValue.replace(',', '.'));
    if (!(value >= 0 && value <= 100)) {
      invalidRows.push({ rowNumber, label: nama || nis || `Baris ${rowNumber}`, rawValue });
      continue;
    }
    const skor = Math.round(value);
    const found = find(nis, nisn, nama);
    const [student, namesake] = found ?? [];
    if (!found) mixedRows.push({ rowNumber, nama });
    else if (namesake) ambiguousRows.push({ rowNumber, nama });
    else if (student)
      matched.set(student.nis, { nis: student.nis, nama: student.nama, skor, isTuntas: skor >= kkm });
    else unmatchedRows.push({ rowNumber, nis: nis || nisn || '-', nama: nama || '-', skor });
  }

  const matchedStudents = [...matched.values()];
  const tuntasCount = matchedStudents.filter(({ isTuntas }) => isTuntas).length;
  return {
    sheetName,
    detectedJenis: facts.jenis || sheetName,
    detectedKelasMapel: facts.kelasMapel,
    detectedMateri: facts.materi,
    detectedKkm: facts.kkm,
    scoresByNis: Object.fromEntries(matchedStudents.map(({ nis, skor }) => [nis, String(skor)])),
    matchedStudents,
    emptyCount,
    invalidRows,
    unmatchedRows,
    ambiguousRows,
    mixedRows,
    avgScore: meanScore(matchedStudents.map(({ skor }) => skor)),
    tuntasCount,
    remedialCount: matchedStudents.length - tuntasCount,
  };
}

const SHEET_NAMES = /^(sheet\s*\d+|template\s+nilai)$/i;

/** The evaluation that a sheet is for: what it says, unless that is only what spreadsheet programs call their sheets. */
export function importTargetName({ detectedJenis }: GradeSheetParseResult, current: string): string {
  const name = detectedJenis.trim();
  return name && !SHEET_NAMES.test(name) ? name : current.trim() || 'UH 1';
}

/** The subject that a sheet was made for, when it is another than the chosen one. */
export function otherSubject({ detectedKelasMapel }: GradeSheetParseResult, mapel: string): string | null {
  const subject = detectedKelasMapel.split('/')[1]?.trim() ?? '';
  return subject && subjectKey(subject) !== subjectKey(mapel) ? subject : null;
}
