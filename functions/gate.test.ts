/*
 * Drives the gate function through a test backend's client and checks what it stores, what it
 * answers and whom it refuses. One backend with two schools serves all the tests, and the permits
 * are emptied before each of them, so a test first plants permit P and then presses a step on it.
 * Wrong PINs that were counted are not emptied, so order matters: the test that uses up the
 * guesses stands last, and a stray wrong PIN before it would spoil its count.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { addDays, todayWib } from '../src/core/lib/dates.ts';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';

let school: TestBackend;
/**
 * The function compares a permit's tanggal with todayWib() as it stands, so permits are dated with
 * the same helper.
 */
const today = todayWib();

beforeAll(async () => {
  school = await startTestBackend();
  // School B has settings without pin_gerbang, so the PIN query finds its row but a null PIN.
  // 'pergi' is a teacher whose role list also says nonaktif.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into config (id_sekolah, pengaturan_piket) values ('A', '{"pin_gerbang": "2468"}'), ('B', '{}');
    insert into akun (username, id_sekolah, nama, role) values ('guru', 'A', 'Sari', 'guru'), ('tata', 'A', 'Tata', 'staf_tu'),
      ('siswa', 'A', 'Adi', 'siswa'), ('pergi', 'A', 'Pergi', 'guru,nonaktif'), ('lain', 'B', 'Bayu', 'guru')`);
});
afterAll(() => school.close());
beforeEach(() => school.db.pg.exec('delete from izin_siswa'));

/**
 * The planted 01:02:00 shows whether a step left the exit time alone or wrote its own.
 */
async function permit(status: string, tanggal = today, id_sekolah = 'A') {
  await school.db.pg.query(
    "insert into izin_siswa (id, id_sekolah, tanggal, waktu_keluar, status) values ('P', $1, $2, '01:02:00', $3)",
    [id_sekolah, tanggal, status],
  );
}

/** The permit's new state, or the words of the refusal. */
async function pass(action: string, body: object = { pin: ' 2468 ' }, who?: string) {
  // Without a name the call takes the PIN path. The blanks around the default PIN are there for
  // checkPin to trim.
  const client = who ? await school.as(who) : school.anonymous();
  const { data, error } = await client.functions.invoke('gate-pass-action', {
    body: { id: 'P', action, ...body },
  });
  if (error) return (await error.context.json()).error as string;
  const { status, waktu_keluar, waktu_kembali } = data.data;
  // The reply's time has seconds, the stored one has them set to zero: 07:05:42 is compared as
  // 07:05:00.
  const now = `${data.time_wib.slice(0, 5)}:00`;
  const moment = (time: string | null) => (time === now ? 'now' : time);
  return [data.success, status, moment(waktu_keluar), moment(waktu_kembali)];
}

// Coming back is accepted from a permit that still waits to go out and from yesterday's, and it
// keeps the planted exit time. Going home writes both times at once.
it.each<[string, string, number, unknown]>([
  ['keluar', 'Disetujui Piket', 0, [true, 'Belum Kembali', 'now', null]],
  ['keluar', 'Disetujui Piket', -7, 'Izin ini bukan untuk hari ini. Minta siswa kembali ke Meja Piket.'],
  ['keluar', 'Belum Kembali', 0, 'Izin ini tidak sedang menunggu keluar gerbang.'],
  ['keluar', 'Diajukan Ortu', 0, 'Izin ini tidak sedang menunggu keluar gerbang.'],
  ['kembali', 'Menunggu Keluar', 0, [true, 'Sudah Kembali', '01:02:00', 'now']],
  ['kembali', 'Belum Kembali', -1, [true, 'Sudah Kembali', '01:02:00', 'now']],
  ['kembali', 'Selesai', 0, 'Siswa ini tidak tercatat sedang di luar sekolah.'],
  ['pulang', 'Pulang', 0, [true, 'Pulang', 'now', 'now']],
  ['pulang', 'Disetujui Piket', 0, 'Izin ini bukan izin pulang.'],
  ['hapus', 'Pulang', 0, 'Langkah gerbang tidak dikenal.'],
])('%s from "%s", %i days from today', async (action, status, days, expected) => {
  await permit(status, addDays(today, days));
  expect(await pass(action)).toEqual(expected);
});

it('shows a guard the parents’ own words, and neither their doctor’s letter nor what they were answered', async () => {
  // The passage answers with what baca_izin_gerbang returns, so both ways of reading must cut the
  // same parts and keep a bracket like [x] that belongs to the reason.
  await permit('Disetujui Piket');
  await school.db.pg.exec(
    "update izin_siswa set alasan = '[Dispensasi Ortu]: Demam |Bukti: https://foto.id/a.jpg [x] [Ditolak Wali Kelas: Ada ujian]'",
  );
  const guard = school.anonymous();
  const read = await guard.rpc('baca_izin_gerbang', { p_id: 'P' });
  const body = { id: 'P', action: 'keluar', pin: '2468' };
  const passed = await guard.functions.invoke('gate-pass-action', { body });
  expect([read.data![0]!.alasan, passed.data.data.alasan]).toEqual(['Demam [x]', 'Demam [x]']);
});

it('lets a student go home once, and tells the next guard when', async () => {
  await permit('Pulang');
  await pass('pulang');
  // A fixed time makes the refusal's words predictable. The status is still Pulang here: it is the
  // filled waktu_pulang that keeps the second update from matching.
  await school.db.pg.exec("update izin_siswa set waktu_pulang = '10:15:00'");
  expect(await pass('pulang')).toBe('Siswa ini sudah pulang lewat gerbang pukul 10:15 WIB.');
});

it.each<[string, boolean]>([
  ['guru', true],
  ['tata', true],
  ['siswa', false],
  ['pergi', false],
  ['lain', false],
])('%s without a PIN', async (who, passes) => {
  await permit('Disetujui Piket');
  const answer = await pass('keluar', {}, who);
  // Only a recorded passage gives an array; a refusal is a string, here the request for a PIN.
  expect(Array.isArray(answer)).toBe(passes);
});

it('knows no PIN of a school that has set none', async () => {
  await permit('Disetujui Piket', today, 'B');
  // The word 'null' would fit if a missing PIN were ever compared as text.
  expect(await pass('keluar', { pin: 'null' })).toBe('PIN Pos Satpam belum diatur oleh Meja Piket.');
});

it('after ten wrong PINs the right one no longer opens, but staff still do', async () => {
  await permit('Disetujui Piket');
  // The tenth guess finds nine stored and is still called wrong; the next call finds ten and is
  // stopped before its PIN is compared.
  for (let guess = 0; guess < 10; guess++) {
    expect(await pass('keluar', { pin: `000${guess}` })).toBe('PIN Pos Satpam salah.');
  }
  expect(await pass('keluar')).toMatch('PIN salah terlalu sering.');
  // Staff never reach the PIN check, so the full count does not hold them up.
  expect(await pass('keluar', {}, 'guru')).toContain('Belum Kembali');
});
