/*
 * Checks the phone's bar against the role rules: it must offer only pages open to the user, and
 * together with its menu it must leave no page of the full menu out of reach.
 */
import { expect, it } from 'vitest';
import type { SessionUser } from '@/core/session/sessionRecord';
import { barMenu, barSlots, officeMenu } from './officeMenu';

/**
 * The cast lets a partial record stand for a session; "-" marks a user without a homeroom class.
 */
const user = (role: string, waliKelas = '-') => ({ role, waliKelas, nama_sekolah: '' }) as SessionUser;

it.each([
  ['super_admin', ['/e-office', '/akun', '/siswa', '/pengumuman']],
  // Accounts are the owners' page: a principal's bar must not lead to a refusal.
  ['kepala_sekolah', ['/e-office', '/jurnal', '/siswa', '/pengumuman']],
  ['staf_tu', ['/e-office', '/tu', '/surat', '/pegawai']],
  ['guru', ['/e-office', '/jurnal', '/presensi', '/nilai']],
  ['kasir', ['/e-office']],
])('the bar of a user with the role %s leads to pages that are open to them', (role, expected) => {
  expect(barSlots(user(role)).map(({ path }) => path)).toEqual(expected);
});

it.each(['super_admin', 'kepala_sekolah', 'admin_tu, guru', 'guru'])(
  'every page of the menu stays within reach of a phone for %s',
  role => {
    const record = user(role, 'X-1');
    const menu = officeMenu(record, 'SMA Nusantara');
    const slots = barSlots(record);
    // What a phone user can get to: the bar itself plus the menu without the entries that the bar
    // covers.
    const reachable = [...slots, ...barMenu(menu, slots).flatMap(({ items }) => items)].map(
      ({ path }) => path,
    );
    expect(reachable).toEqual(
      expect.arrayContaining(menu.flatMap(({ items }) => items).map(({ path }) => path)),
    );
    // `/presensi` must be reachable exactly once, either on the bar or in its menu.
    expect(reachable.filter(path => path === '/presensi')).toHaveLength(1);
  },
);
