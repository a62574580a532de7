import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { dialogService } from '../app/dialogService';
import { changeSettings, deleteRow, storeRows, updateRow } from './writes';

let school: TestBackend;
let client: Client;
let losesAnswer = false;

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
const calls = async () =>
  (await school.db.pg.query('select nama_siswa, alasan_panggilan from panggilan_siswa order by id')).rows;

test('an entry whose answer was lost is stored once, with what was changed in its form since', async () => {
  await onBadLine(() => storeRows('panggilan_siswa', [call(1, 'Adi')]));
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
  const answer = () =>
    updateRow(
      'panggilan_siswa',
      { id: 9, id_sekolah: 'A' },
      { status: 'Datang' },
      { onlyIf: { status: 'Menunggu' } },
    );
  await onBadLine(answer);
  await answer();
  await expect(answer()).rejects.toThrow('diubah oleh orang lain');
});

test('a row is deleted only as it was seen, and once where the answer was lost', async () => {
  await storeRows('siswa', [{ id_sekolah: 'A', nis: '8', nama: 'Feri', status: 'Lulus' }], { key: 'nis' });
  const remove = (status: string) => deleteRow('siswa', { id_sekolah: 'A', nis: '8' }, { status });
  await expect(remove('Pindah')).rejects.toThrow('belum dihapus');
  await onBadLine(() => remove('Lulus'));
  await remove('Lulus');
  await expect(remove('Lulus')).rejects.toThrow('sudah dihapus');
});

test('after a lost answer, what somebody else has under the same number is not taken for the entry', async () => {
  await school.db.pg.exec("insert into siswa (id_sekolah, nis, nama) values ('A', '7', 'Dedi')");
  const id = '00000000-0000-4000-8000-000000000007';
  const add = () => storeRows('siswa', [{ id, id_sekolah: 'A', nis: '7', nama: 'Edi' }]);
  await onBadLine(add);
  await expect(add()).rejects.toThrow('siswa_nis_unik');
});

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
