/*
 * Drives the REST routes through the real Supabase client, without a network: the client's `fetch`
 * hands its requests to a Hono app, and the routes run SQL on one database that stays open for the
 * whole run. The bearer token is simply a key of `CALLERS`, so the key a client is made with
 * decides the role its statements run under. Before each test the tables in `FILLED` are emptied
 * and the five `STUDENTS` are inserted again, so a test may write freely but cannot build on what
 * another one left. Reads, writes, procedures and refusals go through the client, while malformed
 * requests are written by hand with `ask`, since the client would encode them properly.
 */
import { createClient } from '@supabase/supabase-js';
import { Hono } from 'hono';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { type Caller, SERVICE } from '../../functions/caller.ts';
import { anyOf, escapePattern, quoted } from '../../src/core/backend/filters.ts';
import { type Database, openDatabase } from '../database.ts';
import { restRoutes } from './routes.ts';

/**
 * Looked up by the bearer token, so a new kind of caller needs an entry here before `clientOf` can
 * use its name.
 */
const CALLERS: Record<string, Caller> = {
  service: SERVICE,
  stranger: { role: 'authenticated', claims: { sub: 'b0a3e5c4-52f1-4b0e-9d5b-6f0f3a3f8c11' } },
  visitor: { role: 'anon', claims: {} },
};

/**
 * One function for each shape of result or argument the routes treat differently: a default
 * argument, a list, JSON, a set of rows, a single table row, a set of table rows, nothing, and a
 * raised error. Two of them return `siswa`, so this can only run once that table exists. The
 * quotes around `a` are doubled because the function body itself stands between single quotes.
 */
const SCHEMA = `
  create function tambah(a integer, b integer default 10) returns integer language sql as 'select a + b';
  create function jumlah(daftar integer[]) returns bigint language sql as 'select sum(n) from unnest(daftar) n';
  create function rapikan(isi jsonb) returns jsonb language sql as 'select isi -> ''a''';
  create function hitung(sampai integer) returns table (n integer, tanda text) language sql
    as 'select n, ''no '' || n from generate_series(1, sampai) n';
  create function satu_siswa(cari text) returns siswa language sql as 'select * from siswa where nis = cari';
  create function siswa_kelas(cari text) returns setof siswa language sql as 'select * from siswa where kelas = cari';
  create function diam() returns void language sql as 'select 1';
  create function tolak() returns void language plpgsql
    as $$ begin raise exception 'Periode sudah ditutup' using hint = 'Buka dulu'; end $$;
`;

/**
 * The names carry the characters that mean something in filters, patterns or SQL: comma, point,
 * double quote, backslash, apostrophe, percent, underscore and star. Nulls in `jk` and `no_hp`
 * show how comparisons treat missing values. Later tests compare the stored table with this list
 * as a whole, so keep it sorted by `nis` and keep the columns in step with the selects there.
 */
const STUDENTS = [
  { nis: '1', nama: 'Adi, S.Pd.', kelas: 'X (A)', jk: 'L', no_hp: null },
  { nis: '2', nama: 'Budi "Bob"', kelas: 'X.1', jk: 'L', no_hp: '0812' },
  { nis: '3', nama: 'Citra\\Dewi', kelas: 'X.1', jk: 'P', no_hp: '0813' },
  { nis: '4', nama: "Dia'n 100%", kelas: 'XI/2', jk: 'P', no_hp: null },
  { nis: '5', nama: 'Eka_Putri*', kelas: 'XI/2', jk: null, no_hp: '0815' },
];
const CASE = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a01';
/**
 * Serves as the id of an asset and also of the second case; the two live in different tables, so
 * they do not clash.
 */
const ASSET = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a02';
/**
 * Doubles as a case id that does not exist, to provoke the foreign key refusal.
 */
const HOMEWORK = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a03';
/**
 * Has microseconds on purpose: a JavaScript `Date` keeps only milliseconds, so a detour through
 * one would lose the last three digits. It is written the way the database prints it, so the same
 * text can be sent and expected.
 */
const MOMENT = '2026-07-05T00:05:00.123456+00:00';

