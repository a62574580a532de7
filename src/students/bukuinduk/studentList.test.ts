/*
 * Checks the book's index and filter on three students, then three helpers from the student
 * module: missing data, the shown form of a date and the class of entry. The index is built once
 * as the module loads and filterBook only reads it, so the cases share it and can run in any
 * order.
 */
import { expect, test } from 'vitest';
import { classOfEntry, formatStudentDate, listIncompleteStudentData } from '../student';
import type { ListedStudent } from './queries';
import { ALL_STUDENTS, filterBook, indexBook, type StudentFilter } from './studentList';

const BLANK: ListedStudent = {
  id: '',
  nis: '',
  nisn: null,
  nama: '',
  kelas: 'X-1',
  jk: null,
  status: 'Aktif',
  alamat: null,
  no_hp: null,
  tempat_lahir: null,
  tanggal_lahir: null,
  foto: null,
  tgl_masuk: null,
  sekolah_asal: null,
  nama_ayah: null,
  tgl_mutasi: null,
  sekolah_tujuan: null,
  alasan_mutasi: null,
  nama_ibu: null,
  berkas_kk: null,
  berkas_ijazah: false,
  berkas_akta: true,
};
/**
 * Student 007 has a phone number that contains 125, so a search for 125 finds two students.
 * Student 125 counts as a transfer by the former school alone, 300 by the entry date alone.
 */
const BOOK = indexBook([
  { ...BLANK, nis: '007', nama: 'Ani Lestari', jk: 'P', no_hp: '08125' },
  { ...BLANK, nis: '125', nama: 'Budi', jk: 'Laki-laki', kelas: 'X-10', sekolah_asal: 'SMP 2' },
  { ...BLANK, nis: '300', nama: 'Citra', kelas: 'X-2', tgl_masuk: '2026-07-15' },
]);

test.each<[Partial<StudentFilter>, string]>([
  [{}, '007 125 300'],
  [{ search: ' LEST' }, '007'],
  [{ search: '125' }, '007 125'],
  // Where one part ends and the next begins nobody's number stands.
  [{ search: 'budi1' }, ''],
  [{ sex: 'L' }, '125'],
  [{ sex: 'P' }, '007'],
  [{ origin: 'Mutasi Masuk' }, '125 300'],
  [{ origin: 'Reguler', kelas: 'X-1' }, '007'],
])('the filter %j leaves "%s"', (filter, numbers) => {
  const left = filterBook(BOOK, { ...ALL_STUDENTS, ...filter });
  expect(left.map(({ nis }) => nis).join(' ')).toBe(numbers);
});

test('classes stand in the order in which people count them', () => {
  expect(BOOK.classes).toEqual(['X-1', 'X-2', 'X-10']);
});

test('one parent is enough, and a paper counts only when it is there', () => {
  // BLANK holds null for one paper, false for another and true for the third: the first two are
  // reported, the third is not.
  expect(listIncompleteStudentData({ ...BLANK, nisn: '1', alamat: 'Jl. A', nama_ibu: 'Sri' })).toEqual([
    'Pas Foto',
    'Fotokopi KK',
    'Ijazah Sebelumnya',
  ]);
});

test.each([
  ['2010-01-05', '05-01-2010'],
  ['', '-'],
  ['kemarin', 'kemarin'],
])('the stored day "%s" is shown as %s', (stored, shown) => {
  expect(formatStudentDate(stored)).toBe(shown);
});

test.each([
  ['X-1', null, 'X-1'],
  ['7A', '2024-07-15', '7A'],
  // Came from another school in January.
  ['XI-IPA-1', '2027-01-04', 'XI-IPA-1'],
  ['XI-IPA-1', '2025-07-15', null],
  ['XII-1', null, null],
])('of a student in %s who came on %s the book says "admitted to %s"', (kelas, tgl_masuk, entry) => {
  // With 28 February 2027 as today, January 2027 lies in the running school year, so the present
  // class is also the class of entry. July 2025 lies a school year back, and null is expected
  // instead of a guess.
  expect(classOfEntry({ kelas, tgl_masuk }, '2027-02-28')).toBe(entry);
});
