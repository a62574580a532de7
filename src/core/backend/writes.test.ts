/*
 * Puts row writes through a test backend whose answers can be made to get lost: the server deals
 * with the request, but its sender sees a failed fetch. `onBadLine` does that to one press, and a
 * later press must tell what this user has sent from what a colleague has changed. School, client
 * and the memory inside `./writes` are shared, so rows and remembered sendings outlast a test.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { dialogService } from '../app/dialogService';
import { changeSettings, deleteRow, storeRows, updateRow } from './writes';

let school: TestBackend;
let client: Client;
let losesAnswer = false;

// The mock is hoisted above the imports, while `client` is set only in `beforeAll`. The getter
// puts off reading it until a write needs it.
vi.mock('./client', () => ({
  get supabase() {
    return client;
  },
}));

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMP A');
    insert into config (id_sekolah) values ('A');
    insert into akun (username, id_sekolah, role) values ('admin', 'A', 'system_owner')`);
  client = await school.as('admin');
  const answer = school.backend.fetch;
  // The real answer is awaited first, so the server has dealt with the request before anything is
  // thrown. Reads get through, since some writes look up the present row before they send.
  school.backend.fetch = async request => {
    const reply = await answer(request);
    if (!losesAnswer || request.method === 'GET') return reply;
    throw new TypeError('Failed to fetch');
  };
});
afterAll(() => school.close());

async function onBadLine(work: () => Promise<unknown>): Promise<void> {
  losesAnswer = true;
  await expect(work()).rejects.toThrow('Failed to fetch');
  losesAnswer = false;
}

const call = (id: number, nama_siswa: string, alasan_panggilan = 'Telepon') => ({
  id,
  nama_siswa,
  alasan_panggilan,
  id_sekolah: 'A',
  tanggal: '2027-01-04',
  kelas: 'X-1',
  status: 'Menunggu',
});
/**
 * Reads the whole table, so the first test counts on running before row 9 is added by the next.
 */
const calls = async () =>
  (await school.db.pg.query('select nama_siswa, alasan_panggilan from panggilan_siswa order by id')).rows;

test('an entry whose answer was lost is stored once, with what was changed in its form since', async () => {
  await onBadLine(() => storeRows('panggilan_siswa', [call(1, 'Adi')]));
  // Id 1 is found in the school, so only the reason goes out, as an update. The third press then
  // compares with both 'Telepon' and 'Tamu'.
  await onBadLine(() => storeRows('panggilan_siswa', [call(1, 'Adi', 'Tamu')]));
  // Somebody else has been added to the form meanwhile.
  await storeRows('panggilan_siswa', [call(1, 'Adi', 'Dijemput'), call(2, 'Budi')]);
  expect(await calls()).toEqual([
    { nama_siswa: 'Adi', alasan_panggilan: 'Dijemput' },
    { nama_siswa: 'Budi', alasan_panggilan: 'Telepon' },
  ]);
});

test('whoever changed a row without hearing of it is told of no colleague', async () => {
  await storeRows('panggilan_siswa', [call(9, 'Cici')]);
  const key = { id: 9, id_sekolah: 'A' };
  const answer = (status: string) =>
    updateRow('panggilan_siswa', key, { status }, { onlyIf: { status: 'Menunggu' } });
  await onBadLine(() => answer('Datang'));
  // The row says 'Datang' by now, so this matches nothing. Its sender can't know, and 'Pulang' is
  // remembered beside 'Datang'.
  await onBadLine(() => answer('Pulang'));
  await answer('Datang');
  // The answered press before cleared the memory for this column, so 'Datang' now counts as
  // somebody else's.
  await expect(answer('Pulang')).rejects.toThrow('diubah oleh orang lain');
});