/**
 * Tests also fill `config`, `bk_kronologis` and `tugas_konfirmasi_ortu`, which are not named here.
 * The exact rows expected further down hold only because deleting the parent rows clears those
 * tables too.
 */
const FILLED = [
  ...['siswa', 'nilai', 'log_transaksi', 'jadwal_master', 'bk_kasus'],
  ...['inventaris_log', 'inventaris_aset', 'tugas_pr', 'sekolah'],
];

let db: Database;
/**
 * Made before the database is open so that the clients can already refer to it; its routes follow
 * in `beforeAll`.
 */
const app = new Hono();

/**
 * The host name is never contacted: the client's call is turned into a `Request` and answered by
 * `app` in the same process. Sessions are neither stored nor refreshed, so the key passed as
 * `caller` stays the bearer token. The realtime part gets a WebSocket class although no test opens
 * a channel.
 */
const clientOf = (caller: string) =>
  createClient('http://backend.test', caller, {
    auth: { persistSession: false, autoRefreshToken: false },
    global: { fetch: async (input, init) => app.request(new Request(input, init)) },
    realtime: { transport: WebSocket as never },
  });
const client = clientOf('service');
/**
 * A function rather than a constant, so that a test starts from a fresh builder and no filter
 * leaks from one query into the next.
 */
const students = () => client.from('siswa');

beforeAll(async () => {
  db = await openDatabase();
  // Runs directly on the database, past the routes and their roles.
  await db.pg.exec(SCHEMA);
  // Must happen before the first request, because Hono accepts no further routes once it has
  // matched one. The resolver cuts the seven characters of `Bearer ` off the header and looks up
  // the rest.
  app.route(
    '/rest/v1',
    restRoutes(
      db,
      async request => CALLERS[request.headers.get('authorization')!.slice(7)]!,
      () => 'local',
    ),
  );
});
afterAll(() => db.close());

beforeEach(async () => {
  for (const table of FILLED) await db.pg.exec(`delete from ${table}`);
  // Goes through the routes like any other insert. The client reports a failure in `error` instead
  // of throwing, so without the check below a broken insert would only show up as puzzling results
  // later.
  const { error } = await students().insert(STUDENTS.map(row => ({ id_sekolah: 'A', ...row })));
  expect(error).toBeNull();
});

describe('filters find', () => {
  type Query = ReturnType<ReturnType<typeof students>['select']>;
  // A case is a name, the filter to add, and the `nis` values expected, joined by spaces. Nulls
  // explain several answers: `neq` on `jk` with L gives 3 and 4 but not 5, because comparing a
  // null is neither true nor false. In the `or` with null and not, 1 and 4 have no number, and 1,
  // 2 and 4 have no letter e in their name, which together gives `1 2 4`.
  const cases: [name: string, (query: Query) => Query, nis: string][] = [
    ['eq', q => q.eq('kelas', 'X.1'), '2 3'],
    ['neq, never a null', q => q.neq('jk', 'L'), '3 4'],
    [
      'gt, gte, lt, lte on one column',
      q => q.gt('nis', '1').gte('nis', '2').lt('nis', '5').lte('nis', '4'),
      '2 3 4',
    ],
    ['like', q => q.like('nama', 'B%'), '2'],
    ['ilike with a star', q => q.ilike('nama', '*DEWI*'), '3'],
    ['typed wildcards as plain text', q => q.ilike('nama', `%${escapePattern('100%')}%`), '4'],
    ['is null', q => q.is('no_hp', null), '1 4'],
    ['not is null', q => q.not('no_hp', 'is', null), '2 3 5'],
    ['not ilike, never a null', q => q.not('jk', 'ilike', 'l'), '3 4'],
    ['in with commas and points', q => q.in('nama', ['Adi, S.Pd.', 'X']), '1'],
    ['not in', q => q.not('nis', 'in', '(1,2,"3")'), '4 5'],
    ['in an empty list', q => q.in('nis', []), ''],
    ['or with null and not', q => q.or('no_hp.is.null,nama.not.ilike.%e%'), '1 2 4'],
    [
      'several or, nested and',
      q => q.or('kelas.eq.X.1,and(jk.eq.P,no_hp.is.null)').or('nis.eq.3,nis.eq.4'),
      '3 4',
    ],
    ...STUDENTS.map(({ nis, nama }): (typeof cases)[number] => [
      `the quoted name ${nama}`,
      q => q.or(anyOf([['nama', 'eq', nama]])),
      nis,
    ]),
    ...STUDENTS.map(({ nis, nama }): (typeof cases)[number] => [
      `the plain name ${nama}`,
      q => q.eq('nama', nama),
      nis,
    ]),
    [
      'all quoted names in a list',
      q => q.filter('nama', 'in', `(${STUDENTS.map(row => quoted(row.nama)).join(',')})`),
      '1 2 3 4 5',
    ],
  ];
  it.each(cases)('%s', async (_, filter, nis) => {
    // The order is added after the filter, so the joined text below does not depend on how the
    // database happens to find the rows.
    const { data, error } = await filter(students().select('nis'))
      .order('nis')
      .overrideTypes<{ nis: string }[]>();
    expect(error).toBeNull();
    // An empty list joins to an empty text, whereas missing data gives undefined, so a failed
    // query cannot pass as one that found nothing.
    expect(data?.map(row => row.nis).join(' ')).toBe(nis);
  });
});

