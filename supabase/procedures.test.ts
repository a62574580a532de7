import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';

/** What must happen whole or not at all. */

let school: TestBackend;

beforeAll(async () => {
  school = await startTestBackend();
  await school.db.pg.exec(`
    insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A'), ('B', 'SMA B');
    insert into akun (username, id_sekolah, role) values
      ('kepsek', 'A', 'kepsek'), ('guru', 'A', 'guru'), ('lain', 'B', 'kepsek');
    insert into siswa (id_sekolah, nis, nama, kelas) values
      ('A', '01', 'Adi', 'X-1'), ('A', '02', 'Ayu', 'X-1'), ('B', '01', 'Bima', 'X-1')`);
});
afterAll(() => school.close());

const rows = async (sql: string) => (await school.db.pg.query(sql)).rows;

describe('closing a period', () => {
  const close = async (who: string, p_tahun_ajaran = '2026/2027') => {
    const client = await school.as(who);
    const period = { p_id_sekolah: 'A', p_tahun_ajaran, p_semester: 'Ganjil' };
    return (await client.rpc('archive_academic_data_and_wipe', period)).error?.message ?? 'closed';
  };
  const left = () =>
    rows(`select id_sekolah || nis || ' ' || semester as marks from nilai order by 1`).then(found =>
      found.map(row => (row as { marks: string }).marks),
    );

  beforeEach(() =>
    school.db.pg.exec(`
      truncate nilai, absensi, pelanggaran, keterlambatan, log_sholat, setoran_hafalan, jurnal_akademik, izin_siswa;
      update siswa set arsip_akademik = null;
      insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester) values
        ('A', '01', 'X-1', 'Fisika', 'STS', 80, '2026/2027', 'Ganjil'), ('A', '01', 'X-1', 'Fisika', 'SAS', 91, '2026/2027', 'Ganjil'),
        ('A', '01', 'X-1', 'Fisika', 'STS', 70, '2026/2027', 'Genap'), ('A', '99', 'X-1', 'Fisika', 'STS', 60, '2026/2027', 'Ganjil'),
        ('B', '01', 'X-1', 'Fisika', 'STS', 50, '2026/2027', 'Ganjil');
      insert into absensi (id_sekolah, nis, tanggal, status, tahun_ajaran, semester) values
        ('A', '01', '13/07/2026', 'Sakit', '2026/2027', 'Ganjil'), ('A', '01', '2026-07-13', 'Hadir', '2026/2027', 'Ganjil'),
        ('A', '01', '14/07/2026', 'Alpha', '2026/2027', 'Ganjil');
      insert into keterlambatan (id_sekolah, nis, tanggal, tahun_ajaran, semester) values
        ('A', '01', '2026-07-13', '2026/2027', 'Ganjil');
      insert into setoran_hafalan (id_sekolah, nis, tanggal) values ('A', '01', '2026-12-31'), ('A', '01', '2027-01-01');
      -- The other school's student bears the same number: whatever is taken from him counts among the deleted rows.
      insert into absensi (id_sekolah, nis, tanggal, status, tahun_ajaran, semester) values ('B', '01', '15/07/2026', 'Alpha', '2026/2027', 'Ganjil');
      insert into pelanggaran (id_sekolah, nis, tanggal, poin, tahun_ajaran, semester) values ('B', '01', '2026-07-15', 9, '2026/2027', 'Ganjil');
      insert into keterlambatan (id_sekolah, nis, tanggal, tahun_ajaran, semester) values ('B', '01', '2026-07-15', '2026/2027', 'Ganjil');
      insert into log_sholat (id_sekolah, nis, tanggal, sesi) values ('B', '01', '2026-07-15', 'Dhuha');
      insert into setoran_hafalan (id_sekolah, nis, tanggal) values ('B', '01', '2026-07-15');
      insert into izin_siswa (id_sekolah, nis, tanggal, status) values ('B', '01', '2026-07-15', 'Pulang');
      insert into jurnal_akademik (id_sekolah, tahun_ajaran, semester) values ('B', '2026/2027', 'Ganjil')`),
  );

  it('keeps the sums, and the rows that nobody would have a sum of', async () => {
    expect(await close('kepsek')).toBe('closed');
    expect(await left()).toEqual(['A01 Genap', 'A99 Ganjil', 'B01 Ganjil']);
    const archive = () =>
      rows("select arsip_akademik as arsip from siswa where id_sekolah = 'A' and nis = '01'");
    const closed = await archive();
    expect(closed).toEqual([
      {
        arsip: {
          '2026-2027_Ganjil': {
            tahun_ajaran: '2026/2027',
            semester: 'Ganjil',
            kelas: 'X-1',
            ringkasan_nilai: {
              // As the report card weighs them: 80 before the final test counts 60 %, the test's 91 the rest.
              rata_rata: 84,
              jumlah_tugas: 2,
              detail_mapel: { Fisika: 84 },
              jumlah_mapel: { Fisika: 2 },
              belum_kkm: [],
            },
            absensi: { hadir: 1, sakit: 0, izin: 0, alpha: 1 },
            kedisiplinan: { total_poin: 5, jumlah_kasus: 1 },
            ibadah: { jumlah_setoran: 1 },
            estafet_wali: { perhatian_khusus: [] },
            dibundel_pada: expect.any(String),
            dibersihkan_pada: expect.any(String),
          },
        },
      },
    ]);
    expect(await close('kepsek')).toBe('closed');
    expect(await archive()).toEqual(closed);
  });

  it('takes the journals along with the daily rows for the report cards', async () => {
    await school.db.pg.exec(`
      insert into nilai (id_sekolah, nis, tahun_ajaran, semester) values ('A', '02', '2026/2027', 'Ganjil');
      insert into jurnal_akademik (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Ganjil')`);
    const [answer] = await rows(
      "select layanan.tutup_periode('A', '2026/2027', 'Ganjil', 75, null, true, true) as done",
    );
    expect(answer).toMatchObject({
      done: { bundled_students: 2, deleted_rows: { total: 9, nilai: 3, absensi: 3, jurnal_akademik: 1 } },
    });
    expect(await left()).toEqual(['A01 Genap', 'A99 Ganjil', 'B01 Ganjil']);
  });

  it.each([
    ['a teacher', 'guru', undefined, /tidak berhak/],
    ['another school', 'lain', undefined, /tidak dapat diakses/],
    ['a period that nobody chose', 'kepsek', 'TA_UNKNOWN', /Pilih tahun ajaran/],
    ['a semester that has yet to be taught', 'kepsek', '2096/2097', /belum berakhir.* mulai 02\/12\/2096/],
  ])('deletes nothing for %s', async (_, who, year, answer) => {
    expect(await close(who, year)).toMatch(answer);
    expect(await left()).toHaveLength(5);
  });
});

