import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { addDays, todayWib } from '../src/core/lib/dates.ts';
import { SISWA_LEAVING_STATUSES } from '../src/core/lib/students.ts';
import { ROLE_ALIASES } from '../src/core/session/roles.ts';
import { type Client, startTestBackend, type TestBackend } from '../tests/harness.ts';
import { seedSampleSchools } from './seed/sampleSchools.ts';

const SCHOOL = 'SMA_NUSANTARA';
const OTHER = 'SD_TUNAS_HARAPAN';

/** One account of each kind; `null` is a visitor. */
const CALLERS = {
  pengunjung: null,
  siswa: 'siswa',
  guru: 'guru',
  tu: 'tu',
  bendahara: 'bendahara',
  kepsek: 'kepsek',
  pemilik: 'pemilik',
  terblokir: 'nonaktif',
  demo: 'demo',
  'admin sekolah lain': 'tusd',
} as const;
type Caller = keyof typeof CALLERS;

let school: TestBackend;
const clients = {} as Record<Caller, Client>;

beforeAll(async () => {
  const today = '2027-01-13';
  school = await startTestBackend({
    prepare: { key: `rights-${today}`, run: pg => seedSampleSchools(pg, { today, size: 'small' }) },
  });
  for (const [caller, username] of Object.entries(CALLERS)) {
    clients[caller as Caller] = username ? await school.as(username) : school.anonymous();
  }
});
afterAll(() => school.close());

const STAFF: Caller[] = ['guru', 'tu', 'bendahara', 'kepsek', 'pemilik'];
/** Who looks after children: the counter and the store need a name and a class. */
const COMPANIONS = STAFF.filter(caller => caller !== 'bendahara');

/** Who sees rows of the school in each table; everybody else gets none. */
const READERS: [
  table:
    | 'siswa'
    | 'absensi'
    | 'log_sholat'
    | 'pegawai'
    | 'config'
    | 'surat'
    | 'audit_log'
    | 'pengumuman'
    | 'nilai',
  Caller[],
][] = [
  ['siswa', STAFF],
  ['absensi', COMPANIONS],
  ['nilai', COMPANIONS],
  ['log_sholat', COMPANIONS],
  ['pegawai', STAFF],
  ['config', STAFF],
  ['surat', ['tu', 'kepsek', 'pemilik']],
  ['audit_log', ['tu', 'kepsek', 'pemilik']],
  ['pengumuman', [...STAFF, 'siswa']],
];

describe.each(READERS)('rows of %s', (table, readers) => {
  it.each(Object.keys(CALLERS) as Caller[])('for %s', async caller => {
    const { data } = await clients[caller].from(table).select('id_sekolah').eq('id_sekolah', SCHOOL).limit(3);
    expect((data ?? []).length > 0).toBe(readers.includes(caller));
  });
});

it.each((Object.keys(CALLERS) as Caller[]).filter(caller => caller !== 'pemilik'))(
  'keeps %s within one school',
  async caller => {
    const own = caller === 'admin sekolah lain' ? OTHER : caller === 'demo' ? 'DEMO_99' : SCHOOL;
    for (const table of [
      'siswa',
      'v_siswa_ringkas',
      'akun',
      'absensi',
      'pengumuman',
      'kalender',
      'sekolah',
    ] as const) {
      const rows = clients[caller].from(table as 'siswa').select('id_sekolah');
      const { data } = await rows.neq('id_sekolah', own).limit(1);
      expect(data ?? [], table).toEqual([]);
    }
  },
);

type Write = (client: Client) => PromiseLike<{ data: unknown; error: { code: string } | null }>;

const attendance = (id: string) => ({
  id,
  id_sekolah: SCHOOL,
  tanggal: '13/01/2027',
  nis: '1',
  status: 'Hadir',
});