describe('selects give', () => {
  // The school comes first and on its own; the inserts in the next step do not depend on one
  // another and may run together.
  beforeEach(async () => {
    expect(
      (await client.from('sekolah').insert({ id_sekolah: 'A', nama_sekolah: 'SMA A' })).error,
    ).toBeNull();
    const results = await Promise.all([
      client
        .from('config')
        .insert({ id_sekolah: 'A', pengaturan_akademik: { bobot: { pts: 30 }, kkm: [70, 75] } }),
      client.from('nilai').insert({ id_sekolah: 'A', id: 'N1', skor: 87.5, created_at: MOMENT }),
      client.from('log_transaksi').insert({
        id_sekolah: 'A',
        id_transaksi: 'T1',
        nis: '1',
        kategori: 'SPP',
        waktu: '2026-07-05T07:05:00+07:00',
        nominal_masuk: 9_007_199_254_740_991,
      }),
      client.from('bk_kasus').insert([
        { id: CASE, id_sekolah: 'A', siswa_id: '1' },
        { id: ASSET, id_sekolah: 'A', siswa_id: '2' },
      ]),
      client.from('inventaris_aset').insert({ id: ASSET, id_sekolah: 'A', nama_barang: 'Proyektor' }),
      client.from('tugas_pr').insert({ id: HOMEWORK, id_sekolah: 'A', kelas_id: 'tanpa siswa' }),
    ]);
    // These rows point at cases, assets and homework from the step before, so they have to wait
    // for it. A case id without its case would be refused by the foreign key.
    results.push(
      await client.from('bk_kronologis').insert([
        { kasus_id: CASE, guru_bk_id: 'rina' },
        { kasus_id: CASE, guru_bk_id: 'sari' },
      ]),
      await client.from('inventaris_log').insert([
        { id_sekolah: 'A', id_aset: ASSET, aksi: 'a' },
        { id_sekolah: 'A', id_aset: null, aksi: 'b' },
      ]),
      await client.from('tugas_konfirmasi_ortu').insert([
        { id_sekolah: 'A', tugas_id: HOMEWORK, siswa_nis: '2' },
        { id_sekolah: 'A', tugas_id: HOMEWORK, siswa_nis: '99' },
      ]),
    );
    // Comparing whole lists instead of counting failures shows in the report which insert went
    // wrong, and with what error.
    expect(results.map(({ error }) => error)).toEqual(results.map(() => null));
  });

  // A case names a table, a select list and the exact rows expected. The amount is the largest
  // whole number JavaScript still holds exactly. The time 07:05 at +07:00 comes back as 00:05 in
  // UTC. In the JSON paths, `->` keeps the JSON value and `->>` gives text, so `pts` is '30' while
  // element 1 of `[70, 75]` is the number 75. A path without an alias is named after its last key,
  // and a key that does not exist gives null.
  it.each([
    ['numbers and moments', 'nilai', 'skor,created_at', [{ skor: 87.5, created_at: MOMENT }]],
    [
      'large amounts',
      'log_transaksi',
      'uang:nominal_masuk, waktu',
      [{ uang: 9007199254740991, waktu: '2026-07-05T00:05:00+00:00' }],
    ],
    ['casts', 'nilai', 'skor::text', [{ skor: '87.5' }]],
    [
      'paths into JSON',
      'config',
      'bobot:pengaturan_akademik->bobot,pengaturan_akademik->bobot->>pts,kkm:pengaturan_akademik->kkm->1,tiada:pengaturan_akademik->tiada',
      [{ bobot: { pts: 30 }, pts: '30', kkm: 75, tiada: null }],
    ],
    [
      'many rows of another table',
      'bk_kasus',
      'siswa_id,bk_kronologis(guru_bk_id)',
      [
        { siswa_id: '1', bk_kronologis: [{ guru_bk_id: 'rina' }, { guru_bk_id: 'sari' }] },
        { siswa_id: '2', bk_kronologis: [] },
      ],
    ],
    [
      'one row of another table, or null',
      'inventaris_log',
      'aksi,aset:inventaris_aset(nama_barang)',
      [
        { aksi: 'a', aset: { nama_barang: 'Proyektor' } },
        { aksi: 'b', aset: null },
      ],
    ],
    [
      'one row found by a function, or null',
      'tugas_konfirmasi_ortu',
      'siswa_nis,siswa(nis,nama)',
      [
        { siswa_nis: '2', siswa: { nis: '2', nama: 'Budi "Bob"' } },
        { siswa_nis: '99', siswa: null },
      ],
    ],
  ])('%s', async (_, table, columns, rows) => {
    const { data, error } = await client.from(table).select(columns);
    expect(error).toBeNull();
    expect(data).toEqual(rows);
  });

  // What a read returned must work as a filter value: the plus sign has to survive the address,
  // and the microseconds have to take part in the comparison.
  it('a moment that finds its row again', async () => {
    const { data } = await client.from('nilai').select('id').eq('created_at', MOMENT);
    expect(data).toEqual([{ id: 'N1' }]);
  });
});

