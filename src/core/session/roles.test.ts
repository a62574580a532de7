/*
 * Runs stored role, homeroom and school texts through the session helpers, then passes role and
 * homeroom pairs to `mayOpen` with the role lists of the real page table. A change to that table
 * can therefore fail the last test here.
 */
import { expect, it } from 'vitest';
import { PAGES } from '../app/pageTable';
import { mayOpen } from '../app/RoleGuard';
import { isSmaSchoolName, isUserReadOnly, isWaliKelasAssigned, normalizeRoles } from './roles';

// Order is kept, and the empty word after a trailing comma is dropped before the fallback to
// `guru` is considered.
it.each([
  ['', ['guru']],
  ['Admin, Walas', ['super_admin', 'wali_kelas']],
  ['kepsek', ['kepala_sekolah']],
  ['superadmin,guru_bk', ['super_admin', 'guru_bk']],
  ['guru, wali kelas,', ['guru', 'wali_kelas']],
])('folds the role text "%s"', (text, roles) => {
  expect(normalizeRoles(text)).toEqual(roles);
});

it.each([' - ', 'NULL', 'Tidak Ada', '', undefined, 7])('takes %s for no homeroom class', value => {
  expect(isWaliKelasAssigned(value)).toBe(false);
});

// `SMAN1` fails because a digit is a word character, so no `\b` follows `SMAN`. An apostrophe left
// in "Ma'arif" would make `MA` a word of its own.
it.each([
  ['SMAN 1 Kota', true],
  ['MA Al Hikmah', true],
  ['Madrasah  Aliyah Negeri', true],
  ['SMPN 2', false],
  ["MTs Ma'arif", false],
  ['MTs Ma’arif NU', false],
  ['SMAN1', false],
  ['SD Mawar', false],
])('tells whether "%s" is an upper-secondary school', (name, expected) => {
  expect(isSmaSchoolName(name)).toBe(expected);
});

it('lets a principal watch, unless the principal also owns the installation', () => {
  expect(isUserReadOnly('kepala_sekolah, guru')).toBe(true);
  expect(isUserReadOnly('kepala_sekolah, super_admin')).toBe(false);
});

// One `nonaktif` among the words shuts a page that `guru` alone opens.
it.each([
  ['guru', '-', '/presensi', true],
  ['guru', '-', '/tu', false],
  ['', '-', '/presensi', true],
  ['guru', 'X-1', '/walikelas', true],
  ['guru', 'tidak ada', '/walikelas', false],
  ['guru, nonaktif', '-', '/presensi', false],
  ['admin', '-', '/akun', true],
  ['owner', '-', '/keuangan', true],
  ['siswa', '-', '/ibadah', true],
  ['kasir', '-', '/', true],
  ['siswa', '-', '/absensi', false],
  ['guru_bk', '-', '/absensi', true],
] as const)('%s (homeroom %s) at %s: %s', (role, waliKelas, path, expected) => {
  expect(mayOpen({ role, waliKelas }, PAGES[path].roles)).toBe(expected);
});