test('what a form sent without an answer, and has set back since, is set back in the school', async () => {
  await school.db.pg.exec(
    "insert into siswa (id_sekolah, nis, nama, alamat) values ('A', '5', 'Gani', 'Jl. Melati')",
  );
  const ask = vi.spyOn(dialogService, 'fire').mockRejectedValue(new Error('asked'));
  // One object for all saves, as earlier sendings are remembered by its identity. With a new one,
  // the stored '0812' would be asked about when '0813' follows.
  const filledFrom = { alamat: 'Jl. Melati', no_hp: null };
  const save = (change: { alamat?: string; no_hp?: string }) =>
    updateRow('siswa', { id_sekolah: 'A', nis: '5' }, change, { filledFrom });
  await onBadLine(() => save({ alamat: 'Jl. Mawar' }));
  await save({ no_hp: '0812' });
  const { rows } = await school.db.pg.query("select alamat, no_hp from siswa where nis = '5'");
  expect(rows).toEqual([{ alamat: 'Jl. Melati', no_hp: '0812' }]);
  // A colleague's word stays, and is asked about where the form says otherwise.
  await school.db.pg.exec("update siswa set alamat = 'Jl. Anggrek' where nis = '5'");
  await save({ no_hp: '0813' });
  await expect(save({ alamat: 'Jl. Mawar' })).rejects.toThrow('asked');
  ask.mockRestore();
});

test('a row is deleted only as it was seen, and once where the answer was lost', async () => {
  await storeRows('siswa', [{ id_sekolah: 'A', nis: '8', nama: 'Feri', status: 'Lulus' }], { key: 'nis' });
  const remove = (status: string) => deleteRow('siswa', { id_sekolah: 'A', nis: '8' }, { status });
  await expect(remove('Pindah')).rejects.toThrow('belum dihapus');
  await onBadLine(() => remove('Lulus'));
  // The lost deletion left a mark for this row. This press uses it up, so the next one is refused.
  await remove('Lulus');
  await expect(remove('Lulus')).rejects.toThrow('sudah dihapus');
  // What was changed without an answer before is no colleague's doing either.
  await storeRows('siswa', [{ id_sekolah: 'A', nis: '8', nama: 'Feri', status: 'Aktif' }], { key: 'nis' });
  await onBadLine(() => updateRow('siswa', { id_sekolah: 'A', nis: '8' }, { status: 'Pindah' }));
  await remove('Aktif');
});

test('after a lost answer, what somebody else has under the same number is not taken for the entry', async () => {
  await school.db.pg.exec("insert into siswa (id_sekolah, nis, nama) values ('A', '7', 'Dedi')");
  const id = '00000000-0000-4000-8000-000000000007';
  const add = () => storeRows('siswa', [{ id, id_sekolah: 'A', nis: '7', nama: 'Edi' }]);
  // The server refuses this row because number 7 is taken, but that answer is lost too. The next
  // press finds no row with this id, inserts again and hears the refusal.
  await onBadLine(add);
  await expect(add()).rejects.toThrow('siswa_nis_unik');
});

/**
 * Shared by the three presses of a case, because earlier sendings are remembered by these very
 * objects.
 */
const filledFrom = { sekolah: { alamat: null }, kkm: { X: null } };

test.each<[string, (text: string) => Promise<unknown>]>([
  [
    'a row',
    alamat => updateRow('sekolah', { id_sekolah: 'A' }, { alamat }, { filledFrom: filledFrom.sekolah }),
  ],
  [
    'a setting',
    X => changeSettings('A', 'pengaturan_akademik', { kkm: { X } }, ['kkm'], { kkm: filledFrom.kkm }),
  ],
])(
  '%s that was changed without an answer, and is changed again, is asked about by nobody',
  async (_, change) => {
    const ask = vi.spyOn(dialogService, 'fire').mockRejectedValue(new Error('asked'));
    await onBadLine(() => change('70'));
    await onBadLine(() => change('71'));
    await change('72');
    expect(ask).not.toHaveBeenCalled();
    ask.mockRestore();
  },
);