describe('lists', () => {
  const names = (data: { nis: string }[] | null) => data?.map(row => row.nis).join(' ');

  it('are ordered by several columns, with nulls where they are wanted', async () => {
    const list = students().select('nis');
    // Row 5 has no `jk` and comes first, then L with 2 before 1, then P with 4 before 3.
    const { data } = await list.order('jk', { nullsFirst: true }).order('nis', { ascending: false });
    expect(names(data)).toBe('5 2 1 4 3');
  });

  it('come in pages with their number, also when only the number is asked', async () => {
    // Positions count from zero and both ends belong to the range, so 1 to 2 gives the second and
    // third row, while the count still covers all five.
    const page = await students().select('nis', { count: 'exact' }).order('nis').range(1, 2);
    expect([names(page.data), page.count]).toEqual(['2 3', 5]);
    const head = await students().select('*', { count: 'exact', head: true }).eq('kelas', 'X.1');
    expect([head.data, head.count, head.error]).toEqual([null, 2, null]);
    // The same paging by header: from position 3 to 9 would be seven rows, but only two are left.
    const ranged = await students().select('nis').order('nis').setHeader('Range', '3-9');
    expect(names(ranged.data)).toBe('4 5');
    // Without an order any of the students may come, so only the length of the one-digit `nis` is
    // checked.
    expect(names((await students().select('nis').limit(1)).data)).toHaveLength(1);
  });

  it('end after 1,000 rows', async () => {
    // One row more than a single read may return. Only `jam_ke` differs between the lessons,
    // running from 0 to 1000.
    const lessons = Array.from({ length: 1001 }, (_, at) => ({
      id_sekolah: 'A',
      tahun_ajaran: '2026/2027',
      semester: 'Ganjil',
      hari: 'Senin',
      jam_ke: at,
      kelas: 'X.1',
    }));
    expect((await client.from('jadwal_master').insert(lessons)).error).toBeNull();
    // The limit of 5000 is cut to 1000, but the count is taken over the whole table, and that is
    // how a client notices that rows are missing.
    const { data, count } = await client.from('jadwal_master').select('id', { count: 'exact' }).limit(5000);
    expect([data?.length, count]).toEqual([1000, 1001]);
    // The cap holds for the rows of a function as well.
    expect((await client.rpc('hitung', { sampai: 1200 })).data).toHaveLength(1000);
  });

  it('can be asked for by 150 long names at once', async () => {
    // About ninety characters a name, so the address grows beyond 13,000 characters before
    // encoding. The commas and points inside the names must not split the list.
    const long = Array.from(
      { length: 150 },
      (_, at) => `Nama yang panjang, dengan gelar S.Pd. ${at} ${'x'.repeat(50)}`,
    );
    const { data, error } = await students()
      .select('nis')
      .in('nama', [...long, 'Adi, S.Pd.']);
    expect([names(data), error]).toEqual(['1', null]);
  });
});