const WRITES: [name: string, write: (caller: Caller) => Write, allowed: Caller[]][] = [
  [
    'take a lesson roll',
    caller => client =>
      client
        .from('absensi')
        .insert(attendance(`ABS_${caller}`))
        .select('id'),
    ['guru', 'kepsek', 'pemilik'],
  ],
  [
    'announce something',
    () => client =>
      client.from('pengumuman').insert({ id_sekolah: SCHOOL, judul: 'a', isi: 'b' }).select('id'),
    ['tu', 'kepsek', 'pemilik'],
  ],
  [
    'rename a student',
    () => client => client.from('siswa').update({ alamat: 'Jl. Baru' }).eq('id_sekolah', SCHOOL).select('id'),
    ['tu', 'kepsek', 'pemilik'],
  ],
  [
    'make themselves owner',
    caller => client =>
      client
        .from('akun')
        .update({ role: 'super_admin' })
        .eq('username', CALLERS[caller] ?? 'guru')
        .select('username'),
    ['pemilik'],
  ],
  [
    'take the login of somebody else, and his hours with it',
    () => client =>
      client.from('pegawai').update({ username_akun: 'gurusd' }).eq('id_sekolah', SCHOOL).select('id'),
    [],
  ],
  [
    'enter somebody with the login of another',
    () => client =>
      client
        .from('pegawai')
        .insert({ id_sekolah: SCHOOL, nama: 'Budi', nip_nik: '1', username_akun: 'gurusd' })
        .select('id'),
    [],
  ],
  [
    'change the settings past their procedure',
    () => client =>
      client.from('config').update({ pengaturan_akademik: {} }).eq('id_sekolah', SCHOOL).select('id_sekolah'),
    [],
  ],
];

describe.each(WRITES)('%s', (_, write, allowed) => {
  it.each(Object.keys(CALLERS) as Caller[])('as %s', async caller => {
    const { data, error } = await write(caller)(clients[caller]);
    const changed = !error && Array.isArray(data) && data.length > 0;
    expect(changed, error?.code).toBe(allowed.includes(caller));
  });
});

it('tells the demo account why nothing is stored', async () => {
  const { error } = await clients.demo
    .from('pengumuman')
    .insert({ id_sekolah: 'DEMO_99', judul: 'a', isi: 'b' });
  expect(error).toMatchObject({ code: '42501', message: 'Perubahan data dinonaktifkan pada Mode Sandbox.' });
});

it('lets a visitor report a failed sign-in and nothing else', async () => {
  const entry = {
    id_sekolah: 'UNKNOWN',
    username: 'guru',
    action: 'FAILED_LOGIN',
    entity: 'Security',
    details: 'x',
  };
  const visitor = clients.pengunjung;
  expect((await visitor.from('audit_log').insert(entry)).error).toBeNull();
  expect((await visitor.from('audit_log').insert({ ...entry, action: 'DELETE' })).error?.code).toBe('42501');
  expect((await visitor.from('audit_log').insert({ ...entry, details: 'x'.repeat(501) })).error?.code).toBe(
    '42501',
  );
  const filed = await clients.kepsek
    .from('audit_log')
    .select('id_sekolah')
    .eq('action', 'FAILED_LOGIN')
    .eq('details', 'x');
  expect(filed.data).toEqual([{ id_sekolah: SCHOOL }]);
});

it('folds role words and tells who is enrolled as the screens do', async () => {
  const { rows } = await school.db.pg.query<{ name: string; source: string }>(
    "select proname as name, prosrc as source from pg_proc where proname in ('kata_peran', 'terdaftar') order by 1",
  );
  const [roles, enrolled] = rows.map(({ source }) => source);
  const folded = [...roles!.matchAll(/when '(.+?)' then '(.+?)'/g)].map(([, word, role]) => [word, role]);
  expect({ ...Object.fromEntries(folded), admin: 'super_admin' }).toEqual(ROLE_ALIASES);
  expect([...enrolled!.matchAll(/'(.+?)'/g)].map(([, status]) => status)).toEqual([
    ...SISWA_LEAVING_STATUSES,
  ]);
});

