// @vitest-environment happy-dom
import { beforeEach, describe, expect, it } from 'vitest';
import { greetingAt } from '@/core/lib/greeting';
import type { SessionUser } from '@/core/session/sessionRecord';
import { followAssignments } from './account';
import { announcementsFor } from './announcements';
import { filterLauncherModules } from './modules';

/**
 * The smallest record the card filter needs; the school id S1 is also part of the storage key used
 * below.
 */
const record = (fields: Partial<SessionUser>) => ({
  role: 'guru',
  id_sekolah: 'S1',
  waliKelas: '-',
  ...fields,
});
/**
 * Joining the ids checks which cards appear and their order in one comparison.
 */
const cards = (fields: Partial<SessionUser>) =>
  filterLauncherModules(record(fields))
    .map(({ id }) => id)
    .join(' ');

describe('cards', () => {
  // The discipline mode is read from localStorage, so a value left by one test would change the
  // card in the next.
  beforeEach(() => localStorage.clear());

  // The inventory card and the damage report never appear together: kasir has no inventory card
  // and gets lapor-rusak, while siswa gets neither.
  it.each([
    [
      'kepsek',
      'command-center absensi eoffice ibadah tatib piket keuangan eraport p5 game_hub inventaris bk ljk',
    ],
    ['admin_tu', 'absensi eoffice game_hub inventaris'],
    ['', 'absensi eoffice ibadah piket eraport p5 game_hub inventaris ljk'],
    ['kasir', 'absensi eoffice keuangan game_hub lapor-rusak'],
    ['siswa', 'ibadah game_hub'],
  ])('of "%s"', (role, expected) => expect(cards({ role })).toBe(expected));

  it('the discipline card follows the mode of the school', () => {
    // A function, so that the filter runs again and reads the storage anew after the mode has been
    // set.
    const title = () =>
      filterLauncherModules(record({ role: 'tatib' })).find(({ id }) => id === 'tatib')?.title;
    // Nothing is stored yet, and a missing mode counts as positive discipline.
    expect(title()).toBe('Dispo (Disiplin Positif)');
    localStorage.setItem('tavinelo_tatib_mode_S1', 'konvensional');
    expect(title()).toBe('Buku Tata Tertib');
  });
});

// The times sit on the borders: 04:59 is still night and 05:00 is morning. A date-time text
// without a zone is read as local time, so the result does not hang on the zone of the machine.
it.each([
  ['04:59', 'Selamat Malam'],
  ['05:00', 'Selamat Pagi'],
  ['10:59', 'Selamat Pagi'],
  ['11:00', 'Selamat Siang'],
  ['15:00', 'Selamat Sore'],
  ['18:00', 'Selamat Malam'],
])('greets at %s with "%s"', (time, greeting) =>
  expect(greetingAt(new Date(`2027-01-04T${time}`))).toBe(greeting),
);

// The role text may name several roles, as "guru, ortu" does. Leaders also get tidak_ada, a row
// with all three flags false, which shows that their list is not filtered by audience.
it.each([
  ['siswa', 'siswa'],
  ['guru', 'guru'],
  ['ortu', 'ortu'],
  ['guru, ortu', 'guru ortu'],
  ['kepsek', 'guru siswa ortu tidak_ada'],
  ['admin_keuangan', 'guru siswa ortu tidak_ada'],
  ['kepsek', 'guru siswa ortu tidak_ada'],
])('"%s" reads the announcements for %s', (role, expected) => {
  const rows = ['guru', 'siswa', 'ortu', 'tidak_ada'].map(id => ({
    id,
    is_for_guru: id === 'guru',
    is_for_siswa: id === 'siswa',
    is_for_ortu: id === 'ortu',
  }));
  expect(
    announcementsFor(role, rows)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(expected);
});

it('takes over new assignments, and leaves a record in step alone', () => {
  const stored = {
    ...record({}),
    username: 'guru01',
    kelas: '[]',
    mapel: '-',
    gender: '-',
    jk: 'P',
  } as SessionUser;
  // The null fields test the fallbacks: mapel becomes "-", and jk keeps the stored "P" because the
  // account has no gender.
  const account = { kelas: '["X-1"]', mapel: null, wali_kelas: 'X-1', gender: null };
  const next = followAssignments(stored, account);
  expect(next).toMatchObject({
    username: 'guru01',
    kelas: '["X-1"]',
    waliKelas: 'X-1',
    wali_kelas: 'X-1',
    jk: 'P',
  });
  // Running it on its own result must give null; otherwise resyncLauncherSession would write the
  // session again at each call.
  expect(followAssignments(next!, account)).toBeNull();
});