describe('writes', () => {
  // Gives null when no such student is stored, so a test can also use it to prove that a write
  // left nothing behind.
  const stored = async (nis: string) =>
    (await students().select('nama,kelas,status,no_hp').eq('nis', nis).maybeSingle()).data;

  it('give nothing, the rows or one object back, as asked', async () => {
    const row = { id_sekolah: 'A', nis: '6', nama: 'Fajar' };
    // Without a `select` the client does not ask for the row, and the answer has a status but no
    // body.
    expect(await students().insert(row)).toMatchObject({ status: 201, data: null, error: null });
    const one = await students()
      .insert({ ...row, nis: '7' })
      .select('nis,status')
      .single();
    // `status` was not sent, so its value comes from the table's default.
    expect(one.data).toEqual({ nis: '7', status: 'Aktif' });
    const changed = await students().update({ kelas: 'XII' }).in('nis', ['6', '7']).select('nis,kelas');
    expect(changed.data).toEqual([
      { nis: '6', kelas: 'XII' },
      { nis: '7', kelas: 'XII' },
    ]);
    // An update that finds no row is no error unless exactly one object was asked for.
    expect(await students().update({ kelas: 'XII' }).eq('nis', '99')).toMatchObject({
      status: 204,
      error: null,
    });
    // Counts 6 and 7, which the update above moved to this class.
    expect((await students().delete({ count: 'exact' }).eq('kelas', 'XII')).count).toBe(2);
  });

  it('are all or nothing', async () => {
    // Student 8 is new but 1 is already stored. Both travel in a single statement, so the
    // duplicate also takes back the valid row.
    const { error } = await students().insert([
      { id_sekolah: 'A', nis: '8', nama: 'Gita' },
      { id_sekolah: 'A', nis: '1', nama: 'Hadi' },
    ]);
    expect(error?.code).toBe('23505');
    expect(await stored('8')).toBeNull();
  });

  it('of one object undo what hit several rows', async () => {
    // The update finds students 2 and 3, but `single` accepts exactly one. That is known only
    // after the statement has run, so the change must be rolled back, which the next lines check
    // on student 2.
    const { error } = await students().update({ kelas: 'salah' }).eq('kelas', 'X.1').select().single();
    expect(error?.code).toBe('PGRST116');
    expect((await stored('2'))?.kelas).toBe('X.1');
  });

  it('of rows with different keys leave null, not the default, in the missing ones', async () => {
    // For a list the client sends the union of the keys as `columns`. The insert then names both
    // columns for both rows, and a column named in an insert no longer falls back to its default.
    const { data } = await client
      .from('nilai')
      .insert([
        { id_sekolah: 'A', id: 'N2', skor: 1 },
        { id_sekolah: 'A', id: 'N3', mapel: 'IPA' },
      ])
      .select('skor,mapel');
    expect(data).toEqual([
      { skor: 1, mapel: null },
      { skor: null, mapel: 'IPA' },
    ]);
  });

  it('that meet a stored row merge the sent columns or leave it alone', async () => {
    const row = { id_sekolah: 'A', nis: '2', nama: 'Budi baru' };
    const onConflict = 'id_sekolah,nis';
    // A row that was skipped is not returned either, hence the empty list.
    const ignored = await students().upsert(row, { onConflict, ignoreDuplicates: true }).select('nis');
    expect([ignored.data, (await stored('2'))?.nama]).toEqual([[], 'Budi "Bob"']);
    expect((await students().upsert([row], { onConflict })).error).toBeNull();
    // Only `nama` was sent besides the key, so class, status and number keep their stored values.
    expect(await stored('2')).toEqual({ nama: 'Budi baru', kelas: 'X.1', status: 'Aktif', no_hp: '0812' });
    const lesson = {
      id: 7,
      id_sekolah: 'A',
      tahun_ajaran: 'T',
      semester: 'S',
      hari: 'Senin',
      jam_ke: 1,
      kelas: 'X',
    };
    // No conflict columns are given here, so the table's own key decides. The second round meets
    // the row of the first and changes its `mapel`, leaving one row.
    for (const mapel of ['IPA', 'IPS']) {
      expect((await client.from('jadwal_master').upsert({ ...lesson, mapel })).error).toBeNull();
    }
    expect((await client.from('jadwal_master').select('id,mapel')).data).toEqual([{ id: 7, mapel: 'IPS' }]);
  });
});

