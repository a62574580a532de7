/*
 * Turns recap rows into sheet descriptions; writing the file is left to whoever receives them. The
 * coloured recap goes through `styledSheet`, the two plain matrices through `plainSheet`, and both
 * use `plainRows` to key cells by column position. Either way three header rows come first, so
 * column heads stand in row 4 and data starts in row 5; styles, merges and heights rely on that.
 * Each builder must give its rows one cell per column, in the order of its columns.
 */
import { ATTENDANCE_STATUSES, attendanceLetter, readAttendance } from '@/core/lib/attendance';
import { formatLongDate, weekdayName } from '@/core/lib/dates';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import type { CellStyle, CellValue, SheetTask } from '@/core/spreadsheet/workbookTask';
import { gradeColumns, gradesByLabel } from './gradeColumns';
import { countLetters, dayIn, LETTERS, lessonOn, lessonsByDay, letterOf } from './monthGrid';
import {
  ALL,
  type ClassRecapRow,
  type LessonRow,
  meanGrade,
  oneDecimal,
  shownMean,
  sumCounts,
  wholeScore,
} from './recapRows';

/** The workbook is passed on to people who don't know the pass mark of the screen. */
const KKM = 75;

/**
 * Eight hex digits with the opacity first: `FF` at the start is fully opaque.
 */
const colour = (argb: string) => ({ argb });
/**
 * In a solid pattern the foreground colour is the one that fills the cell.
 */
const fill = (argb: string): CellStyle['fill'] => ({
  type: 'pattern',
  pattern: 'solid',
  fgColor: colour(argb),
});
const thin = { style: 'thin', color: colour('FFE2E8F0') } as const;
const box: CellStyle['border'] = { top: thin, left: thin, bottom: thin, right: thin };
const centre = { horizontal: 'center', vertical: 'middle' } as const;
const left = { horizontal: 'left', vertical: 'middle' } as const;

const meaning = (background: string, ink: string): CellStyle => ({
  fill: fill(background),
  font: { bold: true, color: colour(ink) },
});
/**
 * A letter missing here, such as the D of "Dispensasi", gets no look and keeps the plain banded
 * style.
 */
const LETTER_LOOK: Record<string, CellStyle> = {
  H: meaning('FFD1FAE5', 'FF065F46'),
  T: meaning('FFFEF3C7', 'FF92400E'),
  I: meaning('FFDBEAFE', 'FF1E40AF'),
  S: meaning('FFEDE9FE', 'FF5B21B6'),
  A: meaning('FFFEE2E2', 'FF991B1B'),
};
const PASSED = meaning('FFECFDF5', 'FF047857');
const REMEDIAL = meaning('FFFFF1F2', 'FFB91C1C');
const AVERAGE = meaning('FFF3E8FF', 'FF6B21A8');
/**
 * Has no fill, so the row's band shows through behind the grey text.
 */
const NOTHING: CellStyle = { font: { color: colour('FF94A3B8') } };

/**
 * With the mark at 75, a 75 is passed and a 74.9 is remedial. Zero, a dash and other text get no
 * look, so an unscored cell isn't painted as failed.
 */
const scoreLook = (score: CellValue): CellStyle | undefined => {
  if (typeof score !== 'number' || score <= 0) return undefined;
  return score >= KKM ? PASSED : REMEDIAL;
};

/**
 * What a coloured sheet has to supply. The first three columns are expected to be number, NIS and
 * name, since `styledSheet` formats those by position and doesn't ask `look` about them.
 */
interface StyledSheet {
  name: string;
  title: string;
  subtitle: string;
  /** Of the heads; and of the line under them. */
  head: string;
  /**
   * Colour of the thicker border below the column heads.
   */
  rule: string;
  columns: readonly (readonly [header: string, width: number, grows?: boolean])[];
  rows: CellValue[][];
  /** What a cell means, by its value and column (from 0). */
  look: (value: CellValue, column: number) => CellStyle | undefined;
  /** Its first cell reaches over the second. */
  totals?: CellValue[];
}

/**
 * Rows count from 1: title, subtitle, an empty row and the column heads take 1 to 4.
 */
const FIRST_ROW = 5;