describe('settings', () => {
  const save = async (who: string, p_ubah: object, p_gabung?: string[], p_kolom = 'pengaturan_akademik') => {
    const client = await school.as(who);
    const answer = await client.rpc('simpan_pengaturan', {
      p_id_sekolah: 'A',
      p_kolom,
      p_ubah: p_ubah as never,
      ...(p_gabung && { p_gabung }),
    });
    return answer.error ? answer.error.message : answer.data;
  };
  const stored = async () => (await rows("select * from config where id_sekolah = 'A'"))[0];

  beforeEach(() =>
    school.db.pg.exec(`delete from config; insert into config (id_sekolah, pengaturan_akademik)
      values ('A', to_jsonb('{"kkm": {"default": 75}, "tp_kurmer": {"D__ipa": {"tp1": "a"}}}'::text))`),
  );

  it('change key by key, and leave what others wrote', async () => {
    expect(await save('kepsek', { kkm: { default: 70 } })).toEqual({ kkm: { default: 70 } });
    expect(await save('guru', { tp_kurmer: { D__ips: { tp1: 'b' } } }, ['tp_kurmer'])).toBeTruthy();
    expect(await save('guru', { tp_kurmer: { D__ipa: null } }, ['tp_kurmer'])).toBeTruthy();
    expect(await stored()).toMatchObject({
      pengaturan_akademik: { kkm: { default: 70 }, tp_kurmer: { D__ips: { tp1: 'b' } } },
    });
  });

  it.each<[string, string, Parameters<typeof save>[1], string[]?, string?]>([
    ['one of the keys is closed to the caller', 'guru', { tp_kurmer: {}, kkm: {} }, ['tp_kurmer']],
    ['a teacher replaces all entries', 'guru', { tp_kurmer: {} }],
    ['only the operator sets the key', 'kepsek', { kurikulum: 'K13' }],
    ['the column is none of the settings', 'kepsek', { a: 1 }, undefined, 'semester'],
    ['nothing is sent', 'guru', {}, undefined, 'pengaturan_keuangan'],
    ['the gate’s PIN is too short', 'kepsek', { pin_gerbang: '12' }, undefined, 'pengaturan_piket'],
  ])('stay as they are when %s', async (_, who, ...change) => {
    const before = await stored();
    expect(await save(who, ...change)).toMatch(/tidak berhak|tidak terbaca|PIN harus/);
    expect(await stored()).toEqual(before);
  });
});

