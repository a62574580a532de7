/*
 * Turns a month's recap into the description of a spreadsheet. The mode picks a form, and the
 * form's list of columns drives the rest: heads, cell values, widths, the span of the titles and
 * the styles. Each column computes its own value from a teacher, and its place in the list is its
 * place in the sheet. Rows and columns are counted from 1.
 */
import type { CellStyle, CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';
import { attendancePercent, type MonthRecap, monthText, type TeacherRecap } from '../shared/recapRules';

interface Column {
  /**
   * Also the key of the column's cell in each row, so two columns of one form can't share a title:
   * the later value would replace the earlier. The name column is recognised by the text 'Nama
   * Guru' when it gets its nameWidth.
   */
  title: string;
  /**
   * The index counts teachers from 0, which is why the column 'No' adds 1.
   */
  value: (teacher: TeacherRecap, index: number) => CellValue;
  /** Colour of the head's letters. */
  colour: string;
  /**
   * Goes before the form's width: 'Hari Mengajar' is 24 wide where the counters beside it are 14.
   */
  width?: number;
  isText?: boolean;
}

const INK = 'FF334155';

const LEADING: readonly Column[] = [
  { title: 'No', value: (_, index) => index + 1, colour: INK },
  { title: 'Nama Guru', value: ({ nama }) => nama, colour: INK, isText: true },
];
const COUNTERS: readonly Column[] = [
  { title: 'Hadir Tepat', value: ({ hadirTepat }) => hadirTepat, colour: 'FF047857' },
  { title: 'Terlambat', value: ({ telat }) => telat, colour: 'FFB45309' },
  { title: 'Sakit', value: ({ sakit }) => sakit, colour: 'FF4338CA' },
  { title: 'Izin', value: ({ izin }) => izin, colour: 'FF6D28D9' },
  { title: 'Alpha', value: ({ alpha }) => alpha, colour: 'FFB91C1C' },
  { title: 'Total Hadir', value: ({ totalHadir }) => totalHadir, colour: 'FF0F172A' },
];
const TARGET: Column = { title: 'Target Hari', value: ({ targetHari }) => targetHari, colour: 'FF4338CA' };
const TEACHING: Column = {
  title: 'Hari Mengajar',
  // The days are joined as in 'Senin, Rabu'. An empty list gives the fixed text, so the cell is
  // never blank.
  value: ({ hariMengajar }) => hariMengajar.join(', ') || 'Sesuai Jadwal',
  colour: 'FF475569',
  width: 24,
  isText: true,
};
const PERCENT: Column = {
  title: 'Persentase',
  // A text with its sign, such as '75%', and not a number with a percent format.
  value: teacher => `${attendancePercent(teacher)}%`,
  colour: 'FF047857',
};
const ABSENT: Column = {
  title: 'Total Tdk Hadir',
  value: ({ totalTidakHadir }) => totalTidakHadir,
  colour: 'FF64748B',
};

const FORMS = {
  dinamis: {
    label: 'SESUAI JAM MENGAJAR (DINAMIS)',
    columns: [...LEADING, TEACHING, ...COUNTERS, TARGET, PERCENT],
    width: 14,
    nameWidth: 32,
  },
  tetap: {
    label: 'JAM MASUK TETAP',
    columns: [...LEADING, ...COUNTERS, ABSENT, TARGET],
    width: 15,
    nameWidth: 35,
  },
};

const solid = (argb: string): CellStyle['fill'] => ({
  type: 'pattern',
  pattern: 'solid',
  fgColor: { argb },
});
const centred = { horizontal: 'center', vertical: 'middle' } as const;
const thin = { style: 'thin' } as const;
const framed = { top: thin, left: thin, bottom: thin, right: thin };

/**
 * The three headerRows fill rows 1 to 3, the last of them empty, so the heads stand in row 4 and
 * the first teacher in row 5. A further header row has to raise this number as well, or borders,
 * colours and the frozen part sit one row too high.
 */
const HEAD_ROW = 4;

/** The month's recap as a sheet of its own. */
export function recapSheet({ month, mode, teachers }: MonthRecap): SheetTask {
  const { label, columns, width, nameWidth } = FORMS[mode];
  // Spans a row over all columns of the form: 1 to 10 in 'tetap', 1 to 11 in 'dinamis'.
  const merged = (row: number) => ({ startRow: row, startCol: 1, endRow: row, endCol: columns.length });
  return {
    sheetName: 'Rekap Absensi Guru',
    headerRows: [
      {
        values: [`REKAPITULASI KEHADIRAN GURU - ${monthText(month).toUpperCase()}`],
        style: {
          font: { name: 'Arial', size: 14, bold: true, color: { argb: 'FFFFFFFF' } },
          fill: solid('FF4F46E5'),
          alignment: centred,
        },
      },
      {
        values: [`Mode Absensi: ${label}`],
        style: {
          font: { name: 'Arial', size: 10, italic: true, color: { argb: 'FF475569' } },
          alignment: centred,
        },
      },
      { values: [] },
    ],
    columns: columns.map(({ title, width: own = title === 'Nama Guru' ? nameWidth : width }) => ({
      header: title,
      key: title,
      width: own,
    })),
    rows: teachers.map((teacher, index) =>
      Object.fromEntries(columns.map(({ title, value }) => [title, value(teacher, index)])),
    ),
    merges: [merged(1), merged(2)],
    styles: columns.flatMap(({ colour, isText }, index) => [
      {
        row: HEAD_ROW,
        col: index + 1,
        font: { bold: true, color: { argb: colour } },
        fill: solid('FFF1F5F9'),
        alignment: centred,
        border: framed,
      },
      ...teachers.map((_, line) => ({
        row: HEAD_ROW + 1 + line,
        col: index + 1,
        border: framed,
        alignment: isText ? undefined : centred,
      })),
    ]),
    freezeRow: HEAD_ROW,
  };
}

/** "Rekap_Kehadiran_Guru_Maret_2026.xlsx" */
export const recapFileName = (month: string): string =>
  `Rekap_Kehadiran_Guru_${monthText(month).replace(' ', '_')}.xlsx`;