/** A sheet with its title over the whole width, banded rows and, at the end, the sums. */
function styledSheet({
  name,
  title,
  subtitle,
  head,
  rule,
  columns,
  rows,
  look,
  totals,
}: StyledSheet): SheetTask {
  const width = columns.length;
  // The row just below the data, used only when there are totals: two students fill rows 5 and 6,
  // so the sums stand in row 7.
  const lastRow = FIRST_ROW + rows.length;
  const styles: SheetTask['styles'] = [];
  const heights: Record<number, number> = { 1: 30, 2: 20, 3: 10, 4: 26 };
  const eachColumn = (draw: (column: number) => void) => {
    for (let column = 0; column < width; column++) draw(column);
  };

  // Column indexes count from 0 in this function but from 1 in the styles and merges, hence the `+
  // 1`.
  eachColumn(column =>
    styles.push({
      row: 4,
      col: column + 1,
      font: { bold: true, color: colour('FFFFFFFF') },
      fill: fill(head),
      alignment: { ...(column === 2 ? left : centre), wrapText: true },
      border: { ...box, bottom: { style: 'medium', color: colour(rule) } },
    }),
  );
  for (const [index, cells] of rows.entries()) {
    heights[FIRST_ROW + index] = 22;
    eachColumn(column => {
      // Skipping the first three columns keeps a running number or a name from being coloured as
      // if it were a score, and lets a `look` subtract 3 without going negative.
      const own = column > 2 ? look(cells[column], column) : undefined;
      const ink = column === 1 ? 'FF475569' : 'FF0F172A';
      // Font and fill fall back separately: a look that sets only a font, as `NOTHING` does, still
      // gets the white or grey band of its row.
      styles.push({
        row: FIRST_ROW + index,
        col: column + 1,
        font: own?.font ?? (column === 1 || column === 2 ? { bold: true, color: colour(ink) } : undefined),
        fill: own?.fill ?? fill(index % 2 === 0 ? 'FFFFFFFF' : 'FFF8FAFC'),
        alignment: column === 2 ? left : centre,
        border: box,
      });
    });
  }
  // The sums are styled apart from the data rows, so `look` never colours them.
  if (totals) {
    heights[lastRow] = 24;
    const edge = colour('FF475569');
    eachColumn(column =>
      styles.push({
        row: lastRow,
        col: column + 1,
        font: { name: 'Calibri', size: 10.5, bold: true, color: colour('FF0F172A') },
        fill: fill('FFF1F5F9'),
        alignment: column === 0 ? left : centre,
        border: {
          left: thin,
          right: thin,
          top: { style: 'thin', color: edge },
          bottom: { style: 'double', color: edge },
        },
      }),
    );
  }
  // Merges one row over the full table width.
  const across = (row: number) => ({ startRow: row, startCol: 1, endRow: row, endCol: width });
  // The totals are appended as an ordinary last row, which puts them at `lastRow`, where their
  // style, height and merge are waiting. The merge covers columns 1 and 2, so the second total
  // should be left empty.
  return {
    sheetName: name,
    creator: 'TaviNelo School ERP',
    headerRows: [
      {
        values: [title],
        style: {
          font: { name: 'Calibri', size: 14, bold: true, color: colour('FFFFFFFF') },
          fill: fill(head),
          alignment: centre,
        },
      },
      {
        values: [subtitle],
        style: {
          font: { name: 'Calibri', size: 10, italic: true, color: colour('FF475569') },
          fill: fill('FFF8FAFC'),
          alignment: centre,
        },
      },
      { values: [] },
    ],
    ...plainRows(columns, totals ? [...rows, totals] : rows),
    merges: [
      across(1),
      across(2),
      ...(totals ? [{ startRow: lastRow, startCol: 1, endRow: lastRow, endCol: 2 }] : []),
    ],
    styles,
    heights,
  };
}

/**
 * Keys are positions, not heads, so two columns with the same head can't overwrite each other. The
 * cells `['01', 'Ayu']` become `{ 0: '01', 1: 'Ayu' }`, matching the keys "0" and "1" of the
 * columns.
 */
const plainRows = (columns: StyledSheet['columns'], rows: readonly CellValue[][]) => ({
  columns: columns.map(([header, width, grows], index) => ({ header, key: String(index), width, grows })),
  rows: rows.map(cells => Object.fromEntries(cells.entries())),
});

const identity = ({ nis, nama }: ClassRecapRow, index: number): CellValue[] => [index + 1, nis, nama];
/**
 * Follows the order of `ATTENDANCE_STATUSES`. The heads in `overviewSheet` are written by hand in
 * that same order, so a change to one needs the other.
 */
const countsOf = ({ counts }: ClassRecapRow) => ATTENDANCE_STATUSES.map(status => counts[status]);
const spacedDate = (date: Date) => `${weekdayName(date)}, ${formatLongDate(date)}`;
/**
 * Letters in the same order as `countsOf`, so an index into one fits the other.
 */
const TOTALS = ATTENDANCE_STATUSES.map(attendanceLetter);

