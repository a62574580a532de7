/*
 * Runs the recap queries, and the rules that work on their answer, against a test database.
 * beforeAll starts the backend, seeds two schools and signs in as kepsek; the mocked client module
 * then hands that session to the queries. The tests share this one database and run in order: the
 * last one adds a timetable, which the seed for the ones before it leaves out.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { buildRecap } from '../shared/recapRules';
import { holiday } from '../shared/staffDay';
import { monthRecords } from './recapQueries';

/**
 * vi.mock is hoisted above the imports, so what its factory uses has to be hoisted too. The getter
 * reads session.client at the moment of use; a plain property would keep the null from before
 * beforeAll.
 */
const session = vi.hoisted(() => ({ client: null as unknown }));
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return session.client;
  },
}));
vi.stubGlobal('localStorage', { getItem: () => null });

let school: TestBackend;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into config (id_sekolah, tahun_ajaran, semester, created_at) values ('A', '2026/2027', 'Genap', '2026-12-21');
    insert into akun (username, id_sekolah, nama, role) values
      ('kepsek', 'A', 'Ani', 'kepsek'), ('budi', 'A', 'Budi', 'guru'), ('citra', 'A', 'Citra', 'guru');
    insert into pegawai (id_sekolah, nip_nik, nama, tanggal_masuk) values
      ('A', 'budi', 'Budi', '2015-07-15'), ('A', '198', 'Citra', '2027-01-13');
    insert into absensi_guru (id_sekolah, username, tanggal, status) values
      ('B', 'lain', '2026-08-03', 'Tepat'), ('A', 'budi', '2026-12-22', 'Tepat'),
      ('A', 'budi', '2027-01-11', 'Tepat'), ('A', 'citra', '2027-01-13', 'Tepat')`);
  session.client = await school.as('kepsek');
});
afterAll(() => school.close());

test('a school that begins in January misses nobody in December, also if one tried the check-in, nor a teacher before her first day', async () => {
  const recap = async (month: string) => {
    const records = await queryClient.fetchQuery(monthRecords('A', month));
    const { teachers } = buildRecap(records, month, 'tetap', '2027-01-15');
    return teachers.map(({ nama, totalHadir, alpha }) => [nama, totalHadir, alpha]);
  };
  // Budi's check-in of 22 December counts as attendance, but it doesn't begin the school's
  // records. If it did, the December days after it could become absences for him.
  expect(await recap('2026-12')).toEqual([
    ['Budi', 1, 0],
    ['Citra', 0, 0],
  ]);
  // Monday 11 to Friday 15.
  expect(await recap('2027-01')).toEqual([
    ['Budi', 1, 4],
    ['Citra', 1, 2],
  ]);
});

test('until a school begins its days are free', async () => {
  const names = ['2026-12-31', '2027-01-04'].map(day => queryClient.fetchQuery(holiday('A', day)));
  expect(await Promise.all(names)).toEqual(['Sekolah Belum Dimulai', null]);
});

test('a month without a timetable keeps the working days of the newest one', async () => {
  await school.db.pg.exec(`insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas)
    select 'A', '2026/2027', 'Ganjil', hari, 1, 'X-1' from unnest('{Senin,Selasa,Rabu,Kamis,Jumat}'::text[]) as hari`);
  // The period of May has no slots, so formerTimetable brings in the Ganjil week of Monday to
  // Friday. Without it the week would count as six days and Saturday 8 as a working day.
  const records = await queryClient.fetchQuery(monthRecords('A', '2027-05'));
  // Monday 3 to Saturday 8.
  expect(buildRecap(records, '2027-05', 'tetap', '2027-05-08')).toMatchObject({
    hariKerja: 5,
    hariEfektif: 5,
  });
});
