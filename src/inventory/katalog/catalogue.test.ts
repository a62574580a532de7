/*
 * Runs the inventory's mutations and catalogue queries against a test backend with a database of
 * its own. The backend and its accounts last for the whole file, while the asset tables and the
 * query cache are emptied before each test. The mocked client module hands out whatever client the
 * session object holds, so a test can change who is asking by replacing it, and the next test
 * starts as the keeper again.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type Client, startTestBackend, type TestBackend } from '../../../tests/harness.ts';
import { stickerPayload } from '../assets/assetCode';
import { withDamageCounted } from '../assets/assetStock';
import { CATALOGUE_COLUMNS, type CatalogueAsset, type InventoryAsset } from '../assets/assets';
import { readScannedAsset } from '../assets/queries';
import { type AssetDraft, draftOf, newAsset } from './assetDraft';
import { cataloguePage, FIRST_PAGE, foundAssets, NO_FILTER } from './catalogue';
import { mapImportRow } from './importRows';
import { deleteAsset, importAssetRows, moveAssets, recordRepair, saveAsset } from './mutations';

/**
 * Vitest moves vi.mock above the imports, so the object its factory refers to has to be created up
 * there too.
 */
const session = vi.hoisted(() => ({ client: null as unknown }));
vi.mock('@/core/backend/client', () => ({
  // A getter, because the client exists only after beforeAll and one test swaps it midway. A plain
  // property would keep the null it had when the module was loaded.
  get supabase() {
    return session.client;
  },
}));