it('a year’s holidays are replaced whole or stay', async () => {
  const client = await school.as('kepsek');
  const replace = (p_baris: object[]) =>
    client.rpc('ganti_libur_nasional', { p_id_sekolah: 'A', p_tahun: 2027, p_baris: p_baris as never });
  const day = { id: 'KAL_NAS_1', tanggal: '2027-01-01', nama: 'Tahun Baru', jenis: 'Libur Nasional' };
  await school.db.pg.exec(
    "insert into kalender (id_sekolah, id, tanggal, nama) values ('A', 'K', '2027-01-02', 'Rapat')",
  );
  expect((await replace([day])).data).toBe(1);
  expect((await replace([{ ...day, id: 'KAL_NAS_2' }, { id: 'KAL_NAS_3' }])).error?.code).toBe('23502');
  expect(await rows('select id from kalender order by id')).toEqual([{ id: 'K' }, { id: 'KAL_NAS_1' }]);
});

describe('the first sign-in', () => {
  const link = async (email: string, made: boolean) => {
    const client = school.anonymous();
    const { data } = await client.auth.signUp({
      email,
      password: 'rahasia',
      options: { data: { role: 'super_admin' } },
    });
    if (made) {
      await school.db.pg.query(
        `update auth.users set raw_app_meta_data = '{"dibuat_instalasi": true}' where id = $1`,
        [data.user!.id],
      );
    }
    return ((await client.rpc('tautkan_akun')).data ?? []).map(account => account.username);
  };

  it('links a prepared login to its account, and a login that anybody made to none', async () => {
    await school.db.pg.exec(`insert into akun (username, id_sekolah, role) values
      ('1980 01.02', 'A', 'kepsek'), ('sama.nama', 'A', 'guru'), ('samanama', 'B', 'guru')`);
    expect(await link('19800102@lain.example', false)).toEqual([]);
    expect(await link('samanama@akun.internal', true)).toEqual([]);
    expect(await link('19800102@akun.internal', true)).toEqual(['1980 01.02']);
    expect(await link('19800102@lagi.internal', true)).toEqual([]);
  });
});

