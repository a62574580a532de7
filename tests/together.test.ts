// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { saveAcademicSettings, saveSchoolConfig } from '../src/administration/pengaturan/mutations';
import { schoolSettings } from '../src/administration/pengaturan/queries';
import { queryClient } from '../src/core/backend/queryClient';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

let school: TestBackend;
let client: Client;

vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return client;
  },
}));

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah, alamat) values ('A', 'SMA A', 'Jl. Lama');
    insert into config (id_sekolah, tahun_ajaran, semester, pengaturan_akademik)
      values ('A', '2026/2027', 'Ganjil', '{"kkm": {"default": 70, "X": 72}}');
    insert into akun (username, id_sekolah, nama, role) values ('kepsek', 'A', 'Kepala', 'kepsek')`);
});
afterAll(() => school.close());

/** A form that is open in one browser while a colleague stores something else of the same record in another. */
interface Case<Filled> {
  /** Reads what the form is filled from. */
  open: () => Promise<Filled>;
  /** What the colleague stores meanwhile. */
  meanwhile: string;
  save: (filled: Filled) => Promise<unknown>;
  /** What the school has in the end: both changes. */
  stored: string;
  both: object;
}

const form = <Filled>(name: string, of: Case<Filled>) => [name, of as Case<unknown>] as const;

test.each([
  form('the school’s identity', {
    open: () => queryClient.fetchQuery(schoolSettings('A')),
    meanwhile: "update config set semester = 'Genap'",
    save: () => saveSchoolConfig('A', { alamat: 'Jl. Baru' }),
    stored: 'select alamat, tahun_ajaran, semester from sekolah join config using (id_sekolah)',
    both: { alamat: 'Jl. Baru', tahun_ajaran: '2026/2027', semester: 'Genap' },
  }),
  form('the pass marks', {
    open: () => queryClient.fetchQuery(schoolSettings('A')),
    meanwhile: `update config set master_evaluasi = '["UH 1"]',
      pengaturan_akademik = '{"kkm": {"default": 75, "X": 72}}'`,
    save: filled => saveAcademicSettings('A', { XI: 80 }, filled, { added: [], removed: [] }),
    stored: "select master_evaluasi, pengaturan_akademik -> 'kkm' as kkm from config",
    both: { master_evaluasi: '["UH 1"]', kkm: { default: 75, X: 72, XI: 80 } },
  }),
])('%s: a save keeps what a colleague has stored since the form was opened', async (_, of) => {
  client = await school.as('kepsek');
  const filled = await of.open();
  await school.db.pg.exec(of.meanwhile);
  await of.save(filled);
  expect((await school.db.pg.query(of.stored)).rows[0]).toMatchObject(of.both);
});

test('a list that a colleague has changed since it was shown is shown anew before it is replaced', async () => {
  client = await school.as('kepsek');
  const save = async () =>
    saveAcademicSettings('A', {}, { master_evaluasi: shown }, { added: ['Praktik'], removed: [] });
  let shown = '["UH 1"]';
  await school.db.pg.exec(`update config set master_evaluasi = '["UH 1","UH 2"]'`);
  await expect(save()).rejects.toMatchObject({ now: { master_evaluasi: '["UH 1","UH 2"]' } });
  shown = '["UH 1","UH 2"]';
  await save();
  const { rows } = await school.db.pg.query('select master_evaluasi as names from config');
  expect(rows).toEqual([{ names: '["UH 1","UH 2","Praktik"]' }]);
});
