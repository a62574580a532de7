// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { bkApi, type QuickNote } from './bkApi';
import { readNote, reportDay } from './caseReport';

/**
 * Vitest lifts vi.mock above the imports, so its factory could not use an ordinary constant
 * declared here; vi.hoisted lifts this one along with it.
 */
const session = vi.hoisted(() => ({ client: null as unknown }));
// The client is a getter, read again at each access. A fixed value would stay at whoever was
// signed in when the module loaded, and changing users would have no effect.
vi.mock('@/core/backend/client', () => ({
  storedSession: () => null,
  get supabase() {
    return session.client;
  },
}));

let school: TestBackend;
const clients: Record<string, Client> = {};
/**
 * One account for each kind of reader; "lain" is a counsellor too, but of school B.
 */
const USERS = ['bk', 'kepsek', 'tatib', 'guru', 'wali', 'kasir', 'siswa', 'lain'];

// Starting the backend and signing in happen once for all tests. "wali" has the same role as
// "guru" and differs by having a class.
beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into akun (username, id_sekolah, role, wali_kelas) values
      ('bk', 'A', 'guru_bk', null), ('kepsek', 'A', 'kepsek', null), ('tatib', 'A', 'tatib', null),
      ('guru', 'A', 'guru', null), ('wali', 'A', 'guru', 'X-1'), ('kasir', 'A', 'kasir', null),
      ('siswa', 'A', 'siswa', null), ('lain', 'B', 'guru_bk', null)`);
  for (const name of USERS) clients[name] = await school.as(name);
});
afterAll(() => school.close());
// Empties cases and sessions, and through the cascade whatever refers to them, while schools and
// accounts remain. No test depends on the rows of another.
beforeEach(() => school.db.pg.exec('truncate bk_kasus, bk_sesi cascade'));

/**
 * Only swaps the client that the mocked module hands out; the session behind it was made
 * beforehand.
 */
const signIn = (name: string) => {
  session.client = clients[name];
};

/**
 * Complete input for a note, so a test changes just the field it is about.
 */
const note = (siswaId: string): QuickNote => ({
  idSekolah: 'A',
  siswaId,
  guruBkId: 'bk',
  tanggal: '2027-01-04T09:30',
  tempat: 'Ruang BK',
  komponenProgram: 'Layanan Dasar',
  bidangLayanan: 'Pribadi',
  bentukLayanan: 'Konseling Individual',
  kondisi: 'Rahasia',
  hasil: 'H',
  tindakLanjut: 'T',
});
/**
 * An open case as the discipline side would hand it over, without any record of a talk.
 */
const referral = (siswa_id: string) =>
  bkApi.createKasus({
    id_sekolah: 'A',
    siswa_id,
    kategori: 'Kedisiplinan / Tata Tertib',
    tingkat_urgensi: 'tinggi',
    status: 'baru',
    sumber_laporan: 'Rujukan Tatib',
    tanggal_lapor: '2027-01-04',
  });

describe('who reads what was said in counselling', () => {
  // The referral is for another student on purpose: for the same one, the note would go into the
  // referral and there would be one case instead of two.
  beforeEach(async () => {
    signIn('bk');
    await bkApi.createKonselingCepat(note('1'), await bkApi.noteTarget('1', 'A'));
    await referral('2');
    const plan = { id_sekolah: 'A', siswa_id: '1', jenis_sesi: 'individu', guru_bk_id: 'bk' } as const;
    const jadwal = '2027-01-05T02:00:00Z';
    await bkApi.createSesi({ ...plan, id: crypto.randomUUID(), jadwal, status_kehadiran: 'menunggu' });
  });

  const NOTHING = { bk_kasus: 0, bk_kronologis: 0, bk_sesi: 0 };
  // One case comes from the note and one from the referral; only the note brings a record of a
  // talk.
  const ALL = { bk_kasus: 2, bk_kronologis: 1, bk_sesi: 1 };
  it.each<[string, typeof NOTHING]>([
    ['bk', ALL],
    ['kepsek', ALL],
    // Sees that the referral is open, and nothing of a talk.
    ['tatib', { ...NOTHING, bk_kasus: 1 }],
    ['guru', NOTHING],
    ['wali', NOTHING],
    ['kasir', NOTHING],
    ['siswa', NOTHING],
    ['lain', NOTHING],
  ])('%s: %o', async (name, expected) => {
    const found: Record<string, number> = {};
    // A query without data counts as -1, so a failed read can't pass for an allowed read that
    // found no rows.
    for (const table of ['bk_kasus', 'bk_kronologis', 'bk_sesi'] as const)
      found[table] = (await clients[name]!.from(table).select('id')).data?.length ?? -1;
    expect(found).toEqual(expected);
  });
});

// The target is fetched once and used for both writes, as the form does when a save is repeated.
// One case with one record must remain, holding the later text.
test('the talk with a referred student is written into the referral and closes it', async () => {
  signIn('tatib');
  await referral('1');
  signIn('bk');
  const target = await bkApi.noteTarget('1', 'A');
  await bkApi.createKonselingCepat(note('1'), target);
  // The answer was lost, and the counsellor presses the button again.
  await bkApi.createKonselingCepat({ ...note('1'), hasil: 'Lebih lengkap' }, target);
  const [kasus, ...others] = await bkApi.getKasusBySekolah('A');
  expect(others).toEqual([]);
  expect(kasus).toMatchObject({ status: 'selesai', bk_kronologis: [{ guru_bk_id: 'bk' }] });
  const [record] = await bkApi.getKronologisByKasus(kasus!.id, 'A');
  // Joining the keys checks their order as well as their names.
  expect(Object.keys(readNote(record!.catatan)!).join()).toBe(
    'tempat,komponenProgram,bidangLayanan,bentukLayanan,kondisi,hasil,tindakLanjut',
  );
  expect(readNote(record!.catatan)!.hasil).toBe('Lebih lengkap');
  // The referral is closed by now, so the next note for this student no longer counts as an answer
  // to one.
  expect((await bkApi.noteTarget('1', 'A')).isReferred).toBe(false);
});

// The case half of the target is valid and only the record's id is broken. An empty list
// afterwards shows that case and record are stored together or not at all.
test('a note whose record is refused leaves no case behind', async () => {
  signIn('bk');
  const target = await bkApi.noteTarget('1', 'A');
  const broken = { ...target, kronologisId: 'bukan-uuid' };
  await expect(bkApi.createKonselingCepat(note('1'), broken)).rejects.toThrow(/uuid/);
  expect(await bkApi.getKasusBySekolah('A')).toEqual([]);
});

test('nothing is read or changed without a school, or in another one', async () => {
  signIn('bk');
  await expect(bkApi.getKronologisByKasus('x', '')).rejects.toThrow('ID sekolah wajib diisi');
  await referral('1');
  const [kasus] = await bkApi.getKasusBySekolah('A');
  // The case id is real and the school given is the reader's own, so what is tested is that the
  // two don't belong together: reading finds nothing, and changing is refused.
  signIn('lain');
  expect(await bkApi.getKronologisByKasus(kasus!.id, 'B')).toEqual([]);
  await expect(bkApi.updateKasusStatus(kasus!.id, 'selesai', 'B')).rejects.toThrow('tidak ditemukan');
});

// The time of day is dropped, a bare day is accepted, and a missing one becomes an empty text.
test.each([
  ['2026-03-05T09:30', '05-03-2026'],
  ['2026-03-05', '05-03-2026'],
  [null, ''],
])('the report writes %s as "%s"', (stored, shown) => expect(reportDay(stored)).toBe(shown));