describe('procedures answer with', () => {
  const sorted = { ascending: false };
  // With `get` the arguments travel in the address as text and the database converts them, so both
  // ways must give the same kind of result. The paged case works out as follows: of 1 to 9, those
  // above 3 are 9 down to 4 in descending order, and positions 1 to 2 of these are 8 and 7.
  it.each([
    ['a value, with a default argument', () => client.rpc('tambah', { a: 1 }), 11],
    ['a value, by address', () => client.rpc('tambah', { a: 1, b: 2 }, { get: true }), 3],
    ['a list as argument', () => client.rpc('jumlah', { daftar: [1, 2, 3] }), 6],
    ['JSON', () => client.rpc('rapikan', { isi: { a: ['x', null] } }), ['x', null]],
    [
      'JSON, by address',
      () => client.rpc('rapikan', { isi: '{"a":["x",null]}' }, { get: true }),
      ['x', null],
    ],
    ['nothing', () => client.rpc('diam'), null],
    [
      'an object',
      () => client.rpc('satu_siswa', { cari: '3' }),
      expect.objectContaining({ nama: 'Citra\\Dewi' }),
    ],
    [
      'rows, filtered, ordered and in pages',
      () => client.rpc('hitung', { sampai: 9 }).select('n').gt('n', 3).order('n', sorted).range(1, 2),
      [{ n: 8 }, { n: 7 }],
    ],
    [
      'rows of a table',
      () => client.rpc('siswa_kelas', { cari: 'X.1' }).select('nis').order('nis'),
      [{ nis: '2' }, { nis: '3' }],
    ],
  ])('%s', async (_, call, expected) => {
    const { data, error } = await call();
    expect(error).toBeNull();
    expect(data).toEqual(expected);
  });
});

