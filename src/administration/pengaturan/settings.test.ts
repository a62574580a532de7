// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_MASTER_KOP, loadMasterKopConfig, saveMasterKopConfig } from '@/core/documents/masterKop';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { addTemplate, deleteTemplate, saveLetterSettings } from '../surat/mutations';
import { archiveAndWipe, saveAcademicSettings, saveSchoolConfig } from './mutations';
import { openWork } from './openWork';

let school: TestBackend;
/**
 * The account at work. Tests assign it before they call anything that reaches the backend.
 */
let client: Client;

// Vitest lifts this call above the imports, when `client` has no value yet. The getter reads it at
// each use, so switching accounts within a test takes effect at once.
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return client;
  },
}));
// With an empty queue `openWork` has no unsent data to report, so the expected lists below hold
// without it.
vi.mock('@/core/offline/queueStore', () => ({ readOfflineQueue: async () => [] }));
vi.mock('@/core/backend/storage', () => ({ bucketOf: (name: string) => client.storage.from(name) }));

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into config (id_sekolah) values ('A'), ('B');
    insert into akun (username, id_sekolah, role) values ('kepsek', 'A', 'kepsek'), ('akademik', 'A', 'admin_akademik'),
      ('tu', 'A', 'admin_tu'), ('staf', 'A', 'staf_tu'), ('guru', 'A', 'guru'), ('lain', 'B', 'kepsek'),
      ('pemilik', 'B', 'system_owner')`);
});
afterAll(() => school.close());
// Resets three columns of `config` only. The period, the school's name and rows in other tables
// carry over from one test to the next.
beforeEach(() =>
  school.db.pg.exec(`update config set master_evaluasi = null, pengaturan_persuratan = null,
    pengaturan_akademik = '{"kkm": {"default": 70, "X": 72, "XI": 73}, "tatib_mode": "sra"}'`),
);

const stored = async (column: string) =>
  (await school.db.pg.query<{ isi: object }>(`select ${column} as isi from config where id_sekolah = 'A'`))
    .rows[0]!.isi;

const period = { nama_sekolah: 'SMA A', alamat: '', tahun_ajaran: '2026/2027', semester: 'Ganjil' };
/**
 * Repeats the marks and the missing list that the reset above stores, so the saves start from
 * values that match the database.
 */
const SHOWN = { master_evaluasi: null, kkm: { default: 70, X: 72, XI: 73 } };
const UNSET = { stored: {}, kop: DEFAULT_MASTER_KOP };
/**
 * `pemilik` is registered at school B but may change school A as `system_owner`, whereas `lain`, a
 * `kepsek` of B, may not.
 */
const LEADERS = ['kepsek', 'akademik', 'pemilik'];

test.each([
  ['the period', LEADERS, () => saveSchoolConfig('A', period)],
  [
    'the pass marks',
    LEADERS,
    () => saveAcademicSettings('A', { default: 75 }, SHOWN, { added: [], removed: [] }),
  ],
  ['the archive', LEADERS, () => archiveAndWipe('A', '2026/2027', 'Ganjil')],
  [
    'the letters',
    ['kepsek', 'tu', 'staf', 'pemilik'],
    () => saveLetterSettings('A', UNSET, { namaKepsek: 'Asep' } as never),
  ],
])('%s is open to %s', async (_, allowed, save) => {
  const may: string[] = [];
  // Accounts save one after another on the same row, so later ones find the evaluation list
  // already stored. `saveAcademicSettings` lets a `ChangedMeanwhile` from that pass, because the
  // test changes no names.
  for (const who of ['kepsek', 'akademik', 'tu', 'staf', 'guru', 'lain', 'pemilik']) {
    client = await school.as(who);
    await save().then(
      () => may.push(who),
      () => undefined,
    );
  }
  // The order counts too: the expected names have to follow the order of the loop.
  expect(may).toEqual(allowed);
});

test('papers name the city, and follow the school’s name and address when they change later', async () => {
  client = await school.as('kepsek');
  const city = { alamat: 'Jl. Melati 3, Cimahi', kota: 'Kota Cimahi' };
  await saveSchoolConfig('A', city, { alamat: '', kota: '' });
  // The letterhead still carries the address given as `before`, so it follows to the new one. No
  // city is passed, so "Kota Cimahi" stays.
  await saveSchoolConfig('A', { alamat: 'Jl. Mawar 1, Cimahi' }, city);
  expect(await loadMasterKopConfig('A')).toMatchObject({
    namaSekolah: 'SMA A',
    alamatSekolah: 'Jl. Mawar 1, Cimahi',
    kota: 'Kota Cimahi',
  });

  const kop = await loadMasterKopConfig('A');
  await saveMasterKopConfig('A', { ...kop, namaSekolah: 'SMA Alfa' }, kop);
  // The name in `before` equals the one just put on the letterhead, which is the condition for
  // replacing it. The rest of the letterhead must come through unchanged.
  await saveSchoolConfig('A', { nama_sekolah: 'SMA Beta' }, { nama_sekolah: 'SMA Alfa' });
  expect(await loadMasterKopConfig('A')).toMatchObject({ ...kop, namaSekolah: 'SMA Beta' });
});

test('a semester that nobody has closed is named where something was recorded in it, and a timetable that stays behind', async () => {
  client = await school.as('kepsek');
  const semester = { tahun_ajaran: '2026/2027', semester: 'Genap' };
  const next = { tahun_ajaran: '2027/2028', semester: 'Ganjil' };
  await saveSchoolConfig('A', semester);
  // The semester is not closed, but none of the record tables has a row for it, so there is
  // nothing to name.
  expect(await openWork('A', semester, next)).toEqual([]);
  await school.db.pg.exec(`insert into nilai (id_sekolah, id, nis, mapel, tahun_ajaran, semester, skor)
    values ('A', 'n', '1', 'IPA', '2026/2027', 'Genap', 80)`);
  expect(await openWork('A', semester, next)).toEqual(['Semester Genap 2026/2027 belum ditutup']);
  await school.db.pg.exec(`insert into jadwal_master (id_sekolah, tahun_ajaran, semester, hari, jam_ke, kelas)
    values ('A', '2026/2027', 'Genap', 'Senin', 1, 'X-1')`);
  // The unclosed semester is still in the list as well, hence a check for one line and not for the
  // whole list.
  expect(await openWork('A', semester, next)).toContain(
    'Jadwal tidak ikut pindah: Semester Ganjil 2027/2028 belum punya jadwal',
  );
});

test('an emptied pass mark follows the school’s, and other settings stay', async () => {
  client = await school.as('kepsek');
  // Null for X removes its own mark of 72, so that level falls back to the default of 70. XI was
  // not sent and keeps 73, and XII is new.
  await saveAcademicSettings('A', { X: null, XII: 78 }, SHOWN, { added: [], removed: [] });
  expect(await stored('pengaturan_akademik')).toEqual({
    kkm: { default: 70, XI: 73, XII: 78 },
    tatib_mode: 'sra',
  });
});

test('a school without evaluations gets those that it was shown', async () => {
  client = await school.as('kepsek');
  // Nothing is changed, but the stored list is null, which alone is enough to write the default
  // names. The empty marks end the save before the pass marks are touched.
  await saveAcademicSettings('A', {}, SHOWN, { added: [], removed: [] });
  expect(await stored('master_evaluasi')).toBe('["Formatif","Sumatif","PTS","PAS"]');
});

test('a period that nobody has chosen is not archived', async () => {
  client = await school.as('kepsek');
  // Empty values reach the database function as "TA_UNKNOWN" and "SEM_UNKNOWN", and it refuses
  // them. `toThrow` looks for part of the message, so the prefix added by `archiveAndWipe` does
  // not matter.
  await expect(archiveAndWipe('A', '', '')).rejects.toThrow(
    'Pilih tahun ajaran dan semester terlebih dahulu.',
  );
});

test('templates come and go beside those of a colleague, and take their file along', async () => {
  client = await school.as('tu');
  await saveLetterSettings('A', UNSET, { namaKepsek: 'Asep' } as never);
  const file = new File(['isi'], 'a.docx', { type: 'application/msword' });
  await addTemplate('A', 'custom_1', file, 'Undangan');
  await addTemplate('A', 'custom_2', file, 'Edaran');
  type Index = Record<string, { name: string; data: string; type: string; storagePath: string }>;
  const index = async () => ((await stored('pengaturan_persuratan')) as { templates: Index }).templates;
  // The stored entry is needed for the deletion, as it holds the path of the uploaded file.
  const { custom_1: first } = await index();
  await deleteTemplate('A', 'custom_1', first!);
  expect(Object.keys(await index())).toEqual(['custom_2']);
  const { rows } = await school.db.pg.query<{ name: string }>(
    "select name from storage.objects where bucket_id = 'berkas_surat'",
  );
  // The number at the end of the file name is cut off, so the comparison does not depend on it.
  // One remaining object shows that the first template's file went with its entry.
  expect(rows.map(({ name }) => name.replace(/_\d+\.docx$/, ''))).toEqual(['templates/A/custom_2']);
});
