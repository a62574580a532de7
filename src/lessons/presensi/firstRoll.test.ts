// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { todayWib } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { PERMIT_STATUSES } from '@/duty-desk/shared/permits';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { classRoll, timetabledLessons } from '../shared/taughtLessons';
import { todaysPermits } from './queries';

let school: TestBackend;
let client: Client;

// vi.mock is hoisted above the imports, when `client` has no value yet. The getter reads it at
// each access, so the queries get the client that beforeAll assigns later.
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return client;
  },
}));

beforeAll(async () => {
  school = await startTestBackend();
  // The three lessons carry the same teacher's name but differ in username: her own, none, and
  // somebody else's. Only the first two classes are expected below, so a name counts only where no
  // username contradicts it. Budi gets one permit for each status, which would reveal a status
  // filter that differs between the two ways of reading.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into akun (username, id_sekolah, nama, role) values ('ani', 'A', 'Ani, S.Pd.', 'guru');
    insert into siswa (id_sekolah, nis, nama, kelas, status) values
      ('A', '1', 'Budi', 'X-1', 'Aktif'), ('A', '2', 'adi', 'X-1', 'Aktif'), ('A', '3', 'Cici', 'X-1', 'Lulus'),
      ('A', '4', 'Dodi', 'X-2', 'Aktif'), ('A', '5', 'Evi', 'XI-1', 'Aktif');
    insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, jam_mulai, kelas, mapel, username_guru, nama_guru) values
      ('A', '2026/2027', 'Ganjil', 'Senin', 1, '07:00', 'X-1', 'Fisika', 'ani', 'Ani, S.Pd.'),
      ('A', '2026/2027', 'Ganjil', 'Senin', 2, '07:40', 'X-2', 'Fisika', null, 'Ani, S.Pd.'),
      ('A', '2026/2027', 'Ganjil', 'Senin', 3, '08:20', 'XI-1', 'Fisika', 'ina', 'Ani, S.Pd.');
    insert into izin_siswa (id, id_sekolah, tanggal, nis, kelas, status, kategori_izin) values
      ${Object.keys(PERMIT_STATUSES).map((status, id) => `('${id}', 'A', '${todayWib()}', '1', 'X-1', '${status}', 'Sakit')`)}`);
  client = await school.as('ani');
});
afterAll(() => school.close());

test('what the page asks ahead is what the roll’s screen would ask for', async () => {
  const ani = { id_sekolah: 'A', username: 'ani', nama: 'Ani, S.Pd.' } as SessionUser;
  const question = { p_id_sekolah: 'A', p_username: 'ani', p_nama: ani.nama };
  const { data, error } = await client.rpc('presensi_awal', question, { get: true });
  expect(error).toBeNull();
  // fetchQuery returns what queryFn read, before `select` is applied. That is also the form in
  // which prepareFirstRoll puts the permits into the cache.
  const kelas = ['X-1', 'X-2'].map(async nama => ({
    nama,
    siswa: await queryClient.fetchQuery(classRoll('A', nama)),
    izin: await queryClient.fetchQuery(todaysPermits('A', nama, todayWib())),
  }));
  // toMatchObject tolerates additional fields, but arrays must agree in length and order. A third
  // class, or rows sorted otherwise than by the screen's own queries, would fail here.
  expect(data).toMatchObject({
    hari: todayWib(),
    akun: { username: 'ani', role: 'guru' },
    jadwal: await queryClient.fetchQuery(timetabledLessons(ani)),
    kelas: await Promise.all(kelas),
  });
});
