/*
 * Builds a school year in which children swap classes, leave, return and join late, then checks
 * what the database procedures, server functions and report card loader say about it. Changes are
 * entered through a helper that runs them now and moves the recorded history back to the intended
 * day, so they must be entered one after another. The expected classes stand in one table of
 * children, and a set of named sources is asked for both semesters and compared with it. The
 * remaining tests start from the same year and look at prayers, absences, corrected leaving days
 * and report cards.
 */
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { loadRaporData } from '../src/reportcards/rapor/loadRaporData.ts';
import { startTestBackend, type TestBackend } from '../tests/harness.ts';

/** Children who change class, exchange places, come late or return: everybody who asks is told the same of a semester. */

const session = vi.hoisted(() => ({ client: null as unknown }));
// Vitest lifts this call above the imports, so the factory may only use what vi.hoisted has
// prepared. The getter looks the client up at each access, which lets a test log in after the
// module has been loaded.
vi.mock('@/core/backend/client', () => ({
  get supabase() {
    return session.client;
  },
}));
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });
vi.stubGlobal('location', { origin: 'https://sekolah.id' });

let school: TestBackend;
const sql = (text: string) => school.db.pg.exec(text);
const rows = async <Row>(text: string) => (await school.db.pg.query<Row>(text)).rows;

/** What the office enters on a day that has passed. */
async function on(day: string, change: string) {
  await sql(change);
  // History rows are recognised by bearing today's date in Jakarta, or for teachers by being less
  // than a minute old. Each change therefore has to be moved back before the next is entered, or
  // both would land on the later call's day. A change that names its own day keeps it: 'kembali'
  // leaves with tgl_mutasi 2025-08-11, and that day stays in sejak although it is entered for
  // 2025-09-01.
  await sql(`update layanan.riwayat_siswa set sejak = '${day}' where sejak = (now() at time zone 'Asia/Jakarta')::date;
    update layanan.riwayat_siswa set dicatat = '${day}' where dicatat = (now() at time zone 'Asia/Jakarta')::date;
    update layanan.riwayat_wali set sejak = '${day}' where sejak > now() - interval '1 minute'`);
}

/**
 * Switches the school to a period as of seven in the morning, at offset +07, of the given day.
 */
const choose = (day: string, year: string, semester: string) =>
  sql(`select layanan.pilih_periode('A', '${year}', '${semester}', '${day} 07:00+07')`);

const GANJIL = { p_id_sekolah: 'A', p_tahun_ajaran: '2025/2026', p_semester: 'Ganjil' };
const GENAP = { ...GANJIL, p_semester: 'Genap' };

/**
 * The nis, then the class at the end of the first and of the second semester; undefined means that
 * no source may name the child. 'pindah' starts in X-1 but moves to X-2 in October, so both
 * semesters count him in X-2.
 */
const CHILDREN = [
  ['tetap', 'X-1', 'X-1'],
  ['pindah', 'X-2', 'X-2'],
  ['tukar 1', 'X-2', 'X-2'],
  ['tukar 2', 'X-1', 'X-1'],
  ['november', 'X-1', 'X-1'],
  // Away when the first semester ended.
  ['kembali', undefined, 'X-2'],
] as const;
/**
 * The homeroom teachers during 2025/2026, whom printed cards must go on naming after the classes
 * have changed hands.
 */
const TEACHERS = { 'X-1': 'Sari', 'X-2': 'Tono' };

