/*
 * Checks the recap and matrix sheets by building real workbook bytes and reading them back, so
 * values, merges and styles are tested as a reader of the file meets them. One small class feeds
 * both tests: two students whose lessons and grades hold the awkward cases, namely one day in two
 * date forms, an unlisted status, a zero score and a missing score. The first test covers the
 * coloured recap, the second the plain matrices.
 */
import { Workbook } from '@cj-tech-master/excelts';
import { expect, it } from 'vitest';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { type GradeRow, type LessonRow, recapRows } from './recapRows';
import { attendanceMatrixSheet, gradeMatrixSheet, recapWorkbook } from './workbooks';

const created_at = '2024-01-15T00:00:00+00:00';
const lesson = (nis: string, tanggal: string, status: string): LessonRow => ({
  id: nis + tanggal + status,
  mapel: 'Fisika',
  created_at,
  nis,
  tanggal,
  status,
});
const grade = (nis: string, jenis: string, skor: number | null): GradeRow => ({
  id: nis + jenis,
  mapel: 'Fisika',
  tanggal: '15/1/2024',
  created_at,
  nis,
  jenis,
  skor,
});
/**
 * The first two rows are the same day, 15 January, with different statuses; their order matters,
 * since the day's cell shows the first one, Sakit.
 */
const lessons = [
  lesson('01', '15/01/2024', 'Sakit'),
  lesson('01', '2024-01-15', 'Hadir'),
  lesson('01', '02/02/2024', 'Dispensasi'),
  lesson('02', '16/01/2024', 'Terlambat'),
];
/**
 * Ayu has a 60 and a 0, Budi only a null: the zero must stay visible without lowering a mean, and
 * the null must become a dash.
 */
const rows = recapRows({
  students: [
    { nis: '01', nama: 'Ayu', kelas: 'X/1' },
    { nis: '02', nama: 'Budi', kelas: 'X/1' },
  ],
  attendance: new Map(['01', '02'].map(nis => [nis, lessons.filter(row => row.nis === nis)])),
  grades: [grade('01', 'PTS', 60), grade('01', 'UH', 0), grade('02', 'UH', null)],
});
/**
 * Months count from 0, so this is 15 January. A fixed day keeps the export lines predictable.
 */
const today = new Date(2024, 0, 15);

const sheetsOf = async (file: ArrayBuffer, count: number) =>
  Promise.all(Array.from({ length: count }, async (_, at) => (await readSheet(file, at)).rows));

it('the recap opens again with its three sheets, sums and colours', async () => {
  const file = await buildWorkbook(recapWorkbook(rows, 'X/1', 'semua', 'Fisika', today));
  const [overview, attendance, grades] = await sheetsOf(file, 3);
  expect(overview!.slice(0, 2).map(([first]) => first)).toEqual([
    'REKAPITULASI UMUM KELAS X/1',
    'Mata Pelajaran: Fisika | Periode: semua | Tanggal Ekspor: Senin, 15 Januari 2024',
  ]);
  // Ayu's mean is 60 and not 30, because the 0 is left out. Budi has no score to average, so he
  // gets a dash and doesn't lower the class mean.
  expect(overview!.slice(4)).toEqual([
    [1, '01', 'Ayu', 1, 0, 0, 1, 0, 60],
    [2, '02', 'Budi', 0, 1, 0, 0, 0, '-'],
    ['TOTAL / RATA-RATA', '', '2 Siswa', 1, 1, 0, 1, 0, 60],
  ]);
  // Both forms of a stored day are one column.
  expect(attendance!.slice(3)).toEqual([
    [
      'No',
      'NIS',
      'Nama Siswa',
      '15/01',
      '16/01',
      '02/02',
      'Total H',
      'Total T',
      'Total I',
      'Total S',
      'Total A',
    ],
    [1, '01', 'Ayu', 'S', '-', 'D', 1, 0, 0, 1, 0],
    [2, '02', 'Budi', '-', 'T', '-', 0, 1, 0, 0, 0],
  ]);
  // The UH column holds a 0 and a dash, so nothing is left to average and its class mean is a
  // dash.
  expect(grades!.slice(3)).toEqual([
    ['No', 'NIS', 'Nama Siswa', 'Fisika - PTS', 'Fisika - UH', 'Rata-Rata Nilai'],
    [1, '01', 'Ayu', 60, 0, 60],
    [2, '02', 'Budi', '-', '-', '-'],
    ['RATA-RATA KELAS', '', '', 60, '-', 60],
  ]);

  // The rows compared above hold values only; fonts, heights and merges need the workbook itself.
  const book = new Workbook();
  await book.xlsx.load(file);
  const sheet = book.getWorksheet('Nilai Detail')!;
  expect(book.creator).toBe('TaviNelo School ERP');
  // D5 is the first student's first evaluation: 60 is under the pass mark of 75, hence the bold
  // red.
  expect(sheet.getCell('D5').font).toMatchObject({ bold: true, color: { argb: 'FFB91C1C' } });
  expect([sheet.getRow(1).height, sheet.getRow(5).height]).toEqual([30, 22]);
  // C1 lies inside the merged title, so its master is the first cell of that range.
  expect(sheet.getCell('C1').master.address).toBe('A1');
});

it('the plain matrices hold the first lesson of a day and whole scores', async () => {
  const file = await buildWorkbook([
    gradeMatrixSheet(rows, 'X/1', 'Fisika', today),
    attendanceMatrixSheet(rows, 'X/1', '2024-01', lessons, [14, 15, 16], today),
  ]);
  const [grades, month] = await sheetsOf(file, 2);
  expect(grades).toEqual([
    ['MATRIKS NILAI KELAS X/1 (MAPEL: FISIKA)', '', '', '', ''],
    ['Diekspor pada: 15/1/2024', '', '', '', ''],
    ['', '', '', '', ''],
    ['NIS', 'NAMA SISWA', 'Fisika - PTS', 'Fisika - UH', 'RATA-RATA'],
    ['01', 'Ayu', 60, 0, 60],
    ['02', 'Budi', '-', '-', '-'],
  ]);
  // These totals count the letters shown in the row: Ayu has S 1 and H 0 here, while the recap
  // above gives her H 1 as well. The February lesson falls outside the month.
  expect(month!.slice(3)).toEqual([
    ['NIS', 'NAMA SISWA', '14', '15', '16', 'H', 'S', 'I', 'A', 'T'],
    ['01', 'Ayu', '-', 'S', '-', 0, 1, 0, 0, 0],
    ['02', 'Budi', '-', '-', 'T', 0, 0, 0, 0, 1],
  ]);
});
