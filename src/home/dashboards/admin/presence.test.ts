import { expect, test } from 'vitest';
import { absentStudents, countPresence, type LessonMark, missingClasses } from './presence';

const mark = (nis: string | null, status: string, nama = `Siswa ${nis}`, kelas = 'X-1'): LessonMark => ({
  nis,
  nama,
  kelas,
  status,
});

test('a student counts once a day, and one lesson is enough to have been there', () => {
  const marks = [
    mark('1', 'Izin'),
    mark('1', 'Hadir'),
    mark('2', 'Alpha'),
    mark('2', 'Sakit'),
    mark('3', 'Terlambat'),
    mark('4', 'hadir'),
    mark(null, 'Hadir', 'Tanpa Nomor'),
    mark(null, 'Hadir', 'Tanpa Nomor'),
    mark(null, 'Hadir', ''),
  ];
  expect(countPresence(marks)).toEqual({ hadir: 2, absen: 3 });
  const listed = absentStudents(marks).map(({ nis, status }) => [nis, status]);
  expect(listed).toEqual([
    ['2', 'Sakit'],
    ['3', 'Terlambat'],
    ['4', 'hadir'],
  ]);
  expect(absentStudents(marks.toReversed()).map(({ nis }) => nis)).toEqual(['2', '3', '4']);
});

test.each([
  [['X-1', 'X-2'], ['X-1', 'X-2'], null],
  [['X-1', 'X-2'], [], 'Belum ada satupun kelas yang mengisi presensi hari ini.'],
  [['A', 'B', 'C', 'D'], ['D'], 'Terdapat 3 kelas yang belum mengisi presensi hari ini (A, B, C).'],
  [
    ['A', 'B', 'C', 'D', 'E', 'F'],
    ['B'],
    'Terdapat 5 kelas yang belum mengisi presensi hari ini (A, C, D, dll).',
  ],
  [[], [], null],
])('of %j with attendance in %j: %s', (classes, done, sentence) => {
  expect(
    missingClasses(
      classes,
      done.map(kelas => ({ kelas })),
    ),
  ).toBe(sentence);
});
