// @vitest-environment happy-dom
import { createClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { newAccount } from '../src/administration/akun/accountForm';
import { deleteAccount, saveAccount } from '../src/administration/akun/mutations';
import {
  addStaffMember,
  deleteStaffPermanently,
  updateStaffMember,
} from '../src/administration/pegawai/mutations';
import { NEW_MEMBER, STAFF_COLUMNS, staffDraft } from '../src/administration/pegawai/staffMember';
import type { SessionUser } from '../src/core/session/sessionRecord';
import { fetchLjkUjianList } from '../src/exams/ljk/queries';
import { presenceOf } from '../src/finance/payroll/presence';
import { readPresence } from '../src/finance/payroll/queries';
import { loadRaporData } from '../src/reportcards/rapor/loadRaporData';
import { teacherDay } from '../src/teacher-attendance/absensi/queries';
import { monthRecords } from '../src/teacher-attendance/rekap/recapQueries';
import { buildRecap } from '../src/teacher-attendance/shared/recapRules';
import { ownLessons } from '../src/timetable/jadwal/queries';
import { NO_FILTER } from '../src/timetable/penugasan/homeworkList';
import { homeworkTasks } from '../src/timetable/penugasan/queries';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

/** What a teacher has stored belongs to him, whatever becomes of his login, and to nobody else. */

let school: TestBackend;
/**
 * Stays signed in as kepsek for the whole test, while client changes hands.
 */
let office: Client;
/**
 * The application code under test gets this client through the mock below. Assigning it changes
 * who that code acts as, so a helper that switches it has to leave it as the next step needs it.
 */
let client: Client;
/**
 * The device that the mocked deviceId reports at the moment it is called.
 */
let phone: string;

// The getter looks client up at each access. A plain property would keep the value from when the
// factory ran, before any test had signed in.
vi.mock('@/core/backend/client', () => ({
  storedSession: () => null,
  get supabase() {
    return client;
  },
}));
// Signing in uses a real Supabase client whose requests are handed to the test backend directly,
// so the local address is never contacted over a network.
vi.mock('@/core/backend/signInClient', () => ({
  signInClient: (auth: object) =>
    createClient('http://localhost', 'sb_publishable_local_development_key_000000000', {
      auth,
      global: { fetch: (input, init) => school.backend.fetch(new Request(input, init)) },
    }).auth,
}));
vi.mock('../src/core/offline/deviceStore');
vi.mock('../src/teacher-attendance/absensi/deviceId', () => ({ deviceId: () => phone }));

/**
 * Goes to the database without a user, past the client and whatever it is allowed to see.
 */
const sql = async <Row>(text: string) => (await school.db.pg.query<Row>(text)).rows;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Ganjil');
    insert into periode_sekolah (id_sekolah, tahun_ajaran, semester, dibersihkan_pada) values ('A', '2025/2026', 'Genap', now())`);
});
afterAll(() => school.close());
// Rebuilds the people before each test. The tables in layanan and auth.users are emptied by name,
// or usernames remembered from one test would count as taken in the next. Budi has two lessons on
// Mondays, was present on the 14th and ill on the 15th, and stood in for somebody on the 16th; his
// journal belongs to an earlier semester.
beforeEach(async () => {
  await school.db.pg.exec(`
    truncate akun, pegawai, absensi_guru, absensi_devices, jadwal_master, tugas_pr, ljk_ujian, jurnal_akademik, jurnal_piket cascade;
    delete from auth.users; delete from siswa; delete from layanan.pemilik_username; delete from layanan.riwayat_wali;
    insert into akun (username, id_sekolah, nama, role) values
      ('kepsek', 'A', 'Kepala', 'kepala_sekolah, admin'), ('budi', 'A', 'Budi', 'guru'), ('kepsek_b', 'B', 'Kepala', 'admin');
    insert into pegawai (id_sekolah, nip_nik, nama) values ('A', '101', 'Budi'), ('A', '102', 'Sari'), ('B', '101', 'Budi');
    insert into absensi_devices values ('budi', 'A', 'hp-budi');
    insert into absensi_guru (id_sekolah, username, nama_guru, tanggal, status, tahun_ajaran, semester) values
      ('A', 'budi', 'Budi', '2026-09-14', 'Tepat', '2026/2027', 'Ganjil'),
      ('A', 'budi', 'Budi', '2026-09-15', 'Sakit', '2026/2027', 'Ganjil');
    insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas, mapel, username_guru, nama_guru) values
      ('A', '2026/2027', 'Ganjil', 'Senin', 1, 'X-1', 'Fisika', 'budi', 'Budi'),
      ('A', '2026/2027', 'Ganjil', 'Senin', 2, 'X-2', 'Fisika', 'budi', 'Budi');
    insert into jurnal_piket (id_sekolah, tanggal, kelas, jam_ke, guru_inval) values ('A', '2026-09-16', 'X-3', 1, 'Budi');
    insert into jurnal_akademik (id_sekolah, tahun_ajaran, semester, tanggal, username_guru, nama_guru) values
      ('A', '2025/2026', 'Genap', '2026-03-02', 'budi', 'Budi')`);
  // The homework below is stored under the auth_id in his account and not under his username, so
  // he signs in before that id is read.
  await school.as('budi');
  await school.db.pg.exec(`
    insert into tugas_pr (id_sekolah, guru_id, guru_nama, kelas_id, judul) select 'A', auth_id, nama, 'X-1', 'Gaya' from akun
      where username = 'budi';
    insert into ljk_ujian (id_sekolah, pembuat_username, nama_guru, judul, kelas, mapel, jumlah_soal, opsi_jawaban)
      values ('A', 'budi', 'Budi', 'UH 1', 'X-1', 'Fisika', 20, 5)`);
  // Both start as the office; a test changes client alone.
  office = client = await school.as('kepsek');
});

/**
 * Reads the record anew each time, so changes to number or name are seen. It needs exactly one
 * match: single gives no data otherwise.
 */
const member = async (number: string) =>
  (await office.from('pegawai').select(STAFF_COLUMNS).match({ id_sekolah: 'A', nip_nik: number }).single())
    .data!;

/**
 * Unlike member, this gives undefined for a number that nobody has, so it can be used to ask.
 */
const staffOf = async (number: string) =>
  (await office.from('pegawai').select('id').match({ id_sekolah: 'A', nip_nik: number })).data?.[0];

/**
 * Goes through the application's own saveAccount with the current client, which therefore has to
 * be one that may manage accounts in school A. The null says that no existing account is being
 * edited.
 */
const makeLogin = (nip_nik: string, nama: string, username: string) =>
  saveAccount('A', { ...newAccount('rahasia1'), nip_nik, nama, username, roles: ['guru'] }, null);

/** What payroll pays somebody for. */
async function paid(number: string) {
  // Payroll is read as the office, and client stays set to it afterwards, so callers can go on
  // managing accounts.
  client = office;
  // presenceOf turns the month's data into a function that finds one person's share. The member is
  // loaded at this moment, so a corrected number or name is what the lookup works with.
  const { jam, izin, inval } = presenceOf(await readPresence('A', '2026-09'))(await member(number));
  return { jam, izin, inval };
}

/**
 * Calls the query function directly, without React Query's cache or context, so each call reads
 * the current state.
 */
const run = <T>(query: { queryFn?: unknown }) => (query.queryFn as () => Promise<T>)();

/** What all screens say about a teacher. */
async function found(number: string, username: string) {
  // Pay and recap are read as the office. What follows is read as the teacher himself, so it also
  // depends on what his login may see.
  const pay = await paid(number);
  const recap = buildRecap(await run(monthRecords('A', '2026-09')), '2026-09', 'tetap', '2026-09-30');
  // The recap is searched by username, so a teacher who is listed without this login makes the
  // test fail here instead of giving zeros.
  const { totalHadir, sakit } = recap.teachers.find(teacher => teacher.username === username)!;
  client = await school.as(username);
  // Read after signing in, since a login made anew has an auth_id of its own and the homework is
  // looked up with this user.
  const [row] = await sql<SessionUser>(
    `select username, nama, role, id_sekolah, auth_id from akun where username = '${username}'`,
  );
  const user = { ...row!, tahun_ajaran: '2026/2027', semester: 'Ganjil' } as SessionUser;
  const lessons = await run<unknown[]>(ownLessons(user, user as never));
  const homework = await run<{ total: number }>(homeworkTasks(user, NO_FILTER, { page: 1, sort: null }));
  const exams = await fetchLjkUjianList('A', username);
  const journals = await client.from('jurnal_akademik').select('semester').eq('username_guru', username);
  const phones = [];
  // The loop assigns the shared phone variable that deviceId reads, so the two calls have to run
  // one after the other and not together.
  for (phone of ['hp-budi', 'hp-sari'])
    phones.push((await run<{ validDevice: boolean }>(teacherDay(user, '2026-09-15'))).validDevice);
  // Handed back to the office, because callers go on to delete and make accounts.
  client = office;
  return {
    ...pay,
    totalHadir,
    sakit,
    lessons: lessons.length,
    homework: homework.total,
    exams: exams.length,
    journals: journals.data?.length,
    phones,
  };
}

/**
 * The figures follow from the rows set up before each test: two lessons, one day ill, one
 * substitution, one day present, and one each of homework, exam and journal. The phone registered
 * for Budi is accepted and the other is refused.
 */
const ALL = {
  jam: 2,
  izin: 1,
  inval: 1,
  totalHadir: 1,
  sakit: 1,
  lessons: 2,
  homework: 1,
  exams: 1,
  journals: 1,
  phones: [true, false],
};
/**
 * With no device registered, either phone is accepted, so two times true means that no phone was
 * inherited.
 */
const NOTHING = {
  jam: 0,
  izin: 0,
  inval: 0,
  totalHadir: 0,
  sakit: 0,
  lessons: 0,
  homework: 0,
  exams: 0,
  journals: 0,
  phones: [true, true],
};

/**
 * Changes number and name together, so neither of them alone still leads from the staff record to
 * what was stored under the old ones.
 */
const correctNumber = async () => {
  const budi = await member('101');
  await updateStaffMember(budi, { ...staffDraft(budi), nip_nik: '111', nama: 'Budi Santoso, S.Pd.' });
};
/**
 * The record is made inactive before it is deleted, and is read again in between so that the
 * deletion gets its current state. The new entry shares nothing with the old but number and name.
 */
const enterAgain = async (nip_nik: string, nama: string) => {
  await office.from('pegawai').update({ status_aktif: false }).match({ id_sekolah: 'A', nip_nik });
  await deleteStaffPermanently(await member(nip_nik));
  await addStaffMember('A', { ...NEW_MEMBER, nama, nip_nik }, crypto.randomUUID());
};
const reenter = () => enterAgain('101', 'Budi');
/**
 * After the correction the number is 111, so that is the record to delete and enter again.
 */
const correctAndReenter = async () => {
  await correctNumber();
  await enterAgain('111', 'Budi Santoso, S.Pd.');
};

test.each([
  ['under the same name', 'budi', '101', 'Budi', null],
  ['under another name', 'pak_budi', '101', 'Budi', null],
  ['under the staff number that the form proposes', '101', '101', 'Budi', null],
  ['after number and name were corrected', '111', '111', 'Budi Santoso, S.Pd.', correctNumber],
  ['after the staff record was deleted, too, and entered again', '101', '101', 'Budi', reenter],
  ['after both', '111', '111', 'Budi Santoso, S.Pd.', correctAndReenter],
])(
  'a login made anew %s finds all that its owner has stored',
  async (_, username, number, nama, meanwhile) => {
    // Shows that the prepared data is complete before anything is taken away; later losses then
    // come from the steps below.
    expect(await found('101', 'budi')).toEqual(ALL);
    // In the row with reenter the login still stands when the staff record is deleted. In the
    // others the login goes first, so both orders are covered.
    if (meanwhile !== reenter) await deleteAccount('A', { username: 'budi' });
    // Without a login the hours still have to be paid, and once more after the step in between,
    // when the number may have changed.
    expect(await paid('101')).toEqual({ jam: 2, izin: 1, inval: 1 });
    await meanwhile?.();
    expect(await paid(number)).toEqual({ jam: 2, izin: 1, inval: 1 });
    await makeLogin(number, nama, username);
    expect(await found(number, username)).toEqual(ALL);
    // Offices do it every month.
    await deleteAccount('A', { username });
    // The old username goes back to its owner, so having had another one in the meantime must not
    // have cost him the right to it.
    await makeLogin(number, nama, 'budi');
    expect(await found(number, 'budi')).toEqual(ALL);
  },
);

test('whoever had a login before a staff record finds all, too', async () => {
  // With the record gone and the new one numbered 109, the name is what connects them, and even
  // that differs by a title: Budi and Budi, S.Pd.
  await school.db.pg.exec("delete from pegawai where nip_nik = '101'");
  await deleteAccount('A', { username: 'budi' });
  await addStaffMember('A', { ...NEW_MEMBER, nama: 'Budi, S.Pd.', nip_nik: '109' }, crypto.randomUUID());
  await makeLogin('109', 'Budi, S.Pd.', '109');
  expect(await found('109', '109')).toEqual(ALL);
});

test('the recap of teachers names who has no login, and misses nobody on days that he could not record', async () => {
  // Reduces the recap to days present and days missed for each name, so one comparison shows
  // everybody who is listed.
  const recap = async () => {
    const { teachers } = buildRecap(
      await run(monthRecords('A', '2026-09')),
      '2026-09',
      'tetap',
      '2026-09-30',
    );
    return Object.fromEntries(teachers.map(({ nama, totalHadir, alpha }) => [nama, [totalHadir, alpha]]));
  };
  // Monday 14 to Wednesday 30; nobody has checked in before.
  const whole = { Budi: [1, 13], Sari: [0, 0] };
  // From the 14th to the 30th are 17 days, and without the Sundays on the 20th and 27th 15 remain.
  // Budi was present on one and ill on another, so 13 are missed. Sari has no login yet and misses
  // none.
  expect(await recap()).toEqual(whole);
  await deleteAccount('A', { username: 'budi' });
  // Without a login his day present still counts, but no missed days are held against him. They
  // return with the new login, even under another username.
  expect(await recap()).toEqual({ Budi: [1, 0], Sari: [0, 0] });
  await makeLogin('101', 'Budi', 'pak_budi');
  await makeLogin('102', 'Sari', 'sari');
  expect(await recap()).toEqual(whole);
  // Three working days are left from the 28th to the 30th, and the recap counts two of them as
  // missed.
  await school.db.pg.exec("update layanan.pemilik_username set sejak = '2026-09-28' where username = 'sari'");
  expect(await recap()).toEqual({ ...whole, Sari: [0, 2] });
});

test('a leaver’s username isn’t given to his successor, whose own begins empty', async () => {
  // The message names the owner, so the office learns whose records the username holds.
  const refusal = 'Username budi menyimpan jadwal dan catatan milik Budi, jadi gunakan username lain.';
  await deleteAccount('A', { username: 'budi' });
  // Tried twice: here while Budi still has a staff record, and again after it is deleted. The
  // username has to stay his in both cases.
  await expect(makeLogin('102', 'Sari', 'budi')).rejects.toThrow(refusal);
  await office.from('pegawai').update({ status_aktif: false }).match({ id_sekolah: 'A', nip_nik: '101' });
  await deleteStaffPermanently(await member('101'));
  await expect(makeLogin('102', 'Sari', 'budi')).rejects.toThrow(refusal);
  // Inserted past the form, this shows that the database itself refuses the name and not just
  // saveAccount.
  const direct = { username: 'budi', id_sekolah: 'A', nama: 'Sari', role: 'guru' };
  expect((await office.from('akun').insert(direct)).error?.message).toContain('milik orang lain');
  // The other school asks for the same username, for somebody with the same name and number. It is
  // told that the name is in use, but not whose it is.
  client = await school.as('kepsek_b');
  const elsewhere = { ...newAccount('rahasia1'), nip_nik: '101', nama: 'Budi', username: 'budi' };
  await expect(saveAccount('B', elsewhere, null)).rejects.toThrow('Username sudah digunakan.');
  client = office;
  await makeLogin('102', 'Sari', 'sari');
  expect(await found('102', 'sari')).toEqual(NOTHING);
  // Made by mistake and never used, a name is free.
  await deleteAccount('A', { username: 'sari' });
  // This is another person, with another name and number, so it works because nothing is stored
  // under sari.
  await addStaffMember('A', { ...NEW_MEMBER, nama: 'Sari Dewi', nip_nik: '103' }, crypto.randomUUID());
  await makeLogin('103', 'Sari Dewi', 'sari');
});

/** One at a time: what comes together with a namesake says nothing about either. */
const add = (nip_nik: string, nama: string) =>
  addStaffMember('A', { ...NEW_MEMBER, nama, nip_nik }, crypto.randomUUID());
const NO_HOURS = { jam: 0, izin: 0, inval: 0 };

// In both rows the successor takes over staff number 101. The wanted username is the leaver's own
// in the first, and differs from it by capitals in the second.
test.each([
  ['his staff number', '101', '101', '101'],
  ['the same but for capitals', '101', 'GTY01', 'gty01'],
])('a successor isn’t paid for a leaver whose login was %s', async (_, number, username, next) => {
  await deleteAccount('A', { username: 'budi' });
  await makeLogin('101', 'Budi', username);
  // First makes sure that the renewed login carries Budi's hours, or there would be nothing for
  // the successor to inherit by mistake.
  expect(await paid('101')).toEqual({ jam: 2, izin: 1, inval: 1 });
  await office.from('pegawai').update({ status_aktif: false }).match({ id_sekolah: 'A', nip_nik: '101' });
  await deleteStaffPermanently(await member('101'));
  await add(number, 'Sari Dewi');
  // Checked before he has a login and again afterwards, since pay can be found through the staff
  // record as well as through the account.
  expect(await paid(number)).toEqual(NO_HOURS);
  await expect(makeLogin(number, 'Sari Dewi', next)).rejects.toThrow(
    'milik Budi, jadi gunakan username lain',
  );
  const direct = { username: next, id_sekolah: 'A', nama: 'Sari Dewi', role: 'guru' };
  expect((await office.from('akun').insert(direct)).error?.message).toContain('milik orang lain');
  await makeLogin(number, 'Sari Dewi', 'sari_dewi');
  expect(await paid(number)).toEqual(NO_HOURS);
});

// PromiseLike fits all the rows: Supabase's query builders can be awaited, but aren't real
// promises and send their request when they are.
test.each<[string, () => PromiseLike<unknown>]>([
  ['a new colleague of the same name', () => add('104', ' BUDI')],
  [
    'a colleague whose name is corrected to his',
    () => office.from('pegawai').update({ nama: 'Budi' }).eq('nip_nik', '102'),
  ],
  [
    'a login of the same name without a staff record',
    () => school.db.pg.exec("insert into akun values ('budi2', 'A', 'Budi', 'guru')"),
  ],
  [
    'a student of the same name',
    () => school.db.pg.exec("insert into akun values ('7', 'A', 'Budi', 'siswa')"),
  ],
  ['a colleague whose login is his staff number', () => makeLogin('102', 'Sari', '101')],
  [
    'a colleague whose login is his in capitals',
    () => office.from('akun').insert({ username: 'BUDI', id_sekolah: 'A', nama: 'Sari', role: 'guru' }),
  ],
  [
    'a student who has his staff number',
    () => school.db.pg.exec("insert into akun values ('101', 'A', 'Adi', 'siswa')"),
  ],
])('%s takes no hours from a teacher', async (_, arrive) => {
  await arrive();
  // A newcomer who shares a name, number or username must not make Budi's own hours ambiguous, so
  // his full pay is checked first.
  expect(await paid('101')).toEqual({ jam: 2, izin: 1, inval: 1 });
  // 104 exists in the first row alone, hence the question before member is called. Substitutions
  // aren't compared here, because jurnal_piket holds just a name, which two people may now share.
  for (const number of ['102', '104'])
    if (await staffOf(number)) expect(await paid(number)).toMatchObject({ jam: 0, izin: 0 });
});

test.each(['H. Budi', 'Drs. H. Budi M.Pd'])(
  'with other titles, as “%s”, somebody is the same person, and keeps tariff, advance and hours',
  async nama => {
    // The tariff row carries an advance of 500000 that is still open. Deleting the staff record
    // and entering it again with other titles has to leave this one row, neither lost nor doubled.
    await school.db.pg.exec(`update pegawai set nama = 'Drs. H. Budi, M.Pd.' where nip_nik = '101' and id_sekolah = 'A';
    delete from tarif_gaji;
    insert into tarif_gaji (id_sekolah, nip_nik, nama_guru, sisa_kasbon) values ('A', '101', 'Drs. H. Budi, M.Pd.', 500000)`);
    await enterAgain('101', nama);
    expect(await sql('select nip_nik, sisa_kasbon::int from tarif_gaji')).toEqual([
      { nip_nik: '101', sisa_kasbon: 500000 },
    ]);
    expect(await paid('101')).toMatchObject({ jam: 2, izin: 1 });
  },
);

test('logins of another school leave lessons and people alone', async () => {
  const other = await school.as('kepsek_b');
  const lessons = () => sql('select username_guru from jadwal_master order by jam_ke');
  // Gives the second lesson a username that school A has no account for. School B then makes and
  // deletes a login spelled just like it, which must not touch this lesson.
  await school.db.pg.exec("update jadwal_master set username_guru = 'Pak Budi' where jam_ke = 2");
  // The lessons are compared as a whole before and after, so a username that was changed or
  // emptied would show.
  const stored = await lessons();
  client = other;
  for (const username of ['Pak Budi', 'budi_b']) {
    const account = { ...newAccount('rahasia1'), nip_nik: '101', nama: 'Budi', roles: ['guru'] };
    await saveAccount('B', { ...account, username }, null);
    await deleteAccount('B', { username });
  }
  client = office;
  expect(await lessons()).toEqual(stored);
  // The login is about to be made anew.
  await deleteAccount('A', { username: 'budi' });
  // No account is called budi at this moment, yet the name has to be kept for its owner, or the
  // other school could take it before he returns.
  const taken = { username: 'budi', id_sekolah: 'B', nama: 'Budi', role: 'guru' };
  expect((await other.from('akun').insert(taken)).error?.message).toContain('milik orang lain');
  await makeLogin('101', 'Budi', 'budi');
  // One hour and not two, because the second lesson now stands under "Pak Budi".
  expect(await paid('101')).toEqual({ jam: 1, izin: 1, inval: 1 });
  // A link that came past the application.
  await school.db.pg.exec("update pegawai set username_akun = 'budi' where id_sekolah = 'B'");
  expect(await paid('101')).toEqual({ jam: 1, izin: 1, inval: 1 });
});

test('an account that writes its owner’s name in another way counts for his pay', async () => {
  // With username_akun emptied, the record no longer points to the account. They have to be
  // matched by name, although one has capitals and spaces around it.
  await school.db.pg.exec(
    "update akun set nama = ' BUDI ' where username = 'budi'; update pegawai set username_akun = null",
  );
  expect(await paid('101')).toEqual({ jam: 2, izin: 1, inval: 1 });
});

test('lessons and substitutions that are known by a name alone stay with their teacher when it is corrected', async () => {
  // Puts the name where the username belongs, so correcting the name in the account has to carry
  // these lessons along or they would lose their teacher.
  await school.db.pg.exec('update jadwal_master set username_guru = nama_guru');
  await office.from('akun').update({ nama: 'Budi S.' }).eq('username', 'budi');
  expect(await found('101', 'budi')).toEqual(ALL);
  // Sari has no login.
  await school.db.pg.exec(
    `update jadwal_master set username_guru = null, nama_guru = 'Sari'; update jurnal_piket set guru_inval = 'Sari'`,
  );
  const sari = await member('102');
  await updateStaffMember(sari, { ...staffDraft(sari), nama: 'Sari Dewi, S.Pd.' });
  // Two lessons and the substitution follow her corrected name. The day of illness is stored under
  // budi, so she has none.
  expect(await paid('102')).toEqual({ jam: 2, izin: 0, inval: 1 });
});

test('a homeroom teacher’s corrected name and number stand on the cards, those of a closed semester included', async () => {
  // Budi gets class X-1, and the start of that is moved back to August, ahead of the corrections
  // made below. The student gives the class a card on which his name can stand.
  await school.db.pg.exec(`
    update akun set wali_kelas = 'X-1' where username = 'budi';
    update layanan.riwayat_wali set sejak = '2026-08-01';
    insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '1', 'Adi', 'X-1')`);
  const budi = await member('101');
  await updateStaffMember(budi, {
    ...staffDraft(budi),
    nama: 'Budi Santoso, S.Pd.',
    nip_nik: '198505122010011003',
  });
  // Loads one card the way the report screen does and returns who signs it. The cast allows a
  // request with just the fields given here.
  const signer = async () => {
    const request = { selectedTahun: '2026/2027', selectedSemester: 'Ganjil', kurikulum: 'MERDEKA' };
    const user = { id_sekolah: 'A', nama: 'Kepala', username: 'kepsek', role: 'admin' };
    const students = [{ nis: '1', nama: 'Adi', kelas: 'X-1' }];
    const { cards } = await loadRaporData({ ...request, students, user } as never);
    return [cards[0]!.waliKelasNama, cards[0]!.waliKelasNip];
  };
  const corrected = ['Budi Santoso, S.Pd.', '198505122010011003'];
  expect(await signer()).toEqual(corrected);
  // Closes the semester and gives the student an archive that holds the old name, Budi. The card
  // has to show the corrected name all the same, so the archived text can't be what decides.
  await school.db.pg.exec(`
    update periode_sekolah set ditutup_pada = now() where tahun_ajaran = '2026/2027';
    update siswa set arsip_akademik = '{"2026-2027_Ganjil": {"kelas": "X-1", "wali_kelas": "Budi"}}'`);
  expect(await signer()).toEqual(corrected);
  // The signature has to outlast the login too, so name and number must still be found once the
  // account is gone.
  await deleteAccount('A', { username: 'budi' });
  expect(await signer()).toEqual(corrected);
});