const user = { id_sekolah: 'A', username: 'sarpras', nama: 'Ujang' } as SessionUser;
let school: TestBackend;
let keeper: Client;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into akun (username, id_sekolah, role) values ('sarpras', 'A', 'sarpras'), ('guru', 'A', 'guru');`);
  keeper = await school.as('sarpras');
});
afterAll(() => school.close());
beforeEach(async () => {
  session.client = keeper;
  // The catalogue tests read through the app's shared query client; rows cached by one test could
  // otherwise answer the next.
  queryClient.clear();
  await school.db.pg.exec('truncate inventaris_aset, inventaris_log, inventaris_lokasi cascade');
});

const rows = async <Row>(sql: string) => (await school.db.pg.query<Row>(sql)).rows;
/**
 * Sorted by name, so that tests can take assets by position: Kursi comes before Meja.
 */
const assets = async () =>
  (await keeper.from('inventaris_aset').select(CATALOGUE_COLUMNS).order('nama_barang'))
    .data as CatalogueAsset[];
const chairs: AssetDraft = { ...newAsset(), nama_barang: 'Kursi', jumlah: 10, harga_satuan: 200_000 };
const broken = { event: 'rusak', kind: 'rusak_ringan', remark: '' } as const;

it('links a new asset to the place that was meant, and writes down where it came from', async () => {
  await saveAsset(user, { ...chairs, nama_lokasi: 'Lab Komputer' }, null);
  // Differs from the first place in case and by a trailing space, yet must link to the same row
  // and not create a second place.
  await saveAsset(user, { ...chairs, nama_barang: 'Meja', nama_lokasi: 'lab komputer ' }, null);
  expect(await rows('select nama_lokasi from inventaris_lokasi')).toEqual([{ nama_lokasi: 'Lab Komputer' }]);
  const [first, second] = await assets();
  expect(first).toMatchObject({ nilai_total: 2_000_000, nama_lokasi: 'Lab Komputer' });
  expect(first!.kode_inventaris).toMatch(/^AST-\d{4}-\d{4}$/);
  expect(second!.id_lokasi).toBe(first!.id_lokasi);
  expect(await rows('select aksi, catatan, nama_petugas from inventaris_log limit 1')).toEqual([
    {
      aksi: 'pendaftaran',
      catatan: 'Aset baru didaftarkan ke sistem (10 unit).',
      nama_petugas: 'Ujang',
    },
  ]);
});

it('keeps an asset once that is saved again because the answer got lost', async () => {
  const id = crypto.randomUUID();
  await saveAsset(user, chairs, null, id);
  // Null as the old asset means a new one, but the id is the same as before. The second save must
  // therefore change the stored row to 12 units instead of adding another.
  await saveAsset(user, { ...chairs, jumlah: 12 }, null, id);
  expect(await rows('select id, jumlah, jumlah_baik from inventaris_aset')).toEqual([
    { id, jumlah: 12, jumlah_baik: 12 },
  ]);
});

it('counts damage that two people report at the same moment, and an edit from an older list undoes none of it', async () => {
  await saveAsset(user, chairs, null);
  const [old] = await assets();
  // Both reports start from the same old record and know nothing of each other, yet 2 + 3 = 5 must
  // be counted. The edit below uses that old record as well: 8 units less 5 damaged leave 3 good.
  await Promise.all([2, 3].map(units => recordRepair(old!, { ...broken, units }, crypto.randomUUID())));
  await saveAsset(user, { ...draftOf(old!), jumlah: 8 }, old!);
  expect(
    await rows('select jumlah, jumlah_baik, jumlah_rusak_ringan, jumlah_rusak_berat from inventaris_aset'),
  ).toEqual([{ jumlah: 8, jumlah_baik: 3, jumlah_rusak_ringan: 5, jumlah_rusak_berat: 0 }]);
  const [now] = await assets();
  // With 3 good units left, 4 more cannot break. Nor can the total drop to 4 while 5 units are
  // damaged.
  await expect(recordRepair(now!, { ...broken, units: 4 }, crypto.randomUUID())).rejects.toThrow('Stok aset');
  await expect(saveAsset(user, { ...draftOf(now!), jumlah: 4 }, now!)).rejects.toThrow('minimal 5');
});

it('moves repaired units once, also when the answer got lost', async () => {
  await saveAsset(user, chairs, null);
  const [chair] = await assets();
  await recordRepair(chair!, { ...broken, units: 3 }, crypto.randomUUID());
  const [damaged] = await assets();
  const repaired = { event: 'selesai', kind: 'rusak_ringan', remark: 'Dilas', units: 1 } as const;
  const id = crypto.randomUUID();
  // The repeated id stands for a retry: 3 damaged less 1 repaired leaves 2, not 1, and one log
  // entry. The same id with another number of units is no retry and must be refused below.
  for (let sent = 0; sent < 2; sent++) await recordRepair(damaged!, repaired, id);
  expect((await assets())[0]).toMatchObject({ jumlah_rusak_ringan: 2 });
  expect(await rows("select nama_petugas from inventaris_log where aksi = 'perbaikan'")).toHaveLength(1);
  await expect(recordRepair(damaged!, { ...repaired, units: 2 }, id)).rejects.toThrow('sudah tersimpan');
});

it('lends what came damaged as far as it is repaired, and calls it good when all of it is', async () => {
  const cells = { 'Nama Barang': 'Kursi', Jumlah: 5, Kondisi: 'Rusak Berat' };
  await importAssetRows('A', [mapImportRow({ cells })], () => 'MBL');
  const lendable = async () => {
    const { data } = await keeper.rpc('aset_pinjaman_publik', { p_id_sekolah: 'A' });
    return { units: data![0]!.stok_tersedia, kondisi: (await assets())[0]!.kondisi };
  };
  async function repair(units: number) {
    const chair = withDamageCounted((await assets())[0]!);
    // Names light damage although the chairs came in heavily damaged: the repaired units have to
    // come off the heavy count all the same.
    const done = { event: 'selesai', kind: 'rusak_ringan', remark: 'Dilas', units } as const;
    await recordRepair(chair, done, crypto.randomUUID());
  }
  expect(await lendable()).toEqual({ units: 0, kondisi: 'rusak_berat' });
  await repair(2);
  // Two of five are repaired, so two can be lent, but the condition stays until the last three are
  // done as well.
  expect(await lendable()).toEqual({ units: 2, kondisi: 'rusak_berat' });
  await repair(3);
  expect(await lendable()).toEqual({ units: 5, kondisi: 'baik' });
});

it('moves assets with their link, and tells and logs only those that were still there', async () => {
  await saveAsset(user, { ...chairs, nama_lokasi: 'Gudang' }, null);
  const [chair] = await assets();
  const gone = crypto.randomUUID();
  // One of the two ids exists, so the answer is 1 and one move is logged. When none exists, the
  // call fails instead of answering 0.
  expect(await moveAssets(user, [chair!.id, gone], 'Aula')).toBe(1);
  expect(
    await rows(`select lokasi.nama_lokasi as tempat, aset.nama_lokasi from inventaris_aset as aset
      join inventaris_lokasi as lokasi on lokasi.id::text = aset.id_lokasi`),
  ).toEqual([{ tempat: 'Aula', nama_lokasi: 'Aula' }]);
  expect(await rows("select lokasi_baru from inventaris_log where aksi = 'pindah_lokasi'")).toEqual([
    { lokasi_baru: 'Aula' },
  ]);
  await expect(moveAssets(user, [gone], 'Aula')).rejects.toThrow('tidak ditemukan');
  // Emptying the place must clear the link together with the name; a link left behind would still
  // point to the room.
  await saveAsset(user, { ...draftOf(chair!), nama_lokasi: '' }, chair!);
  expect((await assets())[0]).toMatchObject({ id_lokasi: '', nama_lokasi: '' });
});

it('imports three hundred rows with as many codes, each linked to its room', async () => {
  // The remainder by 3 spreads the rows over three rooms. No row has an amount, so each counts as
  // 1 and the total value is 300 × 1,000 = 300,000.
  const sheet = Array.from({ length: 300 }, (_, i) =>
    mapImportRow({
      cells: { 'Nama Barang': `Meja ${i}`, Kategori: 'Meubelair', Harga: 1000, Lokasi: `Kelas ${i % 3}` },
    }),
  );
  await importAssetRows('A', sheet, () => 'MBL');
  expect(
    await rows(`select count(distinct kode_inventaris)::int as kode, count(distinct id_lokasi)::int as tempat,
      sum(nilai_total)::int as nilai, bool_and(is_dapat_dipinjam) as pinjam from inventaris_aset`),
  ).toEqual([{ kode: 300, tempat: 3, nilai: 300_000, pinjam: true }]);
  expect(await importAssetRows('A', sheet, () => 'MBL')).toBe(0);
  const [first] = sheet;
  const coded = { ...first!, kode_inventaris: 'MBL-1' };
  // The row without a code is already there from the sheet, so the two coded copies make up the 2.
  // After that, a row with the code MBL-1 adds nothing, even with another amount.
  expect(await importAssetRows('A', [coded, coded, first!], () => 'MBL')).toBe(2);
  expect(await importAssetRows('A', [{ ...coded, jumlah: 5 }], () => 'MBL')).toBe(0);
  const tooMany = { ...first!, jumlah: 1e12 };
  await expect(importAssetRows('A', [{ ...first!, jumlah: 3 }, tooMany], () => 'MBL')).rejects.toThrow();
  // 300 from the sheet and 2 coded ones: the acceptable row sent along with the impossible amount
  // must not have been kept.
  expect(await assets()).toHaveLength(302);
});

describe('the catalogue', () => {
  const things: (Partial<InventoryAsset> & { nama_barang: string })[] = [
    {
      nama_barang: 'Penggaris',
      kategori: 'alat_tulis',
      sumber_dana: 'Yayasan',
      kode_inventaris: 'ATK-1',
      jumlah: 2,
    },
    {
      nama_barang: 'Proyektor 50%',
      kategori: 'elektronik',
      nama_lokasi: 'Kelas 10',
      jumlah: 3,
      kondisi: 'rusak_berat',
    },
    {
      nama_barang: 'Kursi',
      nama_lokasi: 'Kelas 2',
      jumlah: 5,
      jumlah_rusak_ringan: 1,
      kondisi: 'rusak_berat',
    },
    { nama_barang: 'Meja', nama_lokasi: 'Kelas 2', jumlah: null },
    { nama_barang: 'Tikar', nama_lokasi: 'Stok Gudang Utama', jumlah: 1 },
  ];
  beforeEach(async () => {
    // The dates rise with the position in the list, so newest first means the reverse of the order
    // above.
    const rows = things.map((thing, i) => ({
      id_sekolah: 'A',
      created_at: `2027-01-0${i + 1}`,
      kondisi: 'baik',
      nama_lokasi: '',
      ...thing,
    }));
    // One by one: together, what one lacks would be null in it.
    for (const row of rows) expect((await keeper.from('inventaris_aset').insert(row)).error).toBeNull();
  });

  it('lists rooms as people count them, and first what has no place', async () => {
    const { assets, rooms, total } = await queryClient.fetchQuery(cataloguePage('A', NO_FILTER, FIRST_PAGE));
    // Penggaris has no place and is grouped with Tikar from the main store, ahead of the rooms.
    // Kelas 2 precedes Kelas 10 by number, and within a group the newest comes first.
    expect(assets.map(({ nama_barang }) => nama_barang)).toEqual([
      ...['Tikar', 'Penggaris'],
      ...['Meja', 'Kursi'],
      'Proyektor 50%',
    ]);
    // Counts kinds, not units: 1 + 2 + 2 over the rooms below.
    expect(total).toBe(5);
    // Meja has no amount and adds a kind but no units. Kursi has a damage count, so 1 of its 5 is
    // damaged whatever its condition says; Proyektor has none, so its condition makes all 3
    // damaged.
    expect(rooms).toEqual([
      { tempat: 'Kelas 10', jenis: 1, unit: 3, baik: 0, rusak: 3 },
      { tempat: 'Kelas 2', jenis: 2, unit: 5, baik: 4, rusak: 1 },
      { tempat: 'Stok Gudang Utama', jenis: 2, unit: 3, baik: 3, rusak: 0 },
    ]);
  });

  // Conditions add up, and case, spaces around the search and "Alat Tulis" for alat_tulis make no
  // difference. The search also looks at the place: "kelas" finds Meja by its room.
  it.each([
    [{}, ['Tikar', 'Meja', 'Kursi', 'Proyektor 50%', 'Penggaris']],
    [{ kategori: 'Alat Tulis', sumber_dana: 'YAYASAN' }, ['Penggaris']],
    [{ search: '  atk-1 ' }, ['Penggaris']],
    [{ search: 'kelas', kondisi: 'baik' }, ['Meja']],
    [{ search: '0%' }, ['Proyektor 50%']],
    [{ search: 'kelas', sumber_dana: 'YAYASAN' }, []],
  ])('finds by %j, the newest first', async (filter, names) => {
    const found = await queryClient.fetchQuery(foundAssets('A', { ...NO_FILTER, ...filter }));
    expect(found.map(({ nama_barang }) => nama_barang)).toEqual(names);
  });

  it('finds the asset behind a sticker, also one without a code', async () => {
    for (const asset of await assets())
      expect((await readScannedAsset('A', stickerPayload(asset)))?.id).toBe(asset.id);
    // Penggaris has the code ATK-1 and 2 units, so the ending -2 still leads to it while -3 goes
    // beyond its stock. Another school does not find the code at all.
    expect((await readScannedAsset('A', 'ATK-1-2'))?.nama_barang).toBe('Penggaris');
    expect(await readScannedAsset('A', 'ATK-1-3')).toBeUndefined();
    expect(await readScannedAsset('B', 'ATK-1')).toBeUndefined();
  });
});

it('calls nothing deleted that is still there', async () => {
  await saveAsset(user, chairs, null);
  const [chair] = await assets();
  session.client = await school.as('guru');
  // A refused deletion must surface as an error; if it passed silently, the user would be told
  // that the asset is gone. The same holds for deleting it a second time.
  await expect(deleteAsset('A', chair!, 0)).rejects.toThrow('tidak berhak');
  session.client = keeper;
  await deleteAsset('A', chair!, 0);
  await expect(deleteAsset('A', chair!, 0)).rejects.toThrow('tidak ditemukan');
});
