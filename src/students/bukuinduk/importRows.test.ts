/*
 * Checks how spreadsheet rows become students to add or change, with rows built as plain arrays in
 * the template's column order. They pass through readStudents, whose students then go to
 * compareStudents beside the stored ones and the school's classes. Messages are compared word for
 * word in places, so new wording in importRows.ts has to be carried over here.
 */
import { expect, test } from 'vitest';
import { type StoredStudent, TEMPLATE } from './importColumns';
import { compareStudents, describeDoubles, isRenamed, readStudents } from './importRows';

const HEADS: string[] = TEMPLATE.map(({ header }) => header);
/**
 * The template's own sample row. readStudents skips it by its number and name together, so it
 * shows up neither as a student nor as a left-out row.
 */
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
      'Jenis Kelamin (L/P)': 'perempuan',
      'Tanggal Lahir (DD-MM-YYYY / YYYY-MM-DD)': 'kemarin',
    }),
    line('007', 'Ani Lestari', 'X-1'),
    line('9', 'Dodi', 'X-1', { 'Jenis Kelamin (L/P)': 'X' }),
    line('-', 'Eka', 'X-1'),
    line('–', 'Fajar', 'X-1'),
    line(131232010001200000, 'Gita', 'X-1'),
    line('10', 'Hana', 'X-1', { 'No. HP': '6,28123E+12' }),
  ]);
  // Row 8 comes before row 7 because a Map keeps a key's first place when its value is replaced.
  // The later row replaces the earlier one whole: the birth date of row 5 is not carried over.
  expect(
    students.map(({ row, student: { nis, nama, jk, tanggal_lahir } }) => [row, nis, nama, jk, tanggal_lahir]),
  ).toEqual([
    [8, '007', 'Ani Lestari', undefined, undefined],
    [7, '8', 'Citra', 'P', 'kemarin'],
  ]);
  // Row numbers count the title and the blank row too, so the heads are row 3 and Budi is row 6. A
  // lone dash counts as an empty number. Gita's number is beyond what a JavaScript number holds
  // exactly, and Hana's phone is already in exponent form, so their digits can't be recovered.
  expect(incomplete).toEqual([
    'Baris 6 (Budi) dilewati: NIS, Kelas kosong.',
    'Baris 9 (Dodi) dilewati: Jenis Kelamin "X" bukan L atau P.',
    'Baris 10 (Eka) dilewati: NIS kosong.',
    'Baris 11 (Fajar) dilewati: NIS kosong.',
    'Baris 12 (Gita) dilewati: NIS tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks.',
    'Baris 13 (Hana) dilewati: No. HP tersimpan sebagai angka dan kehilangan digit; ubah format selnya menjadi Teks.',
  ]);
  expect(describeDoubles(doubled)).toContain(
    '1 baris dengan NIS ganda di Excel (hanya baris terakhir yang diproses): Ani Lestari (NIS: 007)',
  );
});

// No rows at all, only the sample row, and heads without the template's first column. Only the
// last has no head row, which adds the hint about differing column titles.
test.each([
  [[], 'File Excel kosong.'],
  [[HEADS, EXAMPLE], /^Tidak ada data valid/],
  [
    [
      ['Nama', 'Kelas'],
      ['Ani', 'X-1'],
    ],
    /^Tidak ada data valid.* Judul kolom di file ini berbeda/,
  ],
])('a file without students is refused with the reason', (rows, reason) => {
  expect(() => readStudents(rows)).toThrow(reason);
});

const ANI: StoredStudent = {
  id: 'ani',
  nis: '0099',
  nis_lama: ['5'],
  nama: 'Ani Lestari',
  kelas: 'X-1',
  status: 'Aktif',
  jk: 'P',
  no_hp: '0812',
  nisn: null,
  alamat: 'Jl. Melati',
  tempat_lahir: null,
  tanggal_lahir: '2010-01-05',
  nama_ayah: 'Adi',
  pekerjaan_ayah: null,
  nama_ibu: null,
  pekerjaan_ibu: null,
  agama: null,
};

// An expected object is the whole change, so a field missing from it must stay untouched. 99 finds
// 0099 because no other stored number is the same without its zeros, and the number itself is
// never part of a change. The former number 5 counts only together with her name.
test.each<[what: string, row: unknown[], change: object | 'new' | null]>([
  ['the same, with most cells empty', line('0099', 'Ani Lestari', 'X-1'), null],
  ['a number without its zeros', line(99, 'Ani Lestari', 'XI-1'), { kelas: 'XI-1' }],
  [
    'a class in other letters',
    line('0099', 'Ani Lestari', 'x-1', { 'No. HP': 81234567890 }),
    { no_hp: '081234567890' },
  ],
  [
    'a national number as a number',
    line('0099', 'Ani Lestari', 'X-1', { NISN: 101234567 }),
    { nisn: '0101234567' },
  ],
  ['her sex in a word', line('0099', 'Ani Lestari', 'X-1', { 'Jenis Kelamin (L/P)': 'Perempuan' }), null],
  ['her faith', line('0099', 'Ani Lestari', 'X-1', { Agama: 'Hindu' }), { agama: 'Hindu' }],
  ['a number that she had before', line('5', 'ANI LESTARI', 'X-1'), { nama: 'ANI LESTARI' }],
  ['such a number, given to somebody else', line('5', 'Budi', 'X-1'), 'new'],
  ['another number', line('0100', 'Ani Lestari', 'X-1'), 'new'],
])('%s changes of a stored student what the row says', (_, row, expected) => {
  const { added, changes } = compareStudents(readStudents([HEADS, row] as never).students, [ANI], ['X-1']);
  expect(added.length > 0 ? 'new' : (changes[0]?.change ?? null)).toEqual(expected);
});

test('a class is written as the school writes it, a new one as most rows of the file do', () => {
  // Each row gets its own number, since readStudents would fold equal ones into one student.
  const classes = ['Ia', 'x-1', 'X-1', 'Kelas  X-1', 'X-1', 'Kelas X-2', 'KB', 'kb', 'X 1', 'X2'].map(
    (kelas, at) => line(at + 1, 'Siswa', kelas),
  );
  const { added } = compareStudents(readStudents([HEADS, ...classes]).students, [], ['IA']);
  // X-1 wins with two rows over spellings with one. KB and kb tie, and the capitals win. Ia
  // follows the school's IA, whatever the file prefers.
  expect(added.map(({ student }) => student.kelas)).toEqual([
    'IA',
    'X-1',
    'X-1',
    'X-1',
    'X-1',
    'X-2',
    'KB',
    'KB',
    'X-1',
    'X-2',
  ]);
});

// Capitals and an apostrophe don't make another person, and a change without a name renames
// nobody.
test.each([
  ['ANI LESTARI', false],
  ["Ani Les'tari", false],
  ['Siswa Impor 12', true],
  [undefined, false],
])('a row that calls Ani Lestari "%s" gives her number to somebody else: %s', (nama, expected) => {
  expect(isRenamed({ row: 4, student: ANI, change: { nama } })).toBe(expected);
});
