/*
 * Describes the workbook as two plain sheets, the chosen month by days and all sessions of the
 * pull, without writing a file itself. Both take their letters and counts from the same functions
 * as the prints, and plainSheet brings them into the form of a SheetTask. Heads and cells meet by
 * position alone, so a column added to one must be added at the same place in the other.
 */
import type { CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';
import {
  getLabelPeriode,
  type MatrixStudent,
  monthDays,
  monthLabel,
  type Pull,
  sessionCounts,
  sessionDate,
  sessionLetter,
  studentMonths,
} from './matriksData';

interface Workbook {
  kelas: string;
  wali: string;
  students: readonly MatrixStudent[];
  pull: Pull;
  /** Of the daily sheet. */
  month: string;
}

/**
 * The position serves as the key: the second head gets key "1", and entries() puts the second cell
 * of a row under 1, which is the same property. The lines above the table fill only the first
 * column, and an empty row parts them from the heads.
 */
const plainSheet = (
  sheetName: string,
  lines: readonly string[],
  heads: readonly string[],
  rows: readonly CellValue[][],
): SheetTask => ({
  sheetName,
  headerRows: [...lines.map(line => ({ values: [line] })), { values: [] }],
  columns: heads.map((header, at) => ({ header, key: String(at) })),
  rows: rows.map(cells => Object.fromEntries(cells.entries())),
});

/**
 * Fills the three columns "No", "NIS" and "Nama Siswa" of both sheets. A missing or empty nis
 * becomes a dash, while a missing name stays null.
 */
const identity = ({ nis, nama }: MatrixStudent, index: number): CellValue[] => [index + 1, nis || '-', nama];

/** The month by days, and every session that was pulled. */
export function matriksWorkbook({ kelas, wali, students, pull, month }: Workbook): SheetTask[] {
  const days = monthDays(month);
  const { sessions } = pull;
  return [
    plainSheet(
      'Presensi Harian',
      [
        `REKAPITULASI PRESENSI HARIAN SISWA - KELAS ${kelas}`,
        `Bulan: ${monthLabel(month)} | Wali Kelas: ${wali}`,
      ],
      [
        ...['No', 'NIS', 'Nama Siswa'],
        ...days.map(({ day, dayName }) => `${day} (${dayName})`),
        ...['Hadir (H)', 'Terlambat (T)', 'Izin (I)', 'Sakit (S)', 'Alpha (A)', '% Hadir'],
      ],
      studentMonths(students, days, pull).map(({ student, letters, counts, percent }, index) => [
        ...identity(student, index),
        ...letters,
        ...[counts.H, counts.T, counts.I, counts.S, counts.A],
        percent === null ? '-' : `${percent}%`,
      ]),
    ),
    plainSheet(
      'Sesi KBM',
      [
        `MATRIKS KEHADIRAN PER SESI KBM - KELAS ${kelas}`,
        `Periode: ${getLabelPeriode(pull.bulan)} | Wali Kelas: ${wali}`,
      ],
      [
        ...['No', 'NIS', 'Nama Siswa'],
        ...sessions.map(session => `${sessionDate(session)} (${session.mapel})`),
        ...['Alpha (A)', 'Sakit (S)', 'Izin (I)', 'Terlambat (T)', 'Hadir (H)'],
      ],
      students.map((student, index) => {
        // Counts over all sessions of the pull, where the session print counts each sheet by
        // itself.
        const counts = sessionCounts(pull, student, sessions);
        return [
          ...identity(student, index),
          ...sessions.map(session => sessionLetter(pull, student, session)),
          ...[counts.A, counts.S, counts.I, counts.T, counts.H],
        ];
      }),
    ),
  ];
}
