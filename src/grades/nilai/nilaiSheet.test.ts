/*
 * Runs the score import against sheets built by the template code and against hand-written rows.
 * The first test makes a full round trip: template task, workbook, rows read back, parse result.
 * The others feed rows straight to the parser to show how a student is found and in which list an
 * unusable row ends, then check the naming helpers.
 */
import { expect, test } from 'vitest';
import { buildWorkbook } from '@/core/spreadsheet/buildWorkbook';
import { readSheet } from '@/core/spreadsheet/readSheet';
import { importTargetName, otherSubject, parseNilaiExcelSheet } from './nilaiSheet';
import { buildNilaiTemplateExcelTask, sheetNameOf, templateFileName } from './nilaiTemplate';

const students = [
  { nis: '00123', nama: "Nur'aini  Salsabila" },
  { nis: '456', nama: 'Budi Santoso' },
  { nis: '789', nama: 'Citra Dewi' },
];

test('a filled template comes back as it went out', async () => {
  const task = buildNilaiTemplateExcelTask({
    jenis: 'Sumatif 1: Bab 2/3',
    kelas: 'X-1',
    mapel: 'Matematika',
    kkm: 78,
    tahunAjaran: '2026/2027',
    semester: 'Ganjil',
    students,
    existingScores: { '00123': 77.4, '456': '78', '789': ' ' },
  });
  // Rows come out sorted by name. 77.4 is rounded to 77, and the blank ' ' becomes null rather
  // than 0.
  expect(task.rows.map(({ nama, nilai }) => [nama, nilai])).toEqual([
    ['Budi Santoso', 78],
    ['Citra Dewi', null],
    ["Nur'aini  Salsabila", 77],
  ]);
  // Only the third student has a score below 78. Students start at row 7, so the cell is row 9,
  // column 4.
  const rose = task.styles!.filter(style => style.fill?.fgColor.argb === 'FFFFF1F2');
  expect(rose.map(({ row, col }) => [row, col])).toEqual([[9, 4]]);

  const { rows, sheetNames } = readSheet(await buildWorkbook(task), 0);
  expect(sheetNames).toEqual(['Sumatif 1 Bab 2 3']);
  const sheet = parseNilaiExcelSheet({ rows, sheetName: sheetNames[0]!, students, defaultKkm: 70 });
  // The 78 written in the sheet must win over defaultKkm: with 70 both students would pass and
  // remedialCount would be 0. The mean is (78 + 77) / 2 = 77.5.
  expect(sheet).toMatchObject({
    detectedJenis: 'Sumatif 1: Bab 2/3',
    detectedKelasMapel: 'X-1/Matematika',
    detectedKkm: 78,
    scoresByNis: { '456': '78', '00123': '77' },
    emptyCount: 1,
    tuntasCount: 1,
    remedialCount: 1,
    avgScore: 77.5,
    invalidRows: [],
    unmatchedRows: [],
  });
  expect(otherSubject(sheet, "mate-matika'")).toBeNull();
  expect(otherSubject(sheet, 'MTK')).toBeNull();
  expect(otherSubject(sheet, 'Fisika')).toBe('Matematika');
});

test('a sheet of one’s own: found by name or number, and every unusable row named', () => {
  // The pass mark 120 is out of range and ignored. The heads stand in the second row, so data
  // starts at row 3. '85,5' becomes 85.5 and is rounded to 86. '0456' finds '456' once leading
  // zeros are cut, and the last row's 0 then replaces that student's 60, as a later row wins. The
  // '-' counts as empty; the wholly blank row doesn't.
  const rows = [
    ['KKM / KKTP', 120],
    ['Nama Siswa', 'NISN', 'Skor'],
    ['nur’aini salsabila', '', '85,5'],
    ['', '0456', 60],
    ['Citra Dewi', '', '-'],
    ['Citra Dewi', '', 101],
    ['', '', 'abc'],
    ['', '', 50],
    ['Tamu', '9', '70'],
    ['', '', ''],
    ['BUDI SANTOSO', '', 0],
  ];
  expect(parseNilaiExcelSheet({ rows, sheetName: 'Lembar', students })).toMatchObject({
    detectedJenis: 'Lembar',
    detectedKkm: null,
    scoresByNis: { '00123': '86', '456': '0' },
    emptyCount: 1,
    invalidRows: [
      { rowNumber: 6, label: 'Citra Dewi', rawValue: '101' },
      { rowNumber: 7, label: 'Baris 7', rawValue: 'abc' },
    ],
    unmatchedRows: [
      { rowNumber: 8, nis: '-', nama: '-', skor: 50 },
      { rowNumber: 9, nis: '9', nama: 'Tamu', skor: 70 },
    ],
  });
});

test('two students of one name are told apart by their numbers alone', () => {
  const namesakes = [...students, { nis: '7', nama: 'Rizki' }, { nis: '8', nama: 'RIZKI' }];
  const rows = [
    ['NIS', 'Nama', 'Nilai'],
    ['', 'Rizki', 90],
    ['8', 'Rizki', 80],
  ];
  expect(parseNilaiExcelSheet({ rows, sheetName: 'UH', students: namesakes })).toMatchObject({
    scoresByNis: { '8': '80' },
    ambiguousRows: [{ rowNumber: 2, nama: 'Rizki' }],
  });
});

test('a row with one student’s number and another’s name is nobody’s', () => {
  // '456' is Budi's number while the name is Citra's, so the score goes to neither. 'Citra D.' is
  // no classmate's name and contradicts nothing, so there the number decides.
  const rows = [
    ['NIS', 'Nama', 'Nilai'],
    ['456', 'Citra Dewi', 90],
    ['789', 'Citra D.', 80],
  ];
  expect(parseNilaiExcelSheet({ rows, sheetName: 'UH', students })).toMatchObject({
    scoresByNis: { '789': '80' },
    mixedRows: [{ rowNumber: 2, nama: 'Citra Dewi' }],
  });
});

// Generic sheet names give way to the current evaluation, and to 'UH 1' when that is blank. 'Sheet
// Akhir' survives because the pattern wants only digits after "sheet".
test.each([
  ['UH 3', 'PTS', 'UH 3'],
  ['Sheet 1', 'PTS', 'PTS'],
  ['template  nilai', ' ', 'UH 1'],
  ['Sheet Akhir', '', 'Sheet Akhir'],
])('a sheet called %j is saved as %3$j', (detectedJenis, current, target) => {
  const sheet = parseNilaiExcelSheet({ rows: [], sheetName: detectedJenis, students });
  expect(importTargetName(sheet, current)).toBe(target);
});

test('names that files and sheets can have', () => {
  expect(sheetNameOf('[?*]')).toBe('Template Nilai');
  expect(sheetNameOf('x'.repeat(40))).toHaveLength(28);
  // One of the two hyphens before UH joins the parts, the other replaces the quotation mark.
  expect(templateFileName('X/1', 'Seni  Budaya', '"UH" 1')).toBe(
    'Template Nilai-X-1-Seni Budaya--UH- 1.xlsx',
  );
});
