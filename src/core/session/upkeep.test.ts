// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { SessionUser } from './sessionRecord';
import { administrationScope, followAccount } from './upkeep';

/**
 * The record's '-' and the account's null both mean no homeroom class: `followAccount` turns null
 * into '-' before comparing, so this pair counts as unchanged.
 */
const record = { username: 'ani', role: 'guru', id_sekolah: 'A', waliKelas: '-', nama: 'Ani' } as SessionUser;
const teacher = { username: 'ani', role: 'guru', id_sekolah: 'A', wali_kelas: null };

it('follows the account when role, school or homeroom class changed, and rests otherwise', () => {
  expect(followAccount(record, teacher, false)).toBeNull();
  expect(followAccount(record, { ...teacher, role: 'guru, tatib' }, false)).toMatchObject({
    role: 'guru, tatib',
    nama: 'Ani',
  });
  expect(followAccount(record, { ...teacher, wali_kelas: 'X-1' }, false)).toMatchObject({ waliKelas: 'X-1' });
});

it('puts a school administrator who acts as somebody back into the own school; an owner may roam', () => {
  // The administrator `tu` belongs to A while the borrowed record says B, so only `id_sekolah`
  // goes back and the role stays `guru`. The scope of `super_admin` is 'all', which has no school
  // to stray from.
  const borrowed = { ...record, id_sekolah: 'B' };
  const admin = { username: 'tu', role: 'admin_tu', id_sekolah: 'A', wali_kelas: null };
  expect(followAccount(borrowed, admin, true)).toEqual({ ...borrowed, id_sekolah: 'A' });
  expect(followAccount(borrowed, { ...admin, role: 'super_admin' }, true)).toBeNull();
});

it('never lets the demo account administrate', () => {
  // The demo school alone is enough, whatever the username, since it is checked before the role
  // words.
  expect(administrationScope({ username: 'x', role: 'super_admin', id_sekolah: 'DEMO_99' })).toBe('none');
  expect(administrationScope({ username: 'x', role: 'kepsek', id_sekolah: 'A' })).toBe('school');
});