beforeEach(async () => {
  // Tests rewrite history and switch periods, so each gets a new database. Before the first test
  // there is none to close.
  await school?.close();
  school = await startTestBackend();
  await sql(`insert into sekolah (id_sekolah, nama_sekolah) values ('A', 'SMA A');
    insert into config (id_sekolah, tahun_ajaran, semester) values ('A', '2025/2026', 'Ganjil')`);
  await on(
    '2025-07-14',
    `insert into akun (username, id_sekolah, nama, role, wali_kelas) values
       ('kepsek', 'A', 'Siti', 'kepsek', null), ('sari', 'A', 'Sari', 'guru', 'X-1'), ('tono', 'A', 'Tono', 'guru', 'X-2');
     insert into siswa (id_sekolah, nis, nama, kelas) values ('A', 'tetap', 'Tetap', 'X-1'), ('A', 'pindah', 'Pindah', 'X-1'),
       ('A', 'tukar 1', 'Tukar 1', 'X-1'), ('A', 'tukar 2', 'Tukar 2', 'X-2'), ('A', 'kembali', 'Kembali', 'X-2')`,
  );
  // These rows are dated before any change of class and keep the old one: 'pindah' and 'tukar 1'
  // stand in them with X-1, though both end the semester in X-2. They carry their own date and
  // need no moving back.
  await sql(`
    insert into absensi (id_sekolah, nis, kelas, tanggal, status, tahun_ajaran, semester)
      select 'A', nis, kelas, '2025-08-04', 'Hadir', '2025/2026', 'Ganjil' from siswa where nis <> 'kembali';
    insert into log_sholat (id_sekolah, nis, kelas, tanggal, sesi, status)
      select 'A', nis, kelas, '2025-08-04', 'Dhuha', 'Hadir' from siswa where nis <> 'kembali'`);
  // The case expression reads the class from before the update, so a single statement swaps both
  // children.
  await on(
    '2025-09-01',
    `update siswa set kelas = case kelas when 'X-1' then 'X-2' else 'X-1' end where nis like 'tukar%';
     update siswa set status = 'Pindah', tgl_mutasi = '2025-08-11' where nis = 'kembali'`,
  );
  await on('2025-10-06', "update siswa set kelas = 'X-2' where nis = 'pindah'");
  await on(
    '2025-11-10',
    "insert into siswa (id_sekolah, nis, nama, kelas) values ('A', 'november', 'November', 'X-1')",
  );
  await choose('2026-01-05', '2025/2026', 'Genap');
  // Only the status is set; the history is still expected to put him back into X-2 from this day.
  await on('2026-02-02', "update siswa set status = 'Aktif' where nis = 'kembali'");
  // Weak marks, which still bear the class in which they were given.
  await sql(`
    insert into nilai (id_sekolah, nis, kelas, mapel, jenis, skor, tahun_ajaran, semester)
      select 'A', nis, case nis when 'tukar 2' then 'X-2' else 'X-1' end, 'Fisika', 'UH 1', 40, '2025/2026', semester
      from siswa, unnest('{Ganjil,Genap}'::text[]) as semester where nis <> 'kembali' or semester = 'Genap';
    insert into log_dokumen_rapor (id_sekolah, nis_siswa, semester, tahun_ajaran, dicetak_pada)
      select id_sekolah, nis, semester, tahun_ajaran, case semester when 'Ganjil' then '2025-12-18' else '2026-06-18' end::date from nilai`);
});
afterAll(() => school.close());

/**
 * From nis to class. A missing child reads as undefined, which differs from null, a child who is
 * named without a class.
 */
type Known = Record<string, string | null | undefined>;
type Found = { nis: string; kelas: string | null }[];
/**
 * A nis that occurs twice keeps its last class, which folds a child on both the best and the
 * weakest list into one entry.
 */
const known = (found: Found): Known => Object.fromEntries(found.map(({ nis, kelas }) => [nis, kelas]));