function overviewSheet(rows: readonly ClassRecapRow[], kelas: string, about: string, today: Date): SheetTask {
  const sums = sumCounts(rows);
  return styledSheet({
    name: 'Rincian Umum',
    title: `REKAPITULASI UMUM KELAS ${kelas}`,
    subtitle: `${about} | Tanggal Ekspor: ${spacedDate(today)}`,
    head: 'FF1E293B',
    rule: 'FFCBD5E1',
    columns: [
      ['No', 6],
      ['NIS', 15],
      ['Nama Siswa', 32, true],
      ['Hadir (H)', 13],
      ['Terlambat (T)', 15],
      ['Izin (I)', 11],
      ['Sakit (S)', 11],
      ['Alpha (A)', 11],
      ['Rata-Rata Nilai', 17],
    ],
    rows: rows.map((row, index) => [...identity(row, index), ...countsOf(row), shownMean(row)]),
    // Column 8 is the mean; columns 3 to 7 are counts. Column 3 takes `TOTALS[0]`, the look of H,
    // and only if the count is above 0, so zeros stay uncoloured.
    look: (value, column) =>
      column === 8 ? scoreLook(value) : Number(value) > 0 ? LETTER_LOOK[TOTALS[column - 3]!] : undefined,
    totals: [
      'TOTAL / RATA-RATA',
      '',
      `${rows.length} Siswa`,
      ...ATTENDANCE_STATUSES.map(status => sums[status]),
      meanGrade(rows),
    ],
  });
}

/**
 * One column for each day on which at least one student has an entry, then the five totals. The
 * totals come from the row's own counts and not from the letters shown, so a day with two lessons
 * can add more than its one letter.
 */
function attendanceSheet(rows: readonly ClassRecapRow[], kelas: string, about: string): SheetTask {
  // Sorted as stored days with the year first, then shown as day/month: that puts 16/01 before
  // 02/02, which sorting the shown text would reverse.
  const days = uniqueSorted(
    rows.flatMap(({ dailyAbsen }) => dailyAbsen.map(({ tanggal }) => tanggal)),
    comparePlain,
  );
  // Takes the row first and the day second, so the lookup is built once per student and reused for
  // each day.
  const letterOn = ({ dailyAbsen }: ClassRecapRow) => {
    // A `Map` keeps the last value set for a key. Reversing makes the first entry of a day the
    // last one set: Sakit then Hadir on one day gives Sakit.
    const first = new Map(dailyAbsen.toReversed().map(entry => [entry.tanggal, entry.status]));
    return (day: string) => {
      const stored = first.get(day)?.trim();
      const status = readAttendance(stored);
      // An unknown status shows its own first letter, "Dispensasi" as D. No entry, or only blanks,
      // gives a dash.
      return status ? attendanceLetter(status) : stored?.charAt(0).toUpperCase() || '-';
    };
  };
  // When there are no days, the totals carry the full status names with widths of their own; their
  // number and order stay the same, so `countsOf` still fits.
  return styledSheet({
    name: 'Absensi Detail',
    title: `MATRIKS PRESENSI DETAIL KELAS ${kelas}`,
    subtitle: `${about} | Keterangan: H=Hadir, T=Terlambat, I=Izin, S=Sakit, A=Alpha`,
    head: 'FF0F766E',
    rule: 'FF5EEAD4',
    columns: [
      ['No', 6],
      ['NIS', 15],
      ['Nama Siswa', 30, true],
      ...days.map(day => [`${day.slice(8)}/${day.slice(5, 7)}`, 9] as const),
      ...(days.length > 0
        ? TOTALS.map(letter => [`Total ${letter}`, 10] as const)
        : ATTENDANCE_STATUSES.map(
            (status, at) => [`${status} (${TOTALS[at]})`, [12, 14, 10, 10, 10][at]!] as const,
          )),
    ],
    rows: rows.map((row, index) => [...identity(row, index), ...days.map(letterOn(row)), ...countsOf(row)]),
    // Counts pass through here too, but a number such as 1 is no key of `LETTER_LOOK`, so the
    // total columns stay plain.
    look: value => (value === '-' ? NOTHING : LETTER_LOOK[String(value)]),
  });
}

function gradeSheet(rows: readonly ClassRecapRow[], kelas: string, about: string): SheetTask {
  // `gradesByLabel` below gets the same second argument; with a different one the labels might not
  // match and cells would turn into dashes.
  const labels = gradeColumns(rows, 'Evaluasi').map(({ label }) => label);
  const scores = rows.map(row => {
    const grades = gradesByLabel(row, 'Evaluasi');
    // The `??` keeps a score of 0 visible; `||` would turn it into a dash.
    return labels.map(label => {
      const grade = grades.get(label);
      return (grade && wholeScore(grade)) ?? '-';
    });
  });
  // Class mean per evaluation over scores above 0: 60, 0 and a dash give 60, not 30.
  const means = labels.map((_, at) => {
    const given = scores.flatMap(line => {
      const score = line[at];
      return typeof score === 'number' && score > 0 ? score : [];
    });
    // Without the length check, a column with no counted score would divide by zero and show NaN.
    return given.length > 0 ? oneDecimal(given.reduce((sum, score) => sum + score, 0) / given.length) : '-';
  });
  return styledSheet({
    name: 'Nilai Detail',
    title: `MATRIKS LEGER NILAI KELAS ${kelas}`,
    subtitle: `${about} | Skor Standar Kelulusan (KKM: ${KKM})`,
    head: 'FF581C87',
    rule: 'FFC084FC',
    columns: [
      ['No', 6],
      ['NIS', 15],
      ['Nama Siswa', 30, true],
      ...labels.map(label => [label, 16] as const),
      ['Rata-Rata Nilai', 18],
    ],
    rows: rows.map((row, index) => [...identity(row, index), ...scores[index]!, shownMean(row)]),
    // The mean is the last column, after three identity columns and the evaluations: index 5 with
    // two of them. It has one look whatever its value, while zeros and dashes among the scores
    // turn grey.
    look: (value, column) => (column === labels.length + 3 ? AVERAGE : (scoreLook(value) ?? NOTHING)),
    totals: ['RATA-RATA KELAS', '', '', ...means, meanGrade(rows)],
  });
}

