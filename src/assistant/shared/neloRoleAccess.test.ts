/*
 * Checks which lenses an account gets, in what order, which one it begins with, and under which
 * names its homeroom class is looked up. Plain user records go straight into the resolver, so each
 * row shows how role, position, subjects and class combine.
 */
import { expect, test } from 'vitest';
import { classFilter, type LensUser, resolveNeloRoleLens } from './neloRoleAccess';

/**
 * Compared as an ordered list, so it has to follow the order of `PRINCIPAL_LENSES`.
 */
const WHOLE_SCHOOL = [
  'kepala_sekolah',
  'admin_keuangan',
  'waka_kurikulum',
  'waka_kesiswaan',
  'guru_bk',
  'staf_tu',
];

// "guru_bk" also gets `guru_mapel` because its text contains "guru"; "bk" doesn't. The subject
// alone never gives `guru_bk`, and a homeroom role without a class gives no homeroom lens. For
// "tatib" the "-" counts as no subject, so no duty matches and the fallback lens, a `pegawai`, is
// left.
test.each<[string, LensUser, string[]]>([
  ['a principal', { role: 'kepala_sekolah', wali_kelas: '-' }, WHOLE_SCHOOL],
  ['a principal, as older accounts write it', { role: 'kepsek' }, WHOLE_SCHOOL],
  ['a principal by position', { role: 'guru', jabatan: 'Kepala Sekolah', mapel: 'Fisika' }, WHOLE_SCHOOL],
  ['an owner with a class', { role: 'superadmin', waliKelas: 'X-1' }, [...WHOLE_SCHOOL, 'wali_kelas']],
  ['a homeroom teacher', { role: 'guru, wali_kelas', wali_kelas: 'X-1' }, ['wali_kelas', 'guru_mapel']],
  ['a homeroom role without a class', { role: 'guru, wali_kelas' }, ['guru_mapel']],
  ['a counsellor', { role: 'bk' }, ['guru_bk']],
  ['a counsellor by the full word', { role: 'guru_bk' }, ['guru_bk', 'guru_mapel']],
  ['a teacher of the subject alone', { role: 'guru', mapel: 'Bimbingan Konseling' }, ['guru_mapel']],
  ['the duty desk', { role: 'guru_piket' }, ['guru_mapel']],
  ['an academic administrator', { role: 'admin_akademik' }, ['waka_kurikulum']],
  ['a cashier', { role: 'kasir' }, ['admin_keuangan']],
  ['facility staff', { role: 'inventaris' }, ['pegawai']],
  ['the office', { role: 'admin_tu' }, ['staf_tu']],
  ['no role at all', { role: '' }, ['guru_mapel']],
  ['a role that the assistant doesn’t know', { role: 'tatib', mapel: '-' }, ['pegawai']],
])('%s has the lenses', (_who, user, lenses) => {
  const { availableRoles, primaryRole } = resolveNeloRoleLens(user);
  expect(availableRoles.map(({ role }) => role)).toEqual(lenses);
  expect(primaryRole).toBe(lenses[0]);
});

test('a homeroom lens names its class', () => {
  const { availableRoles, defaultTargetKelas } = resolveNeloRoleLens({ role: 'guru', wali_kelas: ' X-1 ' });
  expect(defaultTargetKelas).toBe('X-1');
  expect(availableRoles[0]).toMatchObject({ label: 'Wali Kelas X-1', targetKelas: 'X-1' });
});

test('the wanted lens comes first only for those who hold it; finance is for whoever opens the portal', () => {
  const principal = resolveNeloRoleLens({ role: 'kepala_sekolah' }, 'admin_keuangan');
  expect(principal.primaryRole).toBe('admin_keuangan');
  // Only finance moves to the front of the list; another preferred lens, such as `guru_bk` below,
  // changes `primaryRole` and leaves the order alone.
  expect(principal.availableRoles.map(({ role }) => role).slice(0, 2)).toEqual([
    'admin_keuangan',
    'kepala_sekolah',
  ]);
  expect(resolveNeloRoleLens({ role: 'guru' }, 'wali_kelas').primaryRole).toBe('guru_mapel');
  // The empty objects match any lens, but the length must still be six.
  expect(resolveNeloRoleLens({ role: 'kepala_sekolah' }, 'guru_bk')).toMatchObject({
    primaryRole: 'guru_bk',
    availableRoles: [{ role: 'kepala_sekolah' }, {}, {}, {}, {}, {}],
  });
});

test('the staff register may name further duties', () => {
  const staff = { jabatan: 'Guru', tugas_tambahan: 'Waka Kurikulum' };
  // An object in second place is read as the register's entry, a string as the preferred lens.
  // "kurikulum" in the further duties is enough.
  expect(resolveNeloRoleLens({ role: 'guru' }, staff).primaryRole).toBe('waka_kurikulum');
});

// "X.1" finds "X-1" because both have the key "X.1". "XI-IPA-1" has no key, so it stands only for
// itself. An empty request yields "-" and doesn't fall back to the account's class.
test.each([
  ['as the account holds it', 'X-1', 'X-1', ['X-1', 'X.1']],
  ['by its key, which the account spells out', 'X.1', 'X-1', ['X.1', 'X-1']],
  ['of a make without a key', 'XI-IPA-1', 'XI-IPA-1', ['XI-IPA-1']],
  ['several', 'X-1, X-2', 'X-1, X-2', ['X-1', 'X-2', 'X.1', 'X.2']],
  ['none', '', 'X-1', ['-']],
])('a homeroom class is looked up %s', (_how, wanted, wali_kelas, classes) => {
  expect(classFilter(wanted, { wali_kelas })).toEqual(classes);
});