/** Everybody who is asked who was where. */
const SOURCES: Record<string, (period: typeof GANJIL) => Promise<Known>> = {
  lists: async period => known((await (await school.as('sari')).rpc('anggota_kelas', period)).data!),
  'weak marks of a class': async period => {
    // The map of pass marks is empty, yet a score of 40 must still count as weak, or the children
    // would be missing from the answer.
    const asked = { ...period, p_kelas_arr: ['X-1', 'X-2'], p_kkm_map: {} };
    return known((await (await school.as('sari')).rpc('get_guru_tugas_kosong', asked)).data!);
  },
  'weak marks of the school': async period => {
    const client = await school.as('kepsek');
    const { data } = await client.rpc('get_cc_akademik_stats', { ...period, p_kkm_map: {} });
    return known((data as { radar_anomali: Found }).radar_anomali);
  },
  'best and weakest': async period => {
    const { data } = await (await school.as('kepsek')).rpc('sorotan_nilai', {
      ...period,
      p_tanggal: '2026-01-05',
    });
    return known(Object.values(data as Record<'teratas' | 'terbawah', Found>).flat());
  },
  'check of the cards': async ({ p_semester }) => {
    // Cards were logged from the marks, and 'kembali' has none in the first semester, so he has no
    // card there, as expected.
    const cards = await rows<{ id: string; nis: string }>(
      `select id_dokumen as id, nis_siswa as nis from log_dokumen_rapor where semester = '${p_semester}'`,
    );
    const checked = cards.map(async ({ id, nis }) => {
      const { data } = await school.anonymous().functions.invoke('validasi-dokumen', { body: { id } });
      // The cast only satisfies the type; a card of X-2 looks up Tono. By now the two teachers
      // have exchanged classes, so naming today's teacher would fail here.
      expect(data.isi.wali_nama).toBe(TEACHERS[data.kelas as 'X-1']);
      return { nis, kelas: data.kelas as string };
    });
    return known(await Promise.all(checked));
  },
  // Stays last among the sources, because it closes the semester itself. Placed earlier, it would
  // leave the sources after it with a closed semester even in the run that is meant to go on
  // without closing. Children without an entry are dropped and read as undefined.
  archive: async ({ p_semester }) => {
    await sql(`select layanan.tutup_periode('A', '2025/2026', '${p_semester}', 75, null, false, false)`);
    return known(
      await rows(`select nis, entri ->> 'kelas' as kelas
        from siswa, lateral (select arsip_akademik -> '2025-2026_${p_semester}' as entri) as arsip where entri is not null`),
    );
  },
};

it.each([
  ['closes its semesters in time', true],
  ['goes on without closing', false],
])('tells the same to all, also when the school %s', async (_, closes) => {
  // Before the cards of the second semester are printed, everybody has moved up.
  await on('2026-06-15', "update siswa set kelas = replace(kelas, 'X-', 'XI-')");
  // Closing happens after the move to XI, so the archive has to take the class from the history
  // and not from the student's current row. The 75 lies above the seeded score of 40.
  if (closes)
    await sql(`select layanan.tutup_periode('A', '2025/2026', semester, 75, null, false, false)
      from unnest('{Ganjil,Genap}'::text[]) as semester`);
  // Besides the new XI classes the teachers swap the X classes: Sari gets X-2 and Tono X-1.
  await on(
    '2026-07-13',
    "update akun set wali_kelas = case username when 'sari' then 'XI-2, X-2' else 'XI-1, X-1' end where wali_kelas is not null",
  );
  // From here on the only child now in X-1 is 'adik', who joins a day later and must not slip into
  // last year's answers.
  await choose('2026-07-13', '2026/2027', 'Ganjil');
  await on(
    '2026-07-14',
    "insert into siswa (id_sekolah, nis, nama, kelas) values ('A', 'adik', 'Adik', 'X-1')",
  );

  for (const [name, ask] of Object.entries(SOURCES)) {
    // Asked one after the other, since the archive source writes before it reads.
    const answers = [await ask(GANJIL), await ask(GENAP)];
    const found = CHILDREN.map(([nis]) => [nis, answers[0]![nis], answers[1]![nis]]);
    expect(found, name).toEqual(CHILDREN.map(child => [...child]));
    // The comparison above looks at the listed children alone, so a surplus child has to be ruled
    // out separately.
    expect(answers[1], name).not.toHaveProperty('adik');
  }
  const client = await school.as('sari');
  const { data } = await client.rpc('siswa_tercatat', { ...GENAP, p_kelas: ['X-1'] });
  // The three are 'tetap', 'tukar 2' and 'november', all with marks. Attendance was recorded on
  // 2025-08-04 only, in the other semester, hence 0.
  expect(data).toEqual([{ siswa: 3, dinilai: 3, dipresensi: 0 }]);
});