it('the launcher’s cards count what waits in their own school', async () => {
  await school.db.pg.exec(`
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2026/2027', 'Ganjil'), ('B', '2026/2027', 'Ganjil')
      on conflict (id_sekolah) do update set tahun_ajaran = '2026/2027', semester = 'Ganjil'`);
  const waiting = () =>
    rows(
      "select id_sekolah || ' ' || modul_id || ' ' || jumlah as card from notifikasi_modul where username_target is null order by 1",
    ).then(found => found.map(row => (row as { card: string }).card));
  await school.db.pg.exec(`
    insert into notifikasi_modul (id_sekolah, modul_id, jumlah, role_target, username_target)
      values ('A', 'command-center', 7, 'kepala_sekolah', 'budi');
    insert into absensi_guru (id_sekolah, username, tanggal, status, tahun_ajaran, semester)
      select school, 'g' || n, '2026-08-0' || n, 'Pending Izin', '2026/2027', 'Ganjil'
      from (values ('A', 1), ('A', 2), ('B', 1)) as izin (school, n);
    insert into inventaris_laporan_kerusakan (id_sekolah, status) values ('A', 'pending')`);
  expect(await waiting()).toEqual(['A command-center 2', 'A inventaris 1', 'B command-center 1']);
  await school.db.pg.exec(`
    update absensi_guru set status = 'Izin' where id_sekolah = 'A' and username = 'g1';
    delete from inventaris_laporan_kerusakan`);
  expect(await waiting()).toEqual(['A command-center 1', 'A inventaris 0', 'B command-center 1']);
  // What a neighbour counts for one person is its own.
  expect(await rows('select jumlah from notifikasi_modul where username_target is not null')).toEqual([
    { jumlah: 7 },
  ]);
});

it('takes what neighbours write in their own way: settings as text, a signature beside the row that waits for it', async () => {
  await school.db.pg.exec(`
    update config set pengaturan_akademik = to_jsonb('{"kkm": {"default": 70}}'::text) where id_sekolah = 'A';
    insert into siswa (id_sekolah, nis, nama, kelas) values ('A', '77', 'Tia', 'X-7');
    insert into tugas_pr (id_sekolah, kelas_id, judul) values ('A', 'X-7', 'Hal. 7');
    update tugas_konfirmasi_ortu set status_guru = 'lengkap' where siswa_nis = '77';
    insert into tugas_konfirmasi_ortu (id_sekolah, tugas_id, siswa_nis, is_confirmed, catatan_ortu)
      select 'A', id, '77', true, 'Sudah' from tugas_pr where judul = 'Hal. 7'`);
  expect(await rows("select pengaturan_akademik -> 'kkm' as kkm from config where id_sekolah = 'A'")).toEqual(
    [{ kkm: { default: 70 } }],
  );
  expect(
    await rows(
      "select is_confirmed, catatan_ortu, status_guru from tugas_konfirmasi_ortu where siswa_nis = '77'",
    ),
  ).toEqual([{ is_confirmed: true, catatan_ortu: 'Sudah', status_guru: 'lengkap' }]);
});