it.each([
  ['one name', () => 'kepsek'],
  ['names that belong to nobody', (n: number) => `hantu${n}`],
])('keeps twenty failed sign-ins an hour for %s', async (_, username) => {
  const entry = { id_sekolah: 'UNKNOWN', action: 'FAILED_LOGIN', entity: 'Security', details: 'banjir' };
  const attempts = Array.from({ length: 21 }, (_, n) => ({ ...entry, username: username(n) }));
  const send = async (rows: typeof attempts) =>
    (await clients.pengunjung.from('audit_log').insert(rows)).error?.code;
  expect(await send(attempts)).toBe('P0001');
  expect(await send(attempts.slice(1))).toBeUndefined();
  expect(await send(attempts.slice(0, 1))).toBe('P0001');
  expect(await send([{ ...entry, username: 'guru' }])).toBeUndefined();
});

describe('accounts', () => {
  beforeAll(() =>
    school.db.pg.exec(`insert into akun (username, id_sekolah, role) values
      ('admin', '${SCHOOL}', 'admin'), ('rekan', '${SCHOOL}', 'guru'), ('stafbaru', '${SCHOOL}', 'staf_tu'),
      ('pimpinan', '${SCHOOL}', 'kepsek'), ('baru', '${SCHOOL}', 'guru'), ('dulu', '${SCHOOL}', 'guru, kasir, nonaktif')`),
  );

  const everyOwnerRole = 'system_owner, super_admin, nonaktif';
  it.each<[what: string, who: string, username: string, change: object, allowed: boolean]>([
    ['the school’s administrator renames a colleague', 'admin', 'rekan', { nama: 'Rekan' }, true],
    ['the school’s administrator blocks the operator', 'admin', 'pemilik', { role: everyOwnerRole }, false],
    ['the office makes a principal', 'tu', 'rekan', { role: 'guru, kepsek' }, true],
    ['the office makes a cashier', 'tu', 'rekan', { role: 'guru, kasir' }, false],
    ['the office makes an administrator', 'tu', 'rekan', { role: 'admin' }, false],
    ['the office gives a homeroom class', 'tu', 'rekan', { wali_kelas: 'X-1' }, false],
    ['the office takes an office away', 'tu', 'pimpinan', { role: 'guru' }, true],
    ['the office changes its own role', 'tu', 'tu', { role: 'admin_tu, kepsek' }, false],
    ['the office lifts a block', 'tu', 'dulu', { role: 'guru, kasir' }, false],
    ['the school’s administrator lifts a block', 'admin', 'dulu', { role: 'guru, kasir' }, true],
    ['a clerk blocks a teacher', 'stafbaru', 'baru', { role: 'guru, nonaktif' }, true],
    ['a clerk takes a role away', 'stafbaru', 'dulu', { role: 'kasir' }, false],
    ['a clerk makes a principal', 'stafbaru', 'baru', { role: 'guru, nonaktif, kepsek' }, false],
    ['a clerk blocks the principal', 'stafbaru', 'kepsek', { role: 'kepala_sekolah, nonaktif' }, false],
    ['a clerk blocks the administrator', 'stafbaru', 'admin', { role: 'admin, nonaktif' }, false],
    ['a teacher takes a homeroom class', 'guru', 'guru', { wali_kelas: 'X-1' }, false],
    ['a teacher moves to another school', 'guru', 'guru', { id_sekolah: OTHER }, false],
    ['a teacher registers the own phone', 'guru', 'guru', { fcm_token: 'a' }, true],
    ['a teacher listens to a colleague’s notices', 'guru', 'rekan', { fcm_token: 'a' }, false],
  ])('%s', async (_, who, username, change, allowed) => {
    const client = await school.as(who);
    const { data } = await client.from('akun').update(change).eq('username', username).select('username');
    expect((data ?? []).length > 0).toBe(allowed);
  });

  it('tells the addresses of a device to its owner alone', async () => {
    await school.db.pg.exec(
      "update akun set fcm_token = username, web_push_sub = '[]' where username in ('guru', 'kepsek')",
    );
    for (const who of ['guru', 'admin']) {
      const client = await school.as(who);
      for (const column of ['fcm_token', 'web_push_sub'])
        expect((await client.from('akun').select(column).eq('username', 'kepsek')).error?.code).toBe('42501');
      expect((await client.from('akun').select('username').like('fcm_token', 'k%')).error?.code).toBe(
        '42501',
      );
    }
    const own = await (await school.as('guru')).rpc('perangkat_saya');
    expect(own.data).toEqual([{ fcm_token: 'guru', web_push_sub: '[]' }]);
  });

  it.each<[what: string, who: string, account: object, allowed: boolean]>([
    ['a clerk adds a teacher', 'stafbaru', { role: 'guru', wali_kelas: '-' }, true],
    ['a clerk adds the leader of a class', 'stafbaru', { role: 'guru', wali_kelas: 'X-1' }, false],
    ['a clerk adds a principal', 'stafbaru', { role: 'kepsek' }, false],
    ['the school’s administrator adds the leader of a class', 'admin', { wali_kelas: 'X-1' }, true],
  ])('%s', async (_, who, account, allowed) => {
    const row = { username: `baru_${Math.random()}`, id_sekolah: SCHOOL, ...account };
    const { error } = await (await school.as(who)).from('akun').insert(row);
    expect(error?.code).toBe(allowed ? undefined : '42501');
  });

  it.each([
    ['a teacher', 'guru', 'dulu', false],
    ['the cashier’s chief', 'bendahara', 'rekan', false],
    ['a clerk', 'stafbaru', 'kepsek', false],
    ['a clerk', 'stafbaru', 'admin', false],
    ['a clerk', 'stafbaru', 'stafbaru', false],
    ['the office', 'tu', 'tu', false],
    ['the operator', 'pemilik', 'pemilik', false],
    ['a clerk', 'stafbaru', 'dulu', true],
    ['the office', 'tu', 'pimpinan', true],
  ])('%s (%s) deletes %s: %s', async (_, who, username, allowed) => {
    const client = await school.as(who);
    const { data } = await client.from('akun').delete().eq('username', username).select('username');
    expect((data ?? []).length > 0).toBe(allowed);
  });

  it('a password is set by owners, and the operator’s by no school', async () => {
    const reset = async (who: string, p_username: string) =>
      (await (await school.as(who)).rpc('reset_user_password', { p_username, p_new_password: 'rahasia' }))
        .error?.code;
    const colleague = await school.as('rekan');
    expect(await reset('admin', 'rekan')).toBeUndefined();
    // Whoever was signed in with the old one is signed out.
    expect((await colleague.auth.refreshSession()).error?.status).toBe(400);
    expect(await reset('admin', 'pemilik')).toBe('42501');
    expect(await reset('kepsek', 'rekan')).toBe('42501');
  });
});

