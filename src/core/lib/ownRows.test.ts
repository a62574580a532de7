/*
 * Checks that isOwn in memory and the ownRows filter in the database give the same verdict on the
 * same lesson. One backend, started before the cases and closed after them, holds a single school
 * and ani's account; each case replaces the one timetable row and reads it back as ani.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { isOwn, ownRows } from './ownRows';

let school: TestBackend;
beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into akun (username, id_sekolah, nama, role) values ('ani', 'A', 'Ani, S.Pd.', 'guru')`);
});
afterAll(() => school.close());

const ani = { username: 'ani', nama: 'Ani, S.Pd.' };

test.each([
  ['her login, whatever the name', 'ani', 'Ani L.', true],
  ['a namesake’s login', 'ani2', 'Ani, S.Pd.', false],
  ['the name alone', null, 'Ani, S.Pd.', true],
  ['the name in the login’s place', 'Ani, S.Pd.', 'Ani, S.Pd.', true],
  ['somebody else', null, 'Budi', false],
])('a lesson with %s is hers or not, here and in the database', async (_, username, nama, expected) => {
  // With the login 'ani2' the key begins with "@", so the equal name never counts; a login equal
  // to the name falls back to the name.
  expect(isOwn({ username, nama }, ani)).toBe(expected);
  // Rows of the previous case would spoil the count, which has to be 0 or 1.
  await school.db.pg.exec('delete from jadwal_master');
  await school.db.pg.query(
    `insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, username_guru, nama_guru)
      values ('A', '2026/2027', 'Ganjil', 'Senin', 1, 'X-1', $1, $2)`,
    [username, nama],
  );
  const found = await (await school.as('ani')).from('jadwal_master').select('id').or(ownRows(ani));
  expect(found.data).toHaveLength(expected ? 1 : 0);
});
