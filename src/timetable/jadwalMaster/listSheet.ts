/*
 * Turns a list of slots into the description of one sheet: a merged title in row 1, an empty row
 * 2, the column heads in row 3 and then one row per slot in the order given. Styles, merge and
 * heights point at cells by row and column counted from 1, so they hold only while that layout
 * stays the same.
 */
import type { CellStyle, SheetTask } from '@/core/spreadsheet/workbookTask';
import type { TimetableSlot } from '../slots';
import { teacherOf } from './gridPlan';

/**
 * The heading doubles as the key of its column: `rows` below must use exactly the same words.
 */
const COLUMNS = [
  ['No', 5],
  ['Hari', 15],
  ['Jam Ke', 10],
  ['Kelas', 15],
  ['Mata Pelajaran', 25],
  ['Guru Pengajar', 30],
  ['Ruang', 15],
] as const;
/**
 * Follows from the two entries in `headerRows`; another one there would shift the heads away from
 * their style and height.
 */
const HEAD_ROW = 3;
/**
 * Columns at 0 to 3, No to Kelas, are centred; Mata Pelajaran, at 4, is the first that is not.
 */
const CENTRED_COLUMNS = 4;

const solid = (argb: string): CellStyle => ({
  fill: { type: 'pattern', pattern: 'solid', fgColor: { argb } },
});
const frame = (color?: { argb: string }): CellStyle => {
  const edge = { style: 'thin' as const, color };
  return { border: { top: edge, left: edge, bottom: edge, right: edge } };
};
const WHITE = { argb: 'FFFFFFFF' };
const MIDDLE = { horizontal: 'center', vertical: 'middle' } as const;

/** The whole timetable as a list, to filter and sort in a spreadsheet. */
export function listSheet(slots: readonly TimetableSlot[]): SheetTask {
  const head: CellStyle = {
    font: { size: 11, bold: true, color: WHITE },
    ...solid('FF0EA5E9'),
    ...frame(),
    alignment: MIDDLE,
  };
  const body = frame({ argb: 'FFD1D5DB' });
  // The second slot has `at` 1 and row 3 + 1 + 1 = 5: it is the first with a grey ground. For even
  // `at` the `false` spreads to nothing.
  return {
    sheetName: 'Data Jadwal',
    headerRows: [
      {
        values: ['HASIL JADWAL PELAJARAN MASTER'],
        style: {
          font: { name: 'Arial', size: 16, bold: true, color: WHITE },
          ...solid('FF0284C7'),
          alignment: MIDDLE,
        },
      },
      { values: [] },
    ],
    columns: COLUMNS.map(([header, width]) => ({ header, key: header, width })),
    rows: slots.map((slot, at) => ({
      No: at + 1,
      Hari: slot.hari,
      'Jam Ke': slot.jam_ke,
      Kelas: slot.kelas,
      'Mata Pelajaran': slot.mapel,
      'Guru Pengajar': teacherOf(slot),
      Ruang: slot.ruang || '-',
    })),
    merges: [{ startRow: 1, startCol: 1, endRow: 1, endCol: COLUMNS.length }],
    styles: COLUMNS.flatMap((_, column) => [
      { row: HEAD_ROW, col: column + 1, ...head },
      ...slots.map((_slot, at) => ({
        row: HEAD_ROW + 1 + at,
        col: column + 1,
        ...body,
        ...(at % 2 === 1 && solid('FFF9FAFB')),
        alignment: {
          vertical: 'middle' as const,
          wrapText: true,
          ...(column < CENTRED_COLUMNS && { horizontal: 'center' as const }),
        },
      })),
    ]),
    heights: { 1: 40, [HEAD_ROW]: 25 },
  };
}