describe('a visitor', () => {
  const ASSET = '0c3f9b1e-7d0a-4d0f-8f6e-2f1f5c0a9a01';
  const asset = { p_id_sekolah: 'A', p_id_aset: ASSET, p_jumlah: 2, p_nama_peminjam: 'Budi' };
  const request = {
    ...asset,
    p_id_peminjam: 'public-1',
    p_role_peminjam: 'lainnya',
    p_keperluan: 'Rapat',
    p_no_wa: '0812',
    p_tanggal_pinjam: '2027-01-13',
    p_tanggal_kembali_rencana: '2027-01-14',
    p_tanda_tangan: '',
  };
  const stock = async () =>
    (await school.anonymous().rpc('aset_pinjaman_publik', { p_id_sekolah: 'A' })).data?.map(
      row => row.stok_tersedia,
    );

  beforeEach(() =>
    school.db.pg.exec(`
      truncate inventaris_aset cascade;
      insert into inventaris_aset (id, id_sekolah, nama_barang, jumlah, is_dapat_dipinjam) values ('${ASSET}', 'A', 'Proyektor', 3, true);
      insert into inventaris_aset (id_sekolah, nama_barang, jumlah) values ('A', 'Brankas', 1)`),
  );

  it('asks for a loan, which takes from the stock', async () => {
    const other = await school.as('lain');
    const foreign = { id_sekolah: 'B', id_aset: ASSET, jumlah: 3 };
    expect((await other.from('inventaris_peminjaman').insert(foreign)).error?.code).toBe('P0001');
    expect(await stock()).toEqual([3]);
    expect((await school.anonymous().rpc('ajukan_pinjaman_publik', request)).error).toBeNull();
    expect(await stock()).toEqual([1]);
    expect(
      await rows(
        "select nama_barang, status, tanda_tangan from inventaris_peminjaman where id_sekolah = 'A'",
      ),
    ).toEqual([{ nama_barang: 'Proyektor', status: 'pending', tanda_tangan: null }]);
  });

  it('asks once when the answer got lost, for what the form says last', async () => {
    const ask = (change = {}) =>
      school.anonymous().rpc('ajukan_pinjaman_publik', { ...request, p_jumlah: 1, ...change });
    const answers = await Promise.all([ask(), ask()]);
    expect(answers.map(({ error }) => error)).toEqual([null, null]);
    expect(await stock()).toEqual([2]);
    await ask({ p_id_peminjam: 'public-2' });
    // The last one is the borrower's already.
    const last = { p_jumlah: 2, p_keperluan: 'Lomba' };
    expect((await ask(last)).error).toBeNull();
    expect(await stock()).toEqual([0]);
    expect((await ask({ ...last, p_jumlah: 3 })).error?.message).toMatch(/^Stok tidak mencukupi/);
    await school.db.pg.exec("update inventaris_peminjaman set status = 'dipinjam'");
    expect((await ask(last)).error).toBeNull();
    expect((await ask()).error?.message).toMatch(/sudah dijawab petugas/);
    expect(await stock()).toEqual([0]);
  });

  it.each([
    ['more than there is', { p_jumlah: 4 }],
    ['nothing', { p_jumlah: 0 }],
    ['another school’s asset', { p_id_sekolah: 'B' }],
    ['without a name', { p_nama_peminjam: ' ' }],
    ['with a book as reason', { p_keperluan: 'x'.repeat(2001) }],
    ['with a script as signature', { p_tanda_tangan: 'data:image/svg+xml;base64,AAAA' }],
  ])('borrows no %s', async (_, change) => {
    const { error } = await school.anonymous().rpc('ajukan_pinjaman_publik', { ...request, ...change });
    expect(error?.code).toBe('P0001');
    expect(await stock()).toEqual([3]);
  });

  it.each([
    ['five from one device', 5, (n: number) => `10.0.0.${n}, 192.0.2.1`],
    ['thirty of a school', 30, (n: number) => `192.0.2.${n}`],
  ])('has at most %s waiting', async (_, most, address) => {
    await school.db.pg.exec('update inventaris_aset set jumlah = 100');
    const ask = (n: number) =>
      school.db
        .as({ role: 'anon', claims: {}, address: address(n) }, tx =>
          tx.query(
            `select ajukan_pinjaman_publik('A', $1, 1, 'Budi', $2, 'lainnya', 'Rapat', '', '', '', '')`,
            [ASSET, `public-${n}`],
          ),
        )
        .then(() => 'kept', String);
    for (let n = 0; n < most; n++) expect(await ask(n)).toBe('kept');
    expect(await ask(most)).toMatch(/menunggu persetujuan/);
    expect(await stock()).toEqual([100 - most]);
    await school.db.pg.exec("update inventaris_peminjaman set status = 'ditolak'");
    expect(await ask(most)).toBe('kept');
  });

  it('reads the one gate permit whose code was scanned', async () => {
    await school.db.pg.exec(`insert into izin_siswa (id, id_sekolah, tanggal, nis, status) values
      ('kode-1', 'A', '2027-01-13', '01', 'Disetujui Piket'), ('kode-2', 'A', '2027-01-13', '02', 'Pulang')`);
    const read = async (p_id: string) => (await school.anonymous().rpc('baca_izin_gerbang', { p_id })).data;
    expect(await read('kode-1')).toMatchObject([{ nis: '01', nama_sekolah: 'SMA A' }]);
    for (const code of ['', '%', 'kode-', "' or true --"]) expect(await read(code)).toEqual([]);
  });
});
