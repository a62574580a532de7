// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type Client, startTestBackend, type TestBackend } from '../../tests/harness.ts';
import { addImported, changeImported, moveStudents, saveStudent, transferOut } from './bukuinduk/mutations';
import { masterBook, readForComparison, type StudentRecord } from './bukuinduk/queries';
import { deleteStudentPermanently } from './deleteStudentPermanently';
import { newTracer } from './mutasi/archive';
import { reactivateStudent, saveTracerStudy } from './mutasi/mutations';
import { portalConfig } from './portal/queries';

/**
 * The backend lives for the whole run, while the client is replaced whenever a test acts as
 * somebody else.
 */
let school: TestBackend;
let client: Client;

// A getter, because the mock is set up before a client exists. It is read anew at each use, so
// assigning `client` changes in whose name the imported functions speak.
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return client;
  },
}));

/**
 * Ends in 1 on purpose: further tests make sibling ids by replacing that last digit with 2 or 3.
 */
const ID = '00000000-0000-4000-8000-000000000001';

// The last two accounts are the near misses: "blokir" has an office role but is also nonaktif, and
// "lain" has an office role in school B.
beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into akun (username, id_sekolah, role) values ('kepsek', 'A', 'kepsek'), ('tu', 'A', 'admin_tu'),
      ('staf', 'A', 'staf_tu'), ('guru', 'A', 'guru, wali_kelas'), ('tatib', 'A', 'tatib'), ('siswa', 'A', 'siswa'),
      ('blokir', 'A', 'admin_tu, nonaktif'), ('lain', 'B', 'admin_tu')`);
});
afterAll(() => school.close());
// Puts back the one student before each test or table row. Former numbers are emptied too, or
// those of an earlier test could turn up in a later one.
beforeEach(() =>
  school.db.pg.exec(`delete from siswa; delete from layanan.nis_lama;
    insert into siswa (id, id_sekolah, nis, nama, kelas) values ('${ID}', 'A', '101', 'Ayu', 'XII-1')`),
);

const ayu = { nis: '101', nama: 'Ayu', kelas: 'XII-1' };
const transfer = { tgl_mutasi: '2027-01-05', sekolah_tujuan: 'SMA B', alasan_mutasi: 'Pindah' };
const shown = { id: ID, kelas: 'XII-1', status: 'Aktif' };
const OFFICE = ['kepsek', 'tu', 'staf'];

/**
 * Reads straight from the database instead of through `client`, so the result does not hang on who
 * is signed in.
 */
const record = async () =>
  (await school.db.pg.query<StudentRecord>('select * from siswa where id = $1', [ID])).rows[0]!;

// Each row has the title, who may do the work, and the work itself. The users of one row share the
// same database state, so new numbers carry the username: "2kepsek" and "2tu" do not collide.
test.each<[string, string[], (who: string) => Promise<unknown>]>([
  ['taking in a file', OFFICE, who => addImported('A', [{ ...ayu, nis: `2${who}` }])],
  ['a new student', OFFICE, who => saveStudent('A', null, { ...ayu, nis: who }, null)],
  ['a corrected number', OFFICE, async who => saveStudent('A', await record(), { nis: `1${who}` }, null)],
  ['a promotion', OFFICE, () => moveStudents('A', [{ id: ID, kelas: 'XII-1' }], { kelas: 'XII-1' })],
  [
    'a graduation',
    OFFICE,
    async () => {
      // The user before may have graduated Ayu already. Without this reset, "tu" would repeat a
      // graduation that "kepsek" had made instead of making one.
      await school.db.pg.exec(`update siswa set status = 'Aktif'`);
      await moveStudents('A', [{ id: ID, kelas: 'XII-1' }], { status: 'Lulus' });
    },
  ],
  ['a return', OFFICE, () => reactivateStudent('A', shown, 'XII-1')],
  ['a transfer', OFFICE, async () => transferOut('A', (await record()) as never, transfer)],
  [
    'a tracer note',
    [...OFFICE, 'guru'],
    () =>
      saveTracerStudy({ id_sekolah: 'A' } as never, ayu as never, newTracer(), {
        id: crypto.randomUUID(),
        at: new Date(),
      }),
  ],
])('%s is open to %s', async (_, allowed, work) => {
  const may: string[] = [];
  for (const who of ['kepsek', 'tu', 'staf', 'guru', 'tatib', 'siswa', 'blokir', 'lain']) {
    client = await school.as(who);
    // A rejection leaves the name out and lets the loop go on to the next user.
    await work(who).then(
      () => may.push(who),
      () => undefined,
    );
  }
  // Arrays are compared in order, so the allowed names must stand in the same order as in the loop
  // above.
  expect(may).toEqual(allowed);
});

test('a student is deleted by the office, and by nobody else', async () => {
  // One has the right school but no office role, the other an office role in the wrong school.
  // They go first, while the student is still there to be deleted.
  for (const who of ['guru', 'lain']) {
    client = await school.as(who);
    await expect(deleteStudentPermanently('A', shown)).rejects.toThrow('Data siswa tidak dapat dihapus.');
  }
  client = await school.as('staf');
  await deleteStudentPermanently('A', shown);
});

test('a number that somebody has is refused in plain words', async () => {
  client = await school.as('tu');
  // The null in second place stands for a student without a record yet; number 101 is taken by the
  // row that was put in before the test.
  await expect(saveStudent('A', null, ayu, null)).rejects.toThrow('NIS 101 sudah dipakai.');
});

test('an import changes only what its rows say, whatever a colleague has entered since it was read', async () => {
  client = await school.as('tu');
  // Budi's id ends in 2. The id ending in 3 is never inserted, so it plays a student who has
  // vanished since the file was read.
  const [budi, gone] = [ID.replace(/1$/, '2'), ID.replace(/1$/, '3')];
  // The update runs before Budi is inserted, so it makes only Ayu a graduate with an address.
  await school.db.pg.exec(`update siswa set alamat = 'Jl. Melati', status = 'Lulus';
    insert into siswa (id, id_sekolah, nis, nama, kelas, no_hp) values ('${budi}', 'A', '102', 'Budi', 'X-1', '0812')`);
  // This is the colleague's edit: the rows imported next do not mention the new number and name,
  // and must leave them alone.
  await saveStudent('A', await record(), { nis: '100', nama: 'Ayu Lestari' }, null);
  await changeImported('A', [
    { id: ID, no_hp: '0811', status: 'Aktif' },
    { id: budi, kelas: 'XI-1' },
  ]);
  await expect(changeImported('A', [{ id: gone, kelas: 'XI-1' }])).rejects.toThrow('sudah tidak ada');
  const { rows } = await school.db.pg.query(
    'select nis, nama, kelas, status, no_hp, alamat from siswa order by nis',
  );
  // Ayu has the colleague's number and name, the imported phone and status, and the address from
  // before. Budi changed class and kept his phone.
  expect(rows).toEqual([
    { nis: '100', nama: 'Ayu Lestari', kelas: 'XII-1', status: 'Aktif', no_hp: '0811', alamat: 'Jl. Melati' },
    { nis: '102', nama: 'Budi', kelas: 'XI-1', status: 'Aktif', no_hp: '0812', alamat: null },
  ]);
});

test('the book is in the order of names whatever the case, and knows each student’s former numbers', async () => {
  client = await school.as('tu');
  await school.db.pg.exec(`insert into siswa (id_sekolah, nis, nama, kelas)
    values ('A', '102', 'BUDI', 'X-1'), ('A', '103', 'alya', 'X-1')`);
  const names = async () => (await queryClient.fetchQuery(masterBook('A'))).map(({ nama }) => nama);
  // Capitals sorted before small letters would give Ayu, BUDI, alya instead.
  expect(await names()).toEqual(['alya', 'Ayu', 'BUDI']);
  // Going from 101 to 104 makes 101 a former number, which the comparison list must then carry.
  await saveStudent('A', await record(), { nis: '104' }, null);
  expect(await readForComparison('A')).toContainEqual(
    expect.objectContaining({ nis: '104', nama: 'Ayu', nis_lama: ['101'] }),
  );
});

test('only those go up or graduate who are still in the class that was shown', async () => {
  const other = ID.replace(/1$/, '2');
  await school.db.pg.exec(
    `insert into siswa (id, id_sekolah, nis, nama, kelas) values ('${other}', 'A', '102', 'Budi', 'XII-1')`,
  );
  client = await school.as('tu');
  // Ayu is in XII-1 but was shown in XI-1, so she is passed over. Budi's class agrees, which makes
  // the expected count 1, and the repeat must report the same 1.
  const shown = [
    { id: ID, kelas: 'XI-1' },
    { id: other, kelas: 'XII-1' },
  ];
  // The second time after a lost answer.
  for (const _ of [1, 2]) expect(await moveStudents('A', shown, { status: 'Lulus' })).toBe(1);
  // With Ayu alone nobody is left to move, and that is an error instead of a count of 0.
  await expect(moveStudents('A', shown.slice(0, 1), { status: 'Lulus' })).rejects.toThrow('petugas lain');
  expect((await record()).status).toBe('Aktif');
});

test.each<[string, string, string[]]>([
  ['staf', 'staf_tu', ['XII-1']],
  ['guru', 'guru', []],
])('%s (%s) leafs through the classes %j', async (username, role, classes) => {
  client = await school.as(username);
  const user = { id_sekolah: 'A', username, role } as SessionUser;
  // The office account gets the class of the one student there is; a plain teacher gets an empty
  // list, not an error.
  expect((await queryClient.fetchQuery(portalConfig(user))).classes).toEqual(classes);
});
