import { expect, test } from 'vitest';
import { compareStudents, describeDoubles, readStudents, TEMPLATE } from './importRows';

const HEADS = TEMPLATE.map(({ header }) => header);
const EXAMPLE = TEMPLATE.map(({ example }) => example);

/** A row with number, name and class, and whatever else a test looks at. */
const line = (
  nis: string | number,
  nama: string,
  kelas: string,
  more: Record<string, string | number> = {},
) =>
  HEADS.map(
    head =>
      ({ 'NIS (Wajib)': nis, 'Nama Lengkap (Wajib)': nama, 'Kelas (Wajib)': kelas, ...more })[head] ?? '',
  );

test('a file with titles above its heads gives its students, and names each row that it leaves out', () => {
  const { students, incomplete, doubled } = readStudents([
    ['SMA Nusantara'],
    [],
    HEADS,
    EXAMPLE,
    line('007', 'Ani', 'X-1', { 'Tanggal Lahir (DD-MM-YYYY / YYYY-MM-DD)': 40179 }),
    line('', 'Budi', ''),
    line(8, ' Citra ', 'X-2', {
      'Jenis Kelamin (L/P)': 'P',
      'Tanggal Lahir (DD-MM-YYYY / YYYY-MM-DD)': 'kemarin',
    }),
    line('007', 'Ani Lestari', 'X-1'),
  ]);
  expect(
    students.map(({ row, student: { nis, nama, jk, tanggal_lahir } }) => [row, nis, nama, jk, tanggal_lahir]),
  ).toEqual([
    [8, '007', 'Ani Lestari', 'L', null],
    [7, '8', 'Citra', 'P', 'kemarin'],
  ]);
  expect(incomplete).toEqual(['Baris 6 (Budi) dilewati: NIS, Kelas kosong.']);
  expect(describeDoubles(doubled)).toContain(
    '1 baris dengan NIS ganda di Excel (hanya baris terakhir yang diproses): Ani Lestari (NIS: 007)',
  );
});

test.each([
  [[], 'File Excel kosong.'],
  [[HEADS, EXAMPLE], /^Tidak ada data valid/],
  [
    [
      ['Nama', 'Kelas'],
      ['Ani', 'X-1'],
    ],
    /^Tidak ada data valid/,
  ],
])('a file without students is refused with the reason', (rows, reason) => {
  expect(() => readStudents(rows)).toThrow(reason);
});

test('only new and changed students are written, and a missing value is no change', () => {
  const { students } = readStudents([
    HEADS,
    line('1', 'Ani', 'X-1'),
    line('2', 'Budi', 'XI-1', { 'No. HP': '0812' }),
    line('3', 'Citra', 'X-1'),
  ]);
  const stored = students
    .slice(0, 2)
    .map(({ student }) => ({ ...student, alamat: null, kelas: 'X-1', no_hp: null }));
  const { toWrite, changes } = compareStudents(students, stored);
  expect(toWrite.map(({ student }) => student.nis)).toEqual(['2', '3']);
  expect(changes).toEqual([
    {
      nis: '2',
      nama: 'Budi',
      fields: [
        { name: 'KELAS', before: 'X-1', after: 'XI-1' },
        { name: 'NO HP', before: '', after: '0812' },
      ],
    },
  ]);
});