it('counts all prayers of a semester where the child is at its end, and names who never prayed', async () => {
  const client = await school.as('sari');
  const asked = { p_id_sekolah: 'A', p_mulai: '2025-07-01', p_sampai: '2025-12-31' };
  const found = async (p_kelas: string) =>
    (await client.rpc('rekap_sholat', { ...asked, p_kelas })).data!.map(
      ({ nis, harian }) => `${nis}: ${Object.keys(harian as object).length}`,
    );
  // One key in harian stands for one day with prayers. 'tukar 2' prayed while still in X-2 and is
  // counted here all the same; 'november' appears with an empty object instead of being left out.
  expect(await found('X-1')).toEqual(['november: 0', 'tetap: 1', 'tukar 2: 1']);
  // 'kembali' is missing because he was away on the last day of the range.
  expect(await found('X-2')).toEqual(['pindah: 1', 'tukar 1: 1']);
});

it('counts no prayer of the time before a child came, or when he was away', async () => {
  await sql(`update siswa set tgl_masuk = '2025-11-10' where nis = 'november';
    insert into log_sholat (id_sekolah, nis, kelas, tanggal, sesi, status)
      select 'A', nis, 'X-1', hari, 'Dhuhur', 'Hadir'
      from unnest('{tetap,tukar 1,tukar 2}'::text[]) as nis, unnest('{2025-08-04,2025-08-11,2025-11-10,2026-02-01,2026-02-02}'::text[]) as hari;
    insert into log_sholat (id_sekolah, nis, kelas, tanggal, sesi, status) values
      ('A', 'kembali', 'X-2', '2025-08-04', 'Dhuhur', 'Hadir'), ('A', 'kembali', 'X-2', '2026-02-02', 'Dhuhur', 'Hadir')`);
  const { data } = await (await school.as('sari')).rpc('rekap_sholat', { p_id_sekolah: 'A' });
  const counted = Object.fromEntries(data!.map(({ nis, dihitung }) => [nis, dihitung]));
  // Days are counted, not sessions: 2025-08-04 has both Dhuha and Dhuhur and counts once. 'pindah'
  // gets all five days although he prayed on one. 'kembali' loses 2025-11-10 and 2026-02-01 but
  // keeps 2025-08-11 and 2026-02-02, so the days of leaving and returning both count.
  expect(counted).toMatchObject({ tetap: 5, pindah: 5, kembali: 3 });
  const ofClass = await (await school.as('sari')).rpc('rekap_sholat', { p_id_sekolah: 'A', p_kelas: 'X-1' });
  // He came on 2025-11-10, which itself counts, together with the two days in February: 3.
  expect(ofClass.data!.find(({ nis }) => nis === 'november')).toMatchObject({ harian: {}, dihitung: 3 });
});

it('knows who joined a class after the others', async () => {
  const { data } = await (await school.as('sari')).rpc('masuk_kelas', { ...GANJIL, p_kelas: 'X-1' });
  // 'tetap' was there from the first day and is not named, nor is 'pindah', who had left X-1
  // before the semester ended.
  expect(data!.map(({ nis, sejak }) => `${nis} ${sejak}`).sort()).toEqual([
    'november 2025-11-10',
    'tukar 2 2025-09-01',
  ]);
});

it.each([
  ['2025-07-01', '2025-12-31', ['0000-01-01/2025-08-11', '2026-02-02/9999-12-31']],
  ['2026-02-02', '2026-06-30', undefined],
  [undefined, undefined, ['0000-01-01/2025-08-11', '2026-02-02/9999-12-31']],
])('tells from %s to %s who was away, and when he was here', async (p_mulai, p_sampai, masa) => {
  // Spreading undefined adds nothing, so in the third case the procedure is called without any
  // range.
  const asked = { p_id_sekolah: 'A', ...(p_mulai && { p_mulai, p_sampai }) };
  const { data } = await (await school.as('sari')).rpc('masa_siswa', asked);
  // Open ends are written as 0000-01-01 and 9999-12-31. From 2026-02-02 on he is back, so a range
  // that starts there finds nobody away.
  expect(data).toEqual(masa ? [{ nis: 'kembali', masa }] : []);
});

/**
 * One text per entry, such as '2025-07-14 X-2'. Where the class is null the day stands alone: the
 * child is away from then on.
 */
