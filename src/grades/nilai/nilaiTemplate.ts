/*
 * Describes, as a plain SheetTask, the score sheet that a teacher fills in elsewhere; nothing is
 * written to a file here. Blank inputs get defaults first, then the fixed head and its styles are
 * laid out, and each student adds one row together with the styles of its four cells. The labels
 * and column titles are what parseNilaiExcelSheet searches for on the way back, so wording and
 * layout must change in both places. Two helpers give sheet and file names free of forbidden
 * characters.
 */
import { compareNatural } from '@/core/lib/text';
import type { CellStyle, CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';

interface Template {
  jenis?: string;
  kelas?: string;
  mapel?: string;
  kkm?: number;
  tahunAjaran: string;
  semester: string;
  students: readonly { nis: string; nama: string }[];
  existingScores?: Readonly<Record<string, number | string | null>>;
}

const font = (argb: string, bold = true, size = 10) => ({ name: 'Calibri', size, bold, color: { argb } });
const fill = (argb: string) =>
  ({ type: 'pattern', pattern: 'solid', fgColor: { argb } }) as const satisfies CellStyle['fill'];
const at = (horizontal: 'left' | 'center') => ({ horizontal, vertical: 'middle' }) as const;
const line = { style: 'thin', color: { argb: 'FFE2E8F0' } } as const;
const border = { top: line, left: line, bottom: line, right: line };

const INK = 'FF0F172A';
const WHITE = 'FFFFFFFF';
const LABEL = { fill: fill('FFF1F5F9'), font: font('FF334155'), alignment: at('left'), border };
const FACT = { fill: fill(WHITE), font: font(INK, false), alignment: at('left'), border };

/**
 * Five header rows and the column titles in row 6 come first. Adding a header row means raising
 * this too, or the styles land on the wrong rows; the parser's fallback head at index 5 relies on
 * the same layout.
 */
const FIRST_STUDENT = 7;
/**
 * Stays below the 31 characters that Excel allows in a sheet name.
 */
const MOST_LETTERS = 28;

/** A name that spreadsheet programs take for a sheet. */
export const sheetNameOf = (jenis: string): string =>
  jenis
    .replace(/[\\/?*[\]:]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, MOST_LETTERS) || 'Template Nilai';

/**
 * Blank text is caught before Number, which would turn it into 0 and so into a real score. 77.4
 * gives 77, 'abc' gives null; the range isn't checked.
 */
function readScore(score: number | string | null | undefined): number | null {
  const text = String(score ?? '').trim();
  return text && Number.isFinite(Number(text)) ? Math.round(Number(text)) : null;
}

/** The sheet in which a teacher writes the scores of one evaluation without the application. */
export function buildNilaiTemplateExcelTask({
  tahunAjaran,
  semester,
  students,
  existingScores = {},
  ...given
}: Template): SheetTask {
  const jenis = given.jenis?.trim() || 'UH 1';
  const kelas = given.kelas?.trim() || '-';
  const mapel = given.mapel?.trim() || 'Umum';
  // A missing or NaN pass mark becomes 75, but 0 is kept, which || would have replaced.
  const kkm = Number.isFinite(given.kkm) ? given.kkm! : 75;
  // readFacts takes the evaluation from beside 'Nama Evaluasi', class and subject from beside
  // 'Kelas/Mapel:', and the pass mark from beside 'KKM / KKTP'. The full jenis stands here because
  // the sheet's name may have lost characters.
  const headerRows: { values: CellValue[] }[] = [
    { values: ['TEMPLATE INPUT NILAI AKADEMIK — TAVINELO', '', '', ''] },
    { values: ['Nama Evaluasi', jenis, 'Kelas/Mapel:', `${kelas}/${mapel}`] },
    { values: ['Tahun Ajaran', tahunAjaran.trim(), 'Semester:', semester.trim()] },
    { values: ['KKM / KKTP', kkm, 'Petunjuk:', 'Isi angka bulat 0 - 100 pada kolom Nilai'] },
    { values: ['', '', '', ''] },
  ];
  const styles: SheetTask['styles'] = [
    { row: 1, col: 1, fill: fill(INK), font: font(WHITE, true, 12), alignment: at('center') },
    ...[2, 3, 4].flatMap(row => [
      { row, col: 1, ...LABEL },
      { row, col: 2, ...FACT },
      { row, col: 3, ...LABEL },
      { row, col: 4, ...FACT },
    ]),
    { row: 2, col: 2, ...FACT, fill: fill('FFFEF3C7'), font: font('FF92400E') },
    { row: 2, col: 4, ...FACT, font: font(INK) },
    ...[1, 2, 3, 4].map(col => ({
      row: FIRST_STUDENT - 1,
      col,
      fill: fill('FF1E293B'),
      font: font(WHITE),
      alignment: at(col === 3 ? 'left' : 'center'),
      border,
    })),
  ];
  // Sorts a copy, since sort would reorder the caller's list. Numbering, cell rows and striping
  // all use the index after sorting, so the styles stay with their students.
  const rows = [...students]
    .sort((a, b) => compareNatural(a.nama, b.nama))
    .map(({ nis, nama }, index) => {
      const nilai = readScore(existingScores[nis]);
      // An empty score is not below the pass mark; without the null check, null < kkm would
      // compare as 0 and colour the cell as failing.
      const isBelow = nilai !== null && nilai < kkm;
      const row = FIRST_STUDENT + index;
      const zebra = { fill: fill(index % 2 === 0 ? WHITE : 'FFF8FAFC'), border };
      styles.push(
        { row, col: 1, ...zebra, font: font('FF64748B', false), alignment: at('center') },
        { row, col: 2, ...zebra, font: font('FF334155'), alignment: at('center') },
        { row, col: 3, ...zebra, font: font(INK), alignment: at('left') },
        {
          row,
          col: 4,
          fill: fill(isBelow ? 'FFFFF1F2' : 'FFFFFBEB'),
          font: font(isBelow ? 'FFE11D48' : INK, true, 11),
          alignment: at('center'),
          border,
        },
      );
      return { no: index + 1, nis, nama, nilai };
    });
  return {
    sheetName: sheetNameOf(jenis),
    headerRows,
    columns: [
      { header: 'No', key: 'no', width: 6 },
      { header: 'NIS', key: 'nis', width: 18 },
      { header: 'Nama Lengkap Siswa', key: 'nama', width: 42, grows: true },
      { header: 'Nilai', key: 'nilai', width: 16 },
    ],
    rows,
    merges: [{ startRow: 1, startCol: 1, endRow: 1, endCol: 4 }],
    styles,
    freezeRow: FIRST_STUDENT - 1,
  };
}

const safe = (part: string) =>
  part
    .replace(/[\\/?*[\]:<>|"]/g, '-')
    .replace(/\s+/g, ' ')
    .trim();

/**
 * Each part is cleaned before joining, so a class 'X/1' becomes 'X-1' and can't be taken for a
 * folder.
 */
export const templateFileName = (kelas: string, mapel: string, jenis: string): string =>
  `Template Nilai-${[kelas, mapel, jenis].map(safe).join('-')}.xlsx`;