describe('a refusal tells its reason', () => {
  const school = { id_sekolah: 'A' };
  type Answer = PromiseLike<{ status: number; error: { code: string; message: string } | null }>;
  // A case gives the status, the code, a part of the message and the request. The same code 42501
  // is a 403 for a signed-in caller and a 401 for an anonymous one. The lists that are too long go
  // just past a bound, for example 5001 items where a procedure's argument may have 5000. An
  // insert of `{}` is not stopped for lack of columns; it fails because the defaults leave a
  // required one null.
  const cases: [status: number, code: string, message: string, request: () => Answer][] = [
    [409, '23505', 'duplicate key', () => students().insert({ ...school, nis: '1', nama: 'x' })],
    [409, '23503', 'foreign key', () => client.from('bk_kronologis').insert({ kasus_id: HOMEWORK })],
    [400, '23502', 'null value', () => students().insert({ ...school, nis: '9' })],
    [
      400,
      '23514',
      'check',
      () =>
        client
          .from('log_transaksi')
          .insert({ ...school, nis: '1', kategori: 'a', waktu: MOMENT, nominal_masuk: 0 }),
    ],
    [400, '22P02', 'uuid', () => students().select().eq('id', "bukan'id")],
    [400, '42703', 'column', () => students().select('nis,hobi')],
    [400, '42703', 'column', () => students().select().eq('hobi', 'x')],
    [400, '42703', 'column', () => students().select().order('hobi')],
    [400, 'PGRST204', 'column', () => students().insert({ ...school, hobi: 'x' })],
    [400, 'PGRST204', 'column', () => students().update({ 'nis" = \'1': 'x' }).eq('nis', '1')],
    [406, 'PGRST116', '', () => students().select().eq('nis', '99').single()],
    [406, 'PGRST116', '', () => students().select().single()],
    [406, 'PGRST116', '', () => students().select().maybeSingle()],
    [400, '23502', 'null value', () => students().insert({})],
    [400, 'PGRST100', 'filter', () => students().select().filter('nama', 'match', '(a*)*b')],
    [400, 'PGRST100', 'filter', () => students().select().or('nama.imatch.(a*)*b')],
    [
      400,
      'PGRST100',
      'too many',
      () =>
        students()
          .select()
          .or(anyOf(Array.from({ length: 401 }, (_, at) => ['nama', 'ilike', `%${at}%`]))),
    ],
    [
      400,
      'PGRST100',
      'too many',
      () =>
        students()
          .select()
          .in('nis', [...Array(1001).keys()].map(String)),
    ],
    [
      400,
      'PGRST100',
      'too many',
      () =>
        students()
          .select()
          .like('alamat', `%${'a'.repeat(400)}b`),
    ],
    [400, 'PGRST100', 'too many', () => client.rpc('jumlah', { daftar: Array(5001).fill(1) })],
    [400, 'PGRST100', 'too many', () => client.from('bk_kasus').select('bk_kronologis(bk_kasus(id))')],
    [400, 'PGRST100', 'too many', () => students().select(Array(20).fill('*').join())],
    [
      400,
      'PGRST100',
      'too many',
      () => client.from('bk_kasus').select([1, 2, 3, 4].map(n => `a${n}:bk_kronologis(id)`).join()),
    ],
    [404, 'PGRST202', 'function', () => client.rpc('get_snbp_live_summary', { kelas: 'XII' })],
    [404, 'PGRST202', 'function', () => client.rpc('tambah', { c: 1 })],
    [404, 'PGRST205', 'table', () => client.from('pg_class').select()],
    [404, 'PGRST205', 'table', () => client.from('auth.users').select()],
    [400, 'PGRST200', 'relationship', () => students().select('nis,nilai(skor)')],
    [400, 'P0001', 'Periode sudah ditutup', () => client.rpc('tolak')],
    [400, '21000', 'WHERE', () => students().delete()],
    [
      403,
      '42501',
      'row-level security',
      () =>
        clientOf('stranger')
          .from('siswa')
          .insert({ ...school, nis: '9', nama: 'x' }),
    ],
    [401, '42501', 'permission denied', () => clientOf('visitor').from('siswa').select()],
  ];
  it.each(cases)('%i %s %s', async (status, code, message, request) => {
    const answer = await request();
    expect(answer).toMatchObject({ status, error: { code, message: expect.stringContaining(message) } });
    // Whatever was refused, the five students must still be there, so a refused insert or delete
    // cannot have taken effect halfway.
    expect((await students().select('nis', { head: true, count: 'exact' })).count).toBe(STUDENTS.length);
  });

  // Hidden rows are treated as absent rather than forbidden: the read and the update both succeed
  // with an empty list, so the caller does not learn that student 1 exists.
  it('and shows rows that the caller may not see as none', async () => {
    const stranger = clientOf('stranger').from('siswa');
    expect((await stranger.select('nis')).data).toEqual([]);
    expect((await stranger.update({ nama: 'x' }).eq('nis', '1').select('nis')).data).toEqual([]);
  });
});