const history = async (nis = 'kembali') =>
  (
    await rows<{ catatan: string }>(
      `select to_char(sejak, 'YYYY-MM-DD') || coalesce(' ' || riwayat.kelas, '') as catatan
       from layanan.riwayat_siswa as riwayat join siswa on id = id_siswa where nis = '${nis}' order by sejak`,
    )
  ).map(({ catatan }) => catatan);

it('sets a mistaken day of leaving right, and takes none from an earlier leaving', async () => {
  const before = ['2025-07-14 X-2', '2025-08-11', '2026-02-02 X-2'];
  expect(await history()).toEqual(before);
  // No tgl_mutasi is given, so the leaving must take the day it was entered and not the 2025-08-11
  // of the first one.
  await on('2026-04-01', "update siswa set status = 'Pindah' where nis = 'kembali'");
  expect(await history()).toEqual([...before, '2026-04-01']);
  // The correction has to move the last entry; a second one beside it would fail the comparison.
  await sql("update siswa set tgl_mutasi = '2026-04-20' where nis = 'kembali'");
  expect(await history()).toEqual([...before, '2026-04-20']);
});

it('holds that a child who is taken back on the same day was never away', async () => {
  const before = await history('pindah');
  // Entered without moving the records back, so leaving and return both fall on today, whatever
  // day of leaving is given.
  const leave = (day: string) =>
    sql(`update siswa set status = 'Mutasi Keluar', tgl_mutasi = '${day}' where nis = 'pindah'`);
  await leave('2025-09-15');
  // The leaving lies before the move to X-2 on 2025-10-06, so that entry must vanish from the
  // history.
  expect(await history('pindah')).toEqual(['2025-07-14 X-1', '2025-09-15']);
  await leave('2025-11-10');
  // With a later day of leaving the hidden move has to come back, so it may not be lost for good
  // in the step before.
  expect(await history('pindah')).toEqual([...before, '2025-11-10']);
  await leave('2025-09-15');
  await sql("update siswa set status = 'Aktif' where nis = 'pindah'");
  expect(await history('pindah')).toEqual(before);
});

it('keeps cards and answers in the classes of their own semester after everybody has moved up', async () => {
  await on('2026-06-15', "update siswa set kelas = replace(kelas, 'X-', 'XI-')");
  // The loader takes its client from the mocked module, so it has to be set before the call.
  session.client = await school.as('kepsek');
  const students = [{ nis: 'pindah', nama: 'Pindah', kelas: 'XI-2' }];
  const user = { id_sekolah: 'A', nama: 'Siti', username: 'kepsek', role: 'kepsek' };
  const period = { selectedTahun: '2025/2026', selectedSemester: 'Genap', kurikulum: 'MERDEKA' };
  const { cards } = await loadRaporData({ ...period, students, user } as never);
  // The student is handed in with XI-2, his present class, while the card must show that of the
  // semester asked for.
  expect([cards[0]!.student.kelas, cards[0]!.waliKelasNama]).toEqual(['X-2', 'Tono']);
  await sql(`insert into absensi (id_sekolah, nis, kelas, mapel, tanggal, status)
    select 'A', nis, 'X-1', 'Fisika', (now() at time zone 'Asia/Jakarta')::date, 'Sakit' from siswa where nis in ('tetap', 'pindah')`);
  const client = await school.as('sari');
  // The three are 'tetap', 'tukar 2' and 'november'. The absence of 'pindah' was also written with
  // X-1, but he belongs to X-2 in this semester, so one child remains. Since the dot matches no
  // line break, Tetap must open the list.
  for (const [message, reply] of [
    ['Siapa yang butuh remedial?', /^3 siswa di kelas Anda/],
    ['Daftar siswa kelas saya', /^3 siswa di kelas X-1/],
    ['Siapa yang tidak hadir hari ini?', /^1 siswa .*\n- \*\*Tetap\*\* \(X-1\): Sakit/],
  ] as const) {
    const { data } = await client.functions.invoke('chat-nelo', { body: { message } });
    expect(data.reply).toMatch(reply);
  }
});
