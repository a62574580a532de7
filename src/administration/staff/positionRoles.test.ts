/*
 * Checks how positions become roles, as pure calls without a backend. The three tables cover what
 * a position brings, what an account keeps when the position changes, and what the maker of an
 * account may hand out.
 */
import { expect, test } from 'vitest';
import { deriveSyncedRole, rolesOfPosition, rolesToGive } from './positionRoles';

test.each([
  ['Kepala Sekolah', 'kepsek'],
  ['Plt. kepala  madrasah', 'kepsek'],
  ['Kamad', 'kepsek'],
  ['Wakil Kepala Sekolah', 'admin_akademik'],
  ['Waka Sarpras', 'admin_akademik, sarpras'],
  ['Kepala Laboratorium', ''],
  ['Kepala Tata Usaha', ''],
  ['Ketua Jurusan', ''],
  ['Perwakilan Yayasan', ''],
  ['Koordinator Sarpras', 'sarpras'],
  [null, ''],
])('the position "%s" brings "%s"', (position, roles) => {
  expect(rolesOfPosition(position).join(', ')).toBe(roles);
});

// Only head and deputy roles give way to the position. With "guru, nonaktif" and "Waka Kurikulum",
// the block is set aside, admin_akademik joins guru, and nonaktif goes back to the end. "kepsek"
// without a position would leave nothing, so guru fills in.
test.each([
  ['guru', 'Kepala Sekolah', 'guru, kepsek'],
  ['kepala_sekolah, guru', 'Guru', 'guru'],
  ['kepala_sekolah', 'Kepala Sekolah', 'kepala_sekolah'],
  ['kepsek', null, 'guru'],
  ['guru, guru_bk, admin_keuangan, admin_akademik', 'Bendahara', 'guru, guru_bk, admin_keuangan'],
  ['guru, nonaktif', 'Waka Kurikulum', 'guru, admin_akademik, nonaktif'],
  ['admin_tu, sarpras', 'Kepala Tata Usaha', 'admin_tu, sarpras'],
])('an account with "%s" has, as "%s", the roles "%s"', (role, position, next) => {
  expect(deriveSyncedRole(role, position)).toBe(next);
});

test.each([
  ['staf_tu', 'Waka Sarpras', ['guru', 'sarpras'], ['admin_akademik']],
  ['kepala_tu', 'Kepala Sekolah', ['guru', 'kepsek'], []],
  ['kepsek', 'Kepala Sekolah', ['guru', 'kepsek'], []],
])('"%s" makes the account of a "%s" with what may be given', (giver, position, given, missing) => {
  expect(rolesToGive(position, giver)).toEqual({ given, missing });
});