describe('hostile input changes nothing', () => {
  // Sends the path as it is written, so a test can hold broken encodings and filters that the
  // client would never produce. The fixed headers replace those in `init`.
  const ask = (path: string, init: RequestInit = {}) =>
    app.request(`/rest/v1/${path}`, {
      ...init,
      headers: { authorization: 'Bearer service', 'content-type': 'application/json' },
    });
  const injected = [
    "1'; drop table siswa; --",
    '1) or (true',
    '$1',
    '\\',
    '"',
    ',',
    '(',
    '%',
    '*',
    '::text',
    'a.b.c',
  ];

  it.each(injected)('%s', async text => {
    const encoded = encodeURIComponent(text);
    const reads = [
      `siswa?nama=eq.${encoded}`,
      `siswa?nama=in.(${encodeURIComponent(quoted(text))})`,
      `siswa?or=(${encodeURIComponent(anyOf([['nama', 'eq', text]]))})`,
    ];
    // No student has one of these names, so an empty list proves that the text was compared as a
    // value. The path stands in both lists so that a failure names the request.
    for (const path of reads) expect([path, await (await ask(path)).json()]).toEqual([path, []]);
    // Puts the text where a column, alias, type, direction, number or filter is expected. Some of
    // these are refused and others may succeed, so the check below asks only that none ends as a
    // server error.
    const places = [
      'select=',
      'select=nis:',
      'select=nis::',
      'order=',
      'order=nis.',
      'limit=',
      'or=',
      'nis=',
      'nis=in.',
      'nis=is.',
    ];
    for (const place of [...places, `${encoded}=eq.`, 'on_conflict=', 'columns=']) {
      const answer = await ask(`siswa?${place}${encoded}`);
      expect(answer.status, place + text).toBeLessThan(500);
    }
    // Student 1 already exists, so even a well-formed insert ends in a 409. A text taken for a
    // column name ends in a 400, and a success would mean that it had changed the meaning of the
    // statement.
    const row = JSON.stringify({ id_sekolah: 'A', nis: '1', nama: text });
    for (const place of ['on_conflict=', 'columns=']) {
      const answer = await ask(`siswa?${place}${encoded}`, { method: 'POST', body: row });
      expect([400, 409], place).toContain(answer.status);
    }
    expect((await students().select('nis,nama,kelas,jk,no_hp').order('nis')).data).toEqual(STUDENTS);
  });

  // Broken requests must be answered as the caller's mistake. The two deeply nested ones must not
  // exhaust the stack, and a null byte cannot be stored in a Postgres text. The path upwards stays
  // two segments, because an encoded slash does not separate, and so it matches no route.
  it.each([
    ['a null byte in a filter', () => ask('siswa?nama=eq.%00'), 400],
    ['a null byte in a row', () => ask('siswa', { method: 'POST', body: '{"nama":"a\\u0000"}' }), 400],
    ['half a row', () => ask('siswa', { method: 'POST', body: '{"nama":' }), 400],
    ['a number as row', () => ask('siswa', { method: 'POST', body: '5' }), 400],
    [
      'JSON without end',
      () =>
        ask('siswa', { method: 'POST', body: `{"arsip_akademik":${'['.repeat(9999)}${']'.repeat(9999)}}` }),
      400,
    ],
    ['a list of lists', () => ask('siswa', { method: 'POST', body: '[[1]]' }), 400],
    ['open quotes', () => ask('siswa?or=(nama.eq.%22a)'), 400],
    ['open brackets', () => ask('siswa?or=(nama.eq.a'), 400],
    ['a statement as type', () => ask('siswa?select=nis::text from siswa t union all select nis'), 400],
    ['deep nesting', () => ask(`siswa?or=${'(and'.repeat(9999)}(nis.eq.1)${')'.repeat(9999)}`), 400],
    ['a path upwards', () => ask('..%2f..%2fauth/users'), 404],
    ['an unknown method', () => ask('siswa', { method: 'PUT', body: '{}' }), 404],
  ])('%s', async (_, request, status) => {
    expect((await request()).status).toBe(status);
    expect((await students().select('nis,nama,kelas,jk,no_hp').order('nis')).data).toEqual(STUDENTS);
  });

  it('and a megabyte of text is kept whole', async () => {
    // The letter takes two bytes in UTF-8, so 500,000 of them make a million bytes. The characters
    // in front have a meaning in SQL or filters and must come back untouched.
    const alamat = `"'\\,%(${'é'.repeat(500_000)}`;
    expect((await students().update({ alamat }).eq('nis', '1')).error).toBeNull();
    expect((await students().select('alamat').eq('nis', '1').single()).data?.alamat).toBe(alamat);
  });
});