it('a row cannot be taken into, or out of, another school', async () => {
  const { data } = await clients.kepsek
    .from('izin_siswa')
    .select('id')
    .eq('id_sekolah', SCHOOL)
    .limit(1)
    .single();
  const row = { id: data!.id, id_sekolah: OTHER, tanggal: '2027-01-13', status: 'Pulang' };
  const teacher = await school.as('gurusd');
  expect((await teacher.from('izin_siswa').upsert(row)).error?.code).toBe('42501');
  expect((await clients.guru.from('izin_siswa').update(row).eq('id', row.id)).error?.code).toBe('42501');
});

describe('students', () => {
  const MINE = { id_sekolah: 'ASRAMA', nis: '71', nama_siswa: 'Adi', kelas: 'X-1' };
  const recitation = (change: object) => ({ ...MINE, tanggal: todayWib(), surah: 'An-Nas', ...change });
  const count = async (sql: string) => (await school.db.pg.query(sql)).rows.length;

  beforeAll(() =>
    school.db.pg.exec(`insert into sekolah (id_sekolah, nama_sekolah) values ('ASRAMA', 'SMA Asrama');
      insert into config (id_sekolah, tahun_ajaran, semester) values ('ASRAMA', '2026/2027', 'Ganjil');
      insert into siswa (id_sekolah, nis, nama, kelas) values ('ASRAMA', '71', 'Adi', 'X-1'), ('ASRAMA', '72', 'Ayu', 'X-1');
      insert into akun (username, id_sekolah, nama, role) values
        ('71', 'ASRAMA', 'Adi <b>', 'siswa'), ('ustaz', 'ASRAMA', 'Ustaz', 'guru'), ('kantor', 'ASRAMA', 'Kantor', 'admin_tu')`),
  );

  it.each([
    ['of today', {}, undefined],
    ['of 2099', { tanggal: '2099-01-01' }, 'P0001'],
    ['from before the school', { tanggal: '1999-01-01' }, 'P0001'],
    ['without a day', { tanggal: 'kemarin' }, 'P0001'],
    ['as long as a book', { catatan: 'x'.repeat(1001) }, '23514'],
    ['of an endless surah', { surah: 'x'.repeat(201) }, '23514'],
    ['of another school', { id_sekolah: SCHOOL }, '42501'],
  ])('enter a recitation %s', async (_, change, code) => {
    const { error } = await (await school.as('71')).from('setoran_hafalan').insert(recitation(change));
    expect(error?.code).toBe(code);
  });

  it('enter a prayer in the same bounds, and whoever keeps the book removes it', async () => {
    const prayer = { ...MINE, tanggal: todayWib(), sesi: 'Dhuha' };
    const [student, teacher] = [await school.as('71'), await school.as('ustaz')];
    const enter = async (change: object) => {
      const asked = { p_id_sekolah: 'ASRAMA', p_baris: [{ ...prayer, ...change }], p_ganti: 'semua' };
      return (await student.rpc('catat_sholat', asked)).error?.code;
    };
    expect(await enter({})).toBeUndefined();
    expect(await enter({ sesi: 'x'.repeat(51) })).toBe('23514');
    expect(await enter({ tanggal: '2099-01-01' })).toBe('P0001');
    for (const table of ['log_sholat', 'setoran_hafalan'] as const) {
      const remove = (client: Client) =>
        client
          .from(table as 'log_sholat')
          .delete()
          .match(MINE)
          .select('nis');
      expect((await remove(student)).data, table).toEqual([]);
      expect((await remove(teacher)).data, table).toHaveLength(1);
    }
  });

  it('leave what homeroom teachers hand over to those who look after children', async () => {
    await school.db.pg.exec(`
      insert into akun (username, id_sekolah, nama, role) values ('loket', 'ASRAMA', 'Loket', 'kasir'), ('gudang', 'ASRAMA', 'Gudang', 'sarpras');
      update siswa set arsip_akademik = '{"__estafet_draft": {"catatan_serah_terima": "Rahasia"}}' where id_sekolah = 'ASRAMA'`);
    const own = { p_id_sekolah: 'ASRAMA' };
    const told = [];
    for (const who of ['ustaz', 'kantor', 'loket', 'gudang', '71']) {
      const client = await school.as(who);
      const replies = await Promise.all([
        client.from('siswa').select('arsip_akademik'),
        client.from('siswa').select(),
        client.rpc('siswa_berarsip', { ...own, p_nis: ['71'] }),
        client.rpc('anggota_kelas', { ...own, p_tahun_ajaran: '2026/2027', p_semester: 'Ganjil' }),
      ]);
      const families = [await client.from('siswa').select('wa_ortu,alamat'), replies[3]];
      const known = (await client.from('v_siswa_ringkas').select('nama,ikut_sholat')).data!;
      const names = [known.length, known.filter(row => row.ikut_sholat !== null).length];
      told.push([
        who,
        families.map(({ data }) => data?.length),
        names,
        replies.map(({ data }) => JSON.stringify(data).includes('Rahasia')),
      ]);
    }
    expect(told).toEqual([
      ['ustaz', [2, 2], [2, 2], [false, false, true, true]],
      ['kantor', [2, 2], [2, 2], [false, false, true, true]],
      ['loket', [2, undefined], [2, 0], [false, false, false, false]],
      ['gudang', [0, undefined], [2, 0], [false, false, false, false]],
      ['71', [0, undefined], [2, 2], [false, false, false, false]],
    ]);
    await school.db.pg.exec("update siswa set arsip_akademik = null where id_sekolah = 'ASRAMA'");
  });

  it('read of nobody else why he is excused, and keep the book all the same', async () => {
    const [student, teacher] = [await school.as('71'), await school.as('ustaz')];
    const today = todayWib();
    const [earlier, yesterday] = [addDays(today, -2), addDays(today, -1)];
    const row = (nis: string, status: string, tanggal: string) => ({ nis, tanggal, sesi: 'Dhuha', status });
    const store = async (client: Client, rows: object[]) => {
      const asked = { p_id_sekolah: 'ASRAMA', p_baris: rows as never, p_ganti: 'semua' };
      return (await client.rpc('catat_sholat', asked)).data;
    };
    const words = { '71': 'Sakit', '72': "Udzur Syar'i", '73': 'Sakit', '74': 'Alpha' };
    const book = [earlier, yesterday, today].flatMap(day =>
      Object.entries(words).map(([nis, status]) => row(nis, status, day)),
    );
    expect(await store(teacher, book)).toHaveLength(book.length);

    const read = async (client: Client, table: string, day: string) => {
      const rows = client.from(table as 'v_sholat').select('nis,status');
      const { data } = await rows.eq('tanggal', day).order('nis');
      return Object.fromEntries(data!.map(({ nis, status }) => [nis, status]));
    };
    const recap = async (client: Client) => {
      const { data } = await client.rpc('rekap_sholat', { p_id_sekolah: 'ASRAMA', p_mulai: earlier });
      return data!.map(({ nis }) => nis).join();
    };
    const known = { '71': 'Sakit', '74': 'Alpha' };
    for (const [day, seen] of [
      [earlier, known],
      [yesterday, known],
      [today, { ...known, '72': 'Udzur', '73': 'Udzur' }],
    ] as const) {
      expect(await read(student, 'v_sholat', day)).toEqual(seen);
      expect(await read(student, 'log_sholat', day)).toEqual({});
      expect(await read(teacher, 'v_sholat', day)).toEqual(words);
    }
    expect([await recap(student), await recap(teacher)]).toEqual(['71,74', '71,72,73,74']);
    expect((await student.from('log_sholat').upsert({ ...MINE, ...book[0]! })).error?.code).toBe('42501');

    // What a phone kept overnight arrives; an excuse that is entered without knowing the reason takes none away.
    const noted = [
      row('72', 'Hadir', yesterday),
      row('73', 'Udzur', today),
      row('74', "Udzur Syar'i", today),
    ];
    expect(await store(student, noted)).toEqual([1, 3]);
    expect(await read(teacher, 'log_sholat', yesterday)).toEqual({ ...words, '72': 'Hadir' });
    expect(await read(teacher, 'log_sholat', today)).toEqual({ ...words, '74': "Udzur Syar'i" });
    expect(await store(teacher, [row('73', 'Udzur', today)])).toEqual([1]);
    await school.db.pg.exec('delete from log_sholat');
  });

  it('keep no more than their phones’ addresses in their account', async () => {
    const own = (await school.as('71'))
      .from('akun')
      .update({ fcm_token: 'x'.repeat(6001) })
      .eq('username', '71');
    expect((await own).error?.code).toBe('23514');
  });

  it('sign the activity log with their own name, in bounded number and length', async () => {
    const student = await school.as('71');
    const forged = {
      ...{ id_sekolah: 'ASRAMA', username: 'System', action: 'DELETE', entity: 'Nilai' },
      ...{ details: `Nilai dihapus <script>${'x'.repeat(3000)}`, created_at: '2020-01-01T00:00:00Z' },
    };
    const flood = await student.from('audit_log').insert(Array(1001).fill(forged));
    expect(flood.error?.code).toBe('P0001');
    expect((await student.from('audit_log').insert(forged)).error).toBeNull();
    const { rows } = await school.db.pg.query(
      `select username, length(details) as length, now() - audit_log.created_at < interval '1 hour' as fresh, ikon, teks_aktivitas as line
       from audit_log join log_sistem using (id_sekolah) where id_sekolah = 'ASRAMA'`,
    );
    expect(rows).toEqual([
      {
        ...{ username: '71', length: 2000, fresh: true, ikon: 'fa-trash' },
        line: expect.stringMatching(/>Adi &lt;b&gt;<\/b> .*Nilai dihapus &lt;script&gt;x+$/),
      },
    ]);
    const line = { id_sekolah: 'ASRAMA', teks_aktivitas: 'System' };
    expect((await student.from('log_sistem').insert(line)).error?.code).toBe('42501');
  });

  it('aren’t another child to whom their former number is given', async () => {
    await school.db.pg.exec(`insert into siswa (id_sekolah, nis, nama, kelas) values ('ASRAMA', '81', 'Ari', 'X-1');
      insert into akun (username, id_sekolah, nama, role) values ('81', 'ASRAMA', 'Ari', 'siswa')`);
    const [student, office] = [await school.as('81'), await school.as('kantor')];
    const change = (p_lama: string, p_baru: string) =>
      office.rpc('ganti_nis', { p_id_sekolah: 'ASRAMA', p_lama, p_baru });
    const pupils = async () => (await student.from('v_siswa_ringkas').select('nis')).data?.length;
    await change('81', '82');
    await change('82', '81');
    await change('81', '82');
    expect(await pupils()).toBe(3);
    const newcomer = { id_sekolah: 'ASRAMA', nis: '81', nama: 'Umi', kelas: 'X-1' };
    expect((await office.from('siswa').insert(newcomer)).error).toBeNull();
    expect(await pupils()).toBe(0);
    await school.db.pg.exec("delete from siswa where nis in ('81', '82')");
  });

  it('reach nothing any more once they have left, whatever their number is by then', async () => {
    const student = await school.as('71');
    const pupils = async () => (await student.from('v_siswa_ringkas').select('nis')).data?.length;
    const enter = async () => (await student.from('setoran_hafalan').insert(recitation({}))).error?.code;
    const become = (status: string) =>
      school.db.pg.query("update siswa set status = $1 where id_sekolah = 'ASRAMA' and nama = 'Adi'", [
        status,
      ]);
    expect(await pupils()).toBe(2);
    await become('Lulus');
    expect([await pupils(), await enter()]).toEqual([0, '42501']);
    await become('Aktif');
    const office = await school.as('kantor');
    await office.rpc('ganti_nis', { p_id_sekolah: 'ASRAMA', p_lama: '71', p_baru: '73' });
    expect([await pupils(), await enter()]).toEqual([2, undefined]);
    await become('Mutasi Keluar');
    expect([await pupils(), await enter()]).toEqual([0, '42501']);
    // Deleted, they leave no login behind.
    expect((await office.from('siswa').delete().match({ id_sekolah: 'ASRAMA', nis: '73' })).error).toBeNull();
    expect(await count("select from akun where username = '71'")).toBe(0);
    expect(await count("select from auth.users where email like '71@%'")).toBe(0);
  });
});