/** The recap with colours that carry its meaning: overview, attendance by day, scores by evaluation. */
export function recapWorkbook(
  rows: readonly ClassRecapRow[],
  kelas: string,
  periode: string,
  mapel: string,
  today = new Date(),
): SheetTask[] {
  const about = `Mata Pelajaran: ${mapel} | Periode: ${periode}`;
  return [
    overviewSheet(rows, kelas, about, today),
    attendanceSheet(rows, kelas, about),
    gradeSheet(rows, kelas, about),
  ];
}

/**
 * `getMonth` counts from 0, hence the `+ 1`. Nothing is padded: 15 January 2024 reads 15/1/2024.
 */
const exported = (today: Date) =>
  `Diekspor pada: ${today.getDate()}/${today.getMonth() + 1}/${today.getFullYear()}`;

/** Plain cells under two lines that reach over the whole table. */
function plainSheet(
  sheetName: string,
  lines: [string, string],
  columns: StyledSheet['columns'],
  rows: CellValue[][],
): SheetTask {
  // Only the heads in row 4 get a style; the two lines above the table are merged to the number of
  // columns.
  return {
    sheetName,
    headerRows: [...lines.map(line => ({ values: [line] })), { values: [] }],
    ...plainRows(columns, rows),
    merges: [1, 2].map(row => ({ startRow: row, startCol: 1, endRow: row, endCol: columns.length })),
    // Evaluations are named after their subjects, over columns as narrow as a score.
    styles: columns.map((_, at) => ({ row: 4, col: at + 1, alignment: { wrapText: true } })),
  };
}

export function gradeMatrixSheet(
  rows: readonly ClassRecapRow[],
  kelas: string,
  mapel: string,
  today = new Date(),
): SheetTask {
  const labels = gradeColumns(rows).map(({ label }) => label);
  // The filter value for all subjects is not a subject's name, so the title then names none.
  const subject = mapel === ALL ? '' : ` (MAPEL: ${mapel.toUpperCase()})`;
  return plainSheet(
    'Matriks',
    [`MATRIKS NILAI KELAS ${kelas}${subject}`, exported(today)],
    [['NIS', 15], ['NAMA SISWA', 30, true], ...labels.map(label => [label, 12] as const), ['RATA-RATA', 15]],
    rows.map(row => {
      const grades = gradesByLabel(row);
      const scores = labels.map(label => {
        const grade = grades.get(label);
        return (grade && wholeScore(grade)) ?? '-';
      });
      return [row.nis, row.nama, ...scores, shownMean(row)];
    }),
  );
}

export function attendanceMatrixSheet(
  rows: readonly ClassRecapRow[],
  kelas: string,
  bulan: string,
  lessons: readonly LessonRow[],
  days: readonly number[],
  today = new Date(),
): SheetTask {
  // Indexed once here, because the lookup below runs for each student on each day.
  const month = lessonsByDay(lessons);
  return plainSheet(
    `Absen ${kelas}`,
    [`MATRIKS ABSENSI KELAS ${kelas}`, `Bulan: ${bulan} | ${exported(today)}`],
    [
      ['NIS', 15],
      ['NAMA SISWA', 30, true],
      ...[...days.map(String), ...LETTERS].map(header => [header, 0] as const),
    ],
    rows.map(({ nis, nama }) => {
      // Looks up the student's lesson on that day of `bulan`; a day without a letter stays empty
      // until it is written as a dash.
      const letters = days.map(day => letterOf(lessonOn(month, nis, dayIn(bulan, day))));
      // Counts only the letters of the listed days, so each total can be checked against its row.
      // A second lesson on a day isn't counted.
      const counts = countLetters(letters);
      return [nis, nama, ...letters.map(letter => letter ?? '-'), ...LETTERS.map(letter => counts[letter])];
    }),
  );
}
