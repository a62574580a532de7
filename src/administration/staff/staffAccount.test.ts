// @vitest-environment happy-dom
import { createClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { draftOf, newAccount } from '../akun/accountForm';
import { saveAccount, saveAccountRoles } from '../akun/mutations';
import { loadStaffWithoutAccount } from '../akun/queries';
import { savePosition } from '../jabatan/mutations';
import {
  addStaffLogin,
  addStaffMember,
  deactivateStaff,
  deleteStaffPermanently,
  updateStaffMember,
} from '../pegawai/mutations';
import { NEW_MEMBER, STAFF_COLUMNS, staffDraft } from '../pegawai/staffMember';

/**
 * Both are shared by all tests here: one backend for the whole run, and the client of whoever is
 * acting, which a test replaces to change the user.
 */
let school: TestBackend;
let client: Client;

vi.mock('@/core/backend/client', () => ({
  // A getter, because the modules under test must get the client of the moment. A plain value
  // would be read when the mock is built, before a test has assigned one.
  get supabase() {
    return client;
  },
}));
// Whoever is signed up comes in through a client of his own.
vi.mock('@/core/backend/signInClient', () => ({
  // Sign-ups go through the real library with a session apart from `client`. The fetch is looked
  // up on `school.backend` at each request, so they reach the test database.
  signInClient: (auth: object) =>
    createClient('http://localhost', 'sb_publishable_local_development_key_000000000', {
      auth,
      global: { fetch: (input, init) => school.backend.fetch(new Request(input, init)) },
    }).auth,
}));

beforeAll(async () => {
  school = await startTestBackend();
  // These rows outlive the reset before each test. The single student is what a working login can
  // see, so a count of 1 means access and an empty list means none. "selamat1" is the password
  // that new staff logins get.
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into siswa (id_sekolah, nis, nama) values ('A', '1', 'Adi');
    insert into layanan.pengaturan (kunci, nilai) values ('password_awal', 'selamat1')`);
});
afterAll(() => school.close());
// Built to mislead a search by name: 102 and 103 are both Dewi, but the account "103" belongs to
// the second. Rudi, 104, shares his name with the system owner, and Kepala, 105, has the account
// that leads the school.
beforeEach(() =>
  school.db.pg.exec(`
    delete from akun; delete from auth.users; delete from pegawai;
    insert into akun (username, id_sekolah, nama, role) values
      ('tu', 'A', 'Tuti', 'admin_tu'), ('staf', 'A', 'Santi', 'staf_tu'), ('kepsek', 'A', 'Kepala', 'kepala_sekolah'),
      ('budi', 'A', 'Budi', 'guru'), ('103', 'A', 'Dewi', 'guru, kasir'), ('pemilik', 'A', 'Rudi', 'system_owner');
    insert into pegawai (id_sekolah, nip_nik, nama) values
      ('A', '101', 'Budi'), ('A', '102', 'Dewi'), ('A', '103', 'Dewi'), ('A', '104', 'Rudi'), ('A', '105', 'Kepala'),
      ('A', '106', 'Tuti')`),
);

/**
 * Reads as the user now in `client`, and `single` demands exactly one row: for a missing number,
 * `data` is null.
 */
const member = async (number: string) =>
  (await client.from('pegawai').select(STAFF_COLUMNS).eq('nip_nik', number).single()).data!;

/**
 * Asks the database directly, so the stored role shows whoever is signed in; undefined means that
 * the account is gone.
 */
const roleOf = async (username: string) =>
  (await school.db.pg.query<{ role: string }>('select role from akun where username = $1', [username]))
    .rows[0]?.role;

/**
 * The expected refusals for a role beyond the user's rights and for the user's own account. They
 * differ from the text in staffAccount.ts for an account that could not be found or changed.
 */
const REFUSED = 'Akun Anda tidak berhak mengubah role ini.';
const OWN = 'Role akun sendiri tidak dapat diubah atau dihapus.';

// Each row holds the user, words for the title, the staff number, the account to look at, its role
// afterwards and the refusal, null for success. In the rows for 102 and 104 the deactivation
// succeeds but the account stays as it was: one is a colleague's, the other reaches every school.
test.each([
  ['tu', 'whose account has his name', '101', 'budi', 'guru, nonaktif', null],
  ['staf', 'whose account bears her number', '103', '103', 'guru, kasir, nonaktif', null],
  ['tu', 'with a colleague’s name', '102', '103', 'guru, kasir', null],
  ['tu', 'with the operator’s name', '104', 'pemilik', 'system_owner', null],
  ['tu', 'who leads the school', '105', 'kepsek', 'kepala_sekolah, nonaktif', null],
  ['staf', 'who leads the school', '105', 'kepsek', 'kepala_sekolah', REFUSED],
  ['tu', 'that she is herself', '106', 'tu', 'admin_tu', OWN],
])('%s deactivates somebody %s', async (who, _, number, username, role, refusal) => {
  client = await school.as(who);
  // Success becomes null and failure its message, so that one comparison serves both kinds of row.
  const outcome = deactivateStaff(await member(number)).then(
    () => null,
    (error: Error) => error.message,
  );
  expect(await outcome).toBe(refusal);
  expect(await roleOf(username)).toBe(role);
  // A refused block must leave the record active as well. For "staf" and 105 the role stays
  // kepala_sekolah and status_aktif stays true; without a refusal it turns false.
  expect((await member(number)).status_aktif).toBe(refusal !== null);
});

test('two of one name both get a login', async () => {
  client = await school.as('tu');
  // With a staleTime of 0 the list is fetched anew at each call; a cached answer could still show
  // 102 after the account was made.
  const waiting = async () =>
    (await queryClient.fetchQuery({ ...loadStaffWithoutAccount('A'), staleTime: 0 })).map(
      ({ nip_nik }) => nip_nik,
    );
  // Dewi with the number 102 is waiting although an account bears her name, because that one is
  // her namesake's.
  expect(await waiting()).toEqual(['102']);
  const dewi = { ...newAccount('selamat1'), nip_nik: '102', username: 'dewi2', nama: 'Dewi' };
  await saveAccount('A', dewi, null);
  expect(await waiting()).toEqual([]);
  expect(await deactivateStaff(await member('102'))).toContain('@dewi2 diblokir');
});

test('a corrected name leaves the way to the account, and whoever returns learns that it is still blocked', async () => {
  client = await school.as('tu');
  const budi = await member('101');
  await updateStaffMember(budi, { ...staffDraft(budi), nama: 'Budi Santoso, S.Pd.' });
  const renamed = await member('101');
  expect(await updateStaffMember(renamed, { ...staffDraft(renamed), status_aktif: false })).toContain(
    '@budi diblokir',
  );
  expect(await roleOf('budi')).toBe('guru, nonaktif');
  const left = await member('101');
  expect(left.status_aktif).toBe(false);
  // Taking somebody back doesn't lift the block; the message has to say so, or the user would
  // expect the login to work.
  expect(await updateStaffMember(left, { ...staffDraft(left), status_aktif: true })).toContain(
    '@budi masih diblokir',
  );

  // Name and number are both changed on one side only: the account is now Dewi Lestari and the
  // record 203. Neither leads to "103" any more, so finding it takes a link that was stored
  // earlier.
  client = await school.as('pemilik');
  await client.from('akun').update({ nama: 'Dewi Lestari' }).eq('username', '103');
  await client.from('pegawai').update({ nip_nik: '203' }).eq('nip_nik', '103');
  expect(await deactivateStaff(await member('203'))).toContain('@103 diblokir');
});

test('two who change the same person keep each other’s work', async () => {
  client = await school.as('tu');
  // Read once and used for both saves, so the second form still holds the old position. Were it to
  // write all its fields instead of the changed ones, "Waka Kurikulum" would be lost.
  const budi = await member('101');
  await savePosition(budi, { jabatan_struktural: 'Waka Kurikulum', mata_pelajaran: '' });
  await updateStaffMember(budi, { ...staffDraft(budi), no_hp: '0812', nip_nik: '201' });
  const changed = await member('201');
  expect(changed).toMatchObject({ jabatan_struktural: 'Waka Kurikulum', no_hp: '0812' });
  // 102 is the number of another member, so the change must fail with a message about the
  // duplicate.
  await expect(updateStaffMember(changed, { ...staffDraft(changed), nip_nik: '102' })).rejects.toThrow(
    'NIP/NIK sudah terdaftar',
  );
});

test('deleting a member of staff takes the own account along and leaves a namesake’s', async () => {
  client = await school.as('tu');
  // The namesake without an account goes first, while "103" still exists to be taken by mistake.
  // Only the second deletion may remove it.
  await deleteStaffPermanently(await member('102'));
  expect(await roleOf('103')).toBe('guru, kasir');
  await deleteStaffPermanently(await member('103'));
  expect(await roleOf('103')).toBeUndefined();
});

test('whoever was taken back meanwhile keeps record and login', async () => {
  client = await school.as('tu');
  await deactivateStaff(await member('101'));
  // This copy says inactive. Once the person is taken back it is out of date, and a deletion that
  // rests on it must be rejected before the record or the account is touched.
  const shown = await member('101');
  await updateStaffMember(shown, { ...staffDraft(shown), status_aktif: true });
  await expect(deleteStaffPermanently(shown)).rejects.toThrow('baru saja diubah');
  expect(await roleOf('budi')).toBe('guru, nonaktif');
  expect(await member('101')).toMatchObject({ status_aktif: true });
});

test('a new login works at once, with the roles that its maker may give, and stops with the block', async () => {
  client = await school.as('staf');
  const draft = { ...NEW_MEMBER, nama: 'Umar', nip_nik: '107', jabatan_struktural: 'Waka Sarpras' };
  await addStaffMember('A', draft, crypto.randomUUID());
  // The position brings admin_akademik and sarpras, but a maker with staf_tu may not give the
  // first. So the account starts with "guru, sarpras", and the message tells who has to add the
  // rest.
  const { isMade, message } = await addStaffLogin('A', draft, 'pak_umar', 'staf_tu');
  expect(message).toContain('Hak akses Admin Akademik ditambahkan oleh');
  expect(isMade).toBe(true);
  expect(await roleOf('pak_umar')).toBe('guru, sarpras');

  const umar = school.anonymous();
  // The address drops the "_" of "pak_umar". That is why "pakumar" further down counts as the same
  // login and is refused.
  const login = { email: 'pakumar@akun.internal', password: 'selamat1' };
  expect((await umar.auth.signInWithPassword(login)).error).toBeNull();
  const students = async () => (await umar.from('siswa').select('nis')).data;
  expect(await students()).toHaveLength(1);
  // The session opened above goes on being used, so the empty list shows that a block takes effect
  // without a new sign-in.
  await client.from('akun').update({ role: 'guru, sarpras, nonaktif' }).eq('username', 'pak_umar');
  expect(await students()).toEqual([]);

  const again = await addStaffLogin('A', draft, 'pakumar', 'staf_tu');
  expect(again).toMatchObject({ isMade: false });
  expect(again.message).toContain('Username sudah digunakan.');
});

test('a login without an account leaves its name to the colleague who gets one, and stays outside', async () => {
  // Makes a login that has no row in `akun`, as anyone could who signs up on his own.
  const signUp = async (email: string) => {
    const visitor = school.anonymous();
    expect((await visitor.auth.signUp({ email, password: 'milikku' })).error).toBeNull();
    return visitor;
  };
  const stranger = await signUp('108@akun.internal');
  // The same "108" at another domain. It is no staff login, so freeing the username must leave it
  // alone.
  const neighbour = await signUp('108@portal.example');
  client = await school.as('budi');
  // A teacher may not free usernames; 42501 is PostgreSQL's code for insufficient privilege.
  expect(
    (await client.rpc('bebaskan_username', { p_username: '108', p_id_sekolah: 'A', p_nip_nik: '101' })).error
      ?.code,
  ).toBe('42501');

  client = await school.as('staf');
  const draft = { ...NEW_MEMBER, nama: 'Wati', nip_nik: '108' };
  await addStaffMember('A', draft, crypto.randomUUID());
  // Reads with the session of the first owner of the address. It must stay empty even while an
  // account named 108 exists, or he would come in on his colleague's rights.
  const students = async () => (await stranger.from('siswa').select('nis')).data;
  // The second time she returns after her account was deleted.
  for (const _ of ['new', 'returning']) {
    expect(await addStaffLogin('A', draft, '108', 'staf_tu')).toMatchObject({ isMade: true });
    const wati = school.anonymous();
    const login = { email: '108@akun.internal', password: 'selamat1' };
    expect((await wati.auth.signInWithPassword(login)).error).toBeNull();
    expect((await wati.from('siswa').select('nis')).data).toHaveLength(1);
    expect(await students()).toEqual([]);
    // Removes the account alone, so the second round meets a login left over from the first and
    // must replace it just as it did the stranger's.
    await client.from('akun').delete().eq('username', '108');
  }
  // The stranger's session can't be renewed once his login has made way, while the neighbour's
  // still can.
  expect((await stranger.auth.refreshSession()).error).not.toBeNull();
  expect((await neighbour.auth.refreshSession()).error).toBeNull();
});

test('an account whose answer was lost is known at the next press, and follows the form', async () => {
  client = await school.as('pemilik');
  const form = { ...newAccount('rahasia1'), nip_nik: '101', username: '101', nama: 'Budi', roles: ['kasir'] };
  const answer = school.backend.fetch;
  // The request reaches the backend first and only then does its answer fail, so the account is
  // stored although the form sees an error.
  school.backend.fetch = async request => {
    const reply = await answer(request);
    if (request.method === 'POST' && request.url.includes('/akun')) throw new TypeError('Failed to fetch');
    return reply;
  };
  await expect(saveAccount('A', form, null)).rejects.toThrow('Failed to fetch');
  school.backend.fetch = answer;
  // The second press differs in role and password. It must bring the existing account up to date
  // rather than fail because the username is taken.
  await saveAccount('A', { ...form, roles: ['staf_tu'], password: 'rahasia2' }, null);
  expect(await roleOf('101')).toBe('staf_tu');
  // The link from the staff record has to be there too, in spite of the interrupted first try.
  const linked = await client.from('pegawai').select('nip_nik').eq('username_akun', '101');
  expect(linked.data).toEqual([{ nip_nik: '101' }]);
  const login = { email: '101@akun.internal', password: 'rahasia2' };
  expect((await school.anonymous().auth.signInWithPassword(login)).error).toBeNull();
});

/**
 * Gives the account form's save the parameters of `saveAccountRoles`, so that one table can run
 * both.
 */
const saveAccountForm = (...[idSekolah, account, roles]: Parameters<typeof saveAccountRoles>) =>
  saveAccount(idSekolah, { ...draftOf(account), roles: [...roles] }, account);

// The last column is the homeroom class afterwards. The account starts with "guru, kasir": without
// guru among the new roles the class becomes "-", with it X-1 stays.
test.each([
  ['the account form', 'kepala_sekolah', saveAccountForm, '-'],
  ['the role editor', 'kepala_sekolah', saveAccountRoles, '-'],
  ['the role editor', 'guru, kepala_sekolah', saveAccountRoles, 'X-1'],
])('%s gives %s, and the homeroom class goes with the role', async (_, roles, save, homeroom) => {
  // The homeroom class stands in two places, a column of the account and a word among the subjects
  // of the staff record. Both must change together.
  await school.db.pg.exec(`update akun set wali_kelas = 'X-1' where username = '103';
    update pegawai set mata_pelajaran = 'Fisika, Wali Kelas X-1' where nip_nik = '103'`);
  client = await school.as('pemilik');
  const stored = await client
    .from('akun')
    .select('username,nama,role,mapel,kelas,wali_kelas')
    .eq('username', '103')
    .single();
  await save('A', stored.data!, roles.split(', '));
  const { data } = await client.from('akun').select('wali_kelas').eq('username', '103').single();
  expect(data?.wali_kelas).toBe(homeroom);
  // Only the homeroom entry may go: "Fisika, Wali Kelas X-1" becomes "Fisika", and the subject
  // itself stays.
  expect((await member('103')).mata_pelajaran).toBe(homeroom === '-' ? 'Fisika' : 'Fisika, Wali Kelas X-1');
});
