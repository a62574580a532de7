/*
 * Runs the query functions of many modules against one seeded test database and compares their
 * answers wherever they describe the same fact: attendance days, means, student lists, teacher
 * presence, money. beforeAll starts the backend and plants awkward rows, such as a student who
 * changed class and marks from another semester. Each test begins with signIn, which puts that
 * user's client behind the mocked supabase import and empties the query cache, then fetches
 * through the shared queryClient. Several tests also write to the database and nothing here undoes
 * it, so expectations compare screens with each other rather than with fixed totals.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { queryClient } from '@/core/backend/queryClient';
import { dayKey, todayWib } from '@/core/lib/dates';
import { schoolClasses, studentCount } from '@/core/lib/kelasUtils';
import { activePeriod } from '@/core/lib/period';
import { isEnrolled } from '@/core/lib/students';
import type { SessionUser } from '@/core/session/sessionRecord';
import { classifyTeacherAttendance, isTeacher } from '@/executive/shared/teacherRadar';
import { alertFacts } from '@/finance/alerts/queries';
import { commandCenterAnalytics } from '@/finance/analytics/queries';
import { correct } from '@/finance/cashbook/mutations';
import { fetchBkuBulanan, loadBkuPage, NO_FILTER } from '@/finance/cashbook/queries';
import { isOwed, priceList, studentBills, sumOfRests } from '@/finance/cashier/bills';
import { todaysIncome } from '@/finance/cashier/counterQueries';
import { tagihanSiswa } from '@/finance/cashier/queries';
import { arrearsByClass } from '@/finance/cashier/radar/arrears';
import { tunggakanSekolah } from '@/finance/cashier/radar/queries';
import { loadRincianHarian } from '@/finance/cashier/tabungan/queries';
import { postedLines } from '@/finance/reports/flows';
import { getActiveKodeTahunAjaran } from '@/finance/shared/keuanganUtils';
import { snbpLive } from '@/grades/snbp/queries';
import { absentToday, classGenders, presenceOfToday, teacherCount } from '@/home/dashboards/admin/queries';
import { seringAbsen, teaching, tugasKosong } from '@/home/dashboards/guru/queries';
import { homeroomClassData, loadHomeroomClassData } from '@/homeroom/queries';
import { classRecap } from '@/lessons/rekap/queries';
import { eraportStats } from '@/reportcards/eraport/queries';
import { readAbsences } from '@/reportcards/periodReads';
import { studentHistory } from '@/reportcards/transkrip/queries';
import { transcriptPeriods } from '@/reportcards/transkrip/transcript';
import { classDirectory, studentDetail } from '@/students/portal/queries';
import { averageOf, countDays } from '@/students/portal/record';
import { monthRecords } from '@/teacher-attendance/rekap/recapQueries';
import { buildRecap } from '@/teacher-attendance/shared/recapRules';
import { staffDay } from '@/teacher-attendance/shared/staffDay';
import { seedSampleSchools } from '../supabase/seed/sampleSchools.ts';
import { type Client, startTestBackend, type TestBackend } from './harness.ts';

/** The same student, class, day or rupiah on the screens of several modules, each by its own way. */

const session = vi.hoisted(() => ({ client: null as unknown }));
// Vitest lifts this call above the imports, so the factory can reach the session holder only
// because vi.hoisted lifts that as well. A plain const would not be initialised yet.
vi.mock('@/core/backend/client', () => ({
  // A getter, not a value: the modules import supabase once, but each access here returns the
  // client of the latest signIn. Before the first signIn it is null.
  get supabase() {
    return session.client;
  },
}));
// Each key reads as absent, so code that looks into localStorage falls back to whatever it does
// without a stored value.
vi.stubGlobal('localStorage', { getItem: () => null });

/**
 * Taken once, so the seed, its key and the newcomer's leaving date agree even if midnight passes
 * during the run.
 */
const today = todayWib();
let school: TestBackend;
/** The last day of lessons: today may be a Sunday. */
let day: string;
/** Has come from a class that writes one subject otherwise, has left, and come back. */
let newcomer: string;

beforeAll(async () => {
  // The day is part of the key because the sample data is built around it: data prepared under
  // yesterday's key is not asked for today.
  school = await startTestBackend({
    prepare: { key: `small-${today}`, run: pg => seedSampleSchools(pg, { today, size: 'small' }) },
  });
  // An empty or null mapel is filtered out, so the row found belongs to a lesson. The latest by
  // created_at decides, not the latest tanggal.
  const { rows } = await school.db.pg.query<{ tanggal: string }>(
    "select tanggal from absensi where mapel <> '' order by created_at desc limit 1",
  );
  day = dayKey(rows[0]!.tanggal)!;
  // The join with nilai makes sure that he brings marks along from X-1; the lowest nis among those
  // with marks is taken. Class and departure are set in this statement, and the return follows in
  // one of its own, so both changes of status really happen one after the other.
  const { rows: moved } = await school.db.pg.query<{ nis: string }>(
    `update siswa set kelas = 'XI-IPA-1', status = 'Pindah', tgl_mutasi = $1 where id_sekolah = 'SMA_NUSANTARA' and nis = (
       select min(nis) from nilai join siswa using (id_sekolah, nis) where id_sekolah = 'SMA_NUSANTARA' and siswa.kelas = 'X-1')
     returning nis`,
    [today],
  );
  newcomer = moved[0]!.nis;
  await school.db.pg.exec(`update siswa set status = 'Aktif' where id_sekolah = 'SMA_NUSANTARA' and nis = '${newcomer}';
    -- In a semester's last days he would still belong to the former class.
    update layanan.riwayat_siswa set sejak = sejak - 40 where id_siswa = (
      select id from siswa where id_sekolah = 'SMA_NUSANTARA' and nis = '${newcomer}');
    update nilai set mapel = 'PPKn' where mapel = 'Pendidikan Pancasila' and nis = '${newcomer}'`);
  // The year's other semester has marks and days of its own, and so has another school's student of the same number.
  for (const [table, columns, own] of [
    ['nilai', 'nis, nama, kelas, mapel, jenis', { skor: '1' }],
    ['absensi', 'nis, nama, kelas, mapel, jam', { status: "'Alpha'", tanggal: "'2020-02-03'" }],
  ] as const) {
    // Names and values come from the same object, so they stay in step. For absensi they become
    // status,tanggal and 'Alpha','2020-02-03'; the values carry their own SQL quotes because they
    // are pasted into the statement.
    const [names, values] = [Object.keys(own).join(), Object.values(own).join()];
    // The join with config keeps to rows of the running period. What the first insert adds lies in
    // the other semester, so the second does not copy it again. A query that forgets to filter by
    // semester or school would now count extra Alpha days or have its mean pulled towards 1, and
    // the comparisons below would differ.
    await school.db.pg.exec(`
      insert into ${table} (id_sekolah, ${columns}, ${names}, tahun_ajaran, semester)
      select ${table}.id_sekolah, ${columns}, ${values}, tahun_ajaran, case semester when 'Ganjil' then 'Genap' else 'Ganjil' end
      from ${table} join config using (id_sekolah, tahun_ajaran, semester) where kelas = 'XI-IPA-1' on conflict do nothing;
      insert into ${table} (id_sekolah, ${columns}, ${names}, tahun_ajaran, semester)
      select 'SD_TUNAS_HARAPAN', ${columns}, ${values}, tahun_ajaran, semester
      from ${table} join config using (id_sekolah, tahun_ajaran, semester) where kelas = 'XI-IPA-1' on conflict do nothing`);
  }
});
afterAll(() => school.close());

/**
 * Makes a user the one on whose behalf all following queries run. The profile is read straight
 * from the database, joined with config, so year and semester are those of the user's school; the
 * username has to exist there.
 */
async function signIn(username: string): Promise<SessionUser & { client: Client }> {
  const client = await school.as(username);
  session.client = client;
  // Answers cached for the previous user, or before a test changed rows, must not be served to
  // this one.
  queryClient.clear();
  const { rows } = await school.db.pg.query<SessionUser>(
    `select username, nama, role, akun.id_sekolah, wali_kelas, tahun_ajaran, semester
     from akun join config using (id_sekolah) where username = $1`,
    [username],
  );
  return { ...rows[0]!, client };
}

/**
 * Gives 0 for an empty list, so a day without entries compares as zero.
 */
const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

test('a student has the same days and the same mean in recap, homeroom room, portal and report card', async () => {
  const { id_sekolah, tahun_ajaran, semester } = await signIn('akademik');
  const kelas = 'XI-IPA-1';
  const period = activePeriod({ tahun_ajaran, semester });
  const idSekolah = id_sekolah;
  const scope = { idSekolah, tahunAjaran: tahun_ajaran, semester, kelas };
  // No subject, permission or start date narrows the recap; otherwise it could not be compared
  // with the homeroom room, which is given no such limits.
  const everything = { mapel: 'Semua', allowed: null, since: null };
  const recap = await queryClient.fetchQuery(classRecap({ id_sekolah, kelas, ...period, ...everything }));
  // Called outside a component, so the select step that a hook would apply is run by hand on the
  // loaded data.
  const room = homeroomClassData(scope, {}).select!(await loadHomeroomClassData(scope)).aggregated;
  const nis = recap.map(student => student.nis);
  const absences = await readAbsences(scope, nis);
  // One object for report cards, ranking and transcripts: with different weights or curricula
  // their means could differ for a good reason.
  const grading = { kurikulum: 'MERDEKA', bobotConfig: null, kkmMap: {} } as const;
  const cards = (await queryClient.fetchQuery(eraportStats({ ...scope, ...grading }))).detailSiswa;
  const homeroom = { isLeader: false, mayImport: false, classes: [scope.kelas] };
  const ranking = await queryClient.fetchQuery(snbpLive(id_sekolah, homeroom, nis, grading));
  // Promise.all keeps the order of nis, which is the order of recap, so the loop below can find a
  // student's transcript by index.
  const transcripts = await Promise.all(
    nis.map(async each => {
      const { live, archive } = await queryClient.fetchQuery(studentHistory(id_sekolah, each, grading));
      return transcriptPeriods(live, archive, kelas);
    }),
  );

  // Guards the loop: with an empty recap it would run no expectation and the test would pass. The
  // next line makes sure that the hardest case is among those compared.
  expect(nis.length).toBeGreaterThan(5);
  expect(nis).toContain(newcomer);
  for (const [at, student] of recap.entries()) {
    const { Hadir, Terlambat, Sakit, Izin, Alpha } = student.counts;
    const inRoom = room.find(other => other.nis === student.nis)!;
    expect(inRoom.counts).toEqual(student.counts);
    // The recap leaves out what only a former class was tested in.
    if (student.nis !== newcomer) expect(inRoom.rataNilai).toBeCloseTo(student.rataNilai);

    // Nothing is noted, and nobody graded, when a semester begins.
    const { terlambatHari = Terlambat, sakit = 0, izin = 0, alpha = 0 } = absences.get(student.nis) ?? {};
    // The defaults differ on purpose. Without an entry, Sakit, Izin and Alpha must be 0 in the
    // recap too, whereas a missing terlambatHari takes over the recap's own number and so compares
    // nothing.
    expect([terlambatHari, sakit, izin, alpha]).toEqual([Terlambat, Sakit, Izin, Alpha]);

    const portal = await queryClient.fetchQuery(studentDetail(id_sekolah, student.nis, period));
    const days = (['Hadir', 'Terlambat'] as const).map(status => countDays(portal.absensi, status));
    expect(days).toEqual([Hadir, Terlambat]);
    // No marks give no average in the portal, while the homeroom room shows a number; 0 stands for
    // both. By default toBeCloseTo accepts a difference below 0.005.
    expect(averageOf(portal.nilai) ?? 0).toBeCloseTo(inRoom.rataNilai);

    const final = ranking.get(student.nis)?.find(row => row.semester === semester);
    // With 0 digits a difference below 0.5 passes, so a card rounded to 84 agrees with a ranking
    // of 83.6. The transcript gets the same tolerance below.
    expect(cards.find(other => other.nis === student.nis)!.rataRata).toBeCloseTo(final?.rata_rata ?? 0, 0);
    const ofTranscript = transcripts[at]!.find(
      row => row.raw_ta === tahun_ajaran && row.raw_sem === semester,
    );
    expect(ofTranscript?.rataRata ?? 0).toBeCloseTo(final?.rata_rata ?? 0, 0);
  }
});

test('every list and dashboard has the same students, also after one has left or lacks a sex', async () => {
  const user = await signIn('akademik');
  const { id_sekolah } = user;
  const kelas = 'XI-IPA-1';
  // Numbers the class by nis: the first has graduated, the second has moved away, the third has no
  // sex. The rest keep their values. This runs before the first fetch, so all lists see the
  // changed class.
  await school.db.pg.query(
    `update siswa set status = case urut when 1 then 'Lulus' when 2 then 'Pindah' else status end,
       jk = case urut when 3 then null else jk end
     from (select id as dia, row_number() over (order by nis) as urut from siswa where id_sekolah = $1 and kelas = $2) as daftar
     where id = dia`,
    [id_sekolah, kelas],
  );
  const period = { tahun_ajaran: user.tahun_ajaran, semester: user.semester };
  const scope = { idSekolah: id_sekolah, tahunAjaran: user.tahun_ajaran, semester: user.semester, kelas };
  const recap = classRecap({ id_sekolah, kelas, ...period, mapel: 'Semua', allowed: null, since: null });
  const lists = [
    (await queryClient.fetchQuery(classDirectory(id_sekolah, kelas, activePeriod(user)))).length,
    (await queryClient.fetchQuery(recap)).length,
    (await loadHomeroomClassData(scope)).students.length,
  ];
  // A set keeps equal numbers once: 28, 28 and 28 leave size 1, while 28, 28 and 26 leave 2.
  // Lengths are compared, not names.
  expect(new Set(lists).size).toBe(1);
  const classes = await queryClient.fetchQuery(schoolClasses(id_sekolah));
  const inClasses = await Promise.all(
    classes.map(name => queryClient.fetchQuery(classDirectory(id_sekolah, name, activePeriod(user)))),
  );
  // The directories may also list pupils who have left, so these are filtered out before the sum
  // over all classes is held against the school's count.
  expect(await queryClient.fetchQuery(studentCount(id_sekolah))).toBe(
    inClasses.flat().filter(({ status }) => isEnrolled(status)).length,
  );
  // Compares order as well as names, so a class without a known sex for somebody may neither
  // vanish nor move.
  expect((await queryClient.fetchQuery(classGenders(user))).map(({ name }) => name)).toEqual(classes);
});

test('whoever came late was there', async () => {
  const user = await signIn('akademik');
  // Gives all rows of one student on that day the same status, then reads the dashboard anew. The
  // subquery picks the same lowest nis in both calls, so the second changes what the first has
  // set.
  const markedAs = async (status: string) => {
    await school.db.pg.query(
      `update absensi set status = $1 where id_sekolah = $2 and layanan.hari(tanggal) = $3
       and nis = (select min(nis) from absensi where id_sekolah = $2 and layanan.hari(tanggal) = $3)`,
      [status, user.id_sekolah, day],
    );
    // The rows were changed behind the query client's back; without this the second call could get
    // the numbers of the first.
    queryClient.clear();
    const { hadir, absen } = await queryClient.fetchQuery(presenceOfToday(user, day));
    expect(await queryClient.fetchQuery(absentToday(user, day))).toHaveLength(absen);
    return [hadir, absen];
  };
  const [hadir, absen] = await markedAs('Alpha');
  // The one student crosses over: 40 present and 3 absent with Alpha must become 41 and 2 with
  // Terlambat.
  expect(await markedAs('Terlambat')).toEqual([hadir! + 1, absen! - 1]);
});

test.each(['kasir', 'bendahara', 'sarpras'])('%s has a home page that tells of no child', async username => {
  const user = await signIn(username);
  const taught = await queryClient.fetchQuery(teaching(user));
  // Both lists are asked with what teaching returned for this user, as they build on it, and have
  // to come out empty instead of falling back to other people's classes.
  expect(await queryClient.fetchQuery(tugasKosong(user, taught))).toEqual([]);
  expect(await queryClient.fetchQuery(seringAbsen(user, taught))).toEqual([]);
});

test('as many teachers are present for the principal as in the month’s recap', async () => {
  const user = await signIn('akademik');
  const { data: accounts } = await user.client
    .from('akun')
    .select('username,nama,role')
    .eq('id_sekolah', user.id_sekolah);
  // The same isTeacher rule picks the people for the count and for the classification; a missing
  // name becomes an empty string, since a string is expected.
  const teachers = accounts!.filter(isTeacher).map(({ username, nama }) => ({ username, nama: nama ?? '' }));
  expect(await queryClient.fetchQuery(teacherCount(user))).toBe(teachers.length);
  const rows = await queryClient.fetchQuery(staffDay(user.id_sekolah, day));
  const { hadir, terlambat } = classifyTeacherAttendance(rows, teachers);
  const month = day.slice(0, 7);
  const records = await queryClient.fetchQuery(monthRecords(user.id_sekolah, month));
  // The month's attendance is cut down to the one day while the other records stay whole, so each
  // sum over the recap is a head count for that day.
  const onDay = { ...records, attendance: records.attendance.filter(row => row.tanggal.startsWith(day)) };
  const recap = buildRecap(onDay, month, 'tetap', day).teachers;
  expect([sum(recap.map(row => row.hadirTepat)), sum(recap.map(row => row.telat))]).toEqual([
    hadir.length,
    terlambat.length,
  ]);
});

test('money is the same at the counter, in the radar, in the books and for the treasurer', async () => {
  const { id_sekolah, client } = await signIn('bendahara');
  const kode = getActiveKodeTahunAjaran();
  const { rows: paid } = await school.db.pg.query<{ nis: string } & Parameters<typeof correct>[1]>(
    `select nis, id_trx, sumber_dana, masuk::int, keluar::int from v_bku join siswa using (id_sekolah, nis)
     where id_sekolah = $1 and v_bku.kategori = 'SPP' and layanan.terdaftar(status) order by waktu desc limit 1`,
    [id_sekolah],
  );
  // Takes back the latest SPP payment of an enrolled student, so his bill is open again and all
  // the screens below have to leave this payment out.
  await correct(id_sekolah, paid[0]!, 'Salah siswa');
  // A card that lacks a payment is raised from all that the student has paid: not from what went back.
  await school.db.pg.query(
    `insert into log_transaksi (id_sekolah, nis, tahun_ajaran, waktu, kategori, bulan_keterangan, nominal_masuk)
     select id_sekolah, nis, tahun_ajaran, waktu, kategori, bulan_keterangan, 1000 from log_transaksi where 'SPP_' || id_transaksi = $1`,
    [paid[0]!.id_trx],
  );
  const debtors = await queryClient.fetchQuery(tunggakanSekolah(id_sekolah, kode, () => undefined));
  const fees = arrearsByClass(debtors, 'spp').filter(({ count }) => count > 0);
  // Cards are brought up to date some time after the payment, so this asks again until none is
  // behind. Asking for tunggakan_spp earlier could compare old totals.
  await vi.waitFor(async () =>
    expect((await client.rpc('kartu_tertinggal', { p_id_sekolah: id_sekolah })).data).toEqual([]),
  );
  const { data: owed } = await client.rpc('tunggakan_spp', { p_id_sekolah: id_sekolah });
  // Maps compare by class whatever the order of rows. Classes with no debtor were dropped from
  // fees above, as the database's list does not show them.
  expect(new Map(owed!.map(({ kelas, nominal }) => [kelas, nominal]))).toEqual(
    new Map(fees.map(({ kelas, total }) => [kelas, total])),
  );
  // He must be among the debtors, because his payment went back. He is put first in the loop, so
  // he is checked even when he is not in the first twenty.
  const repaid = debtors.find(({ nis }) => nis === paid[0]!.nis)!;
  for (const student of [repaid, ...debtors.slice(0, 20)]) {
    const { categories, cards, payer } = await queryClient.fetchQuery(
      tagihanSiswa(id_sekolah, student, kode),
    );
    const { months, others, arrears } = studentBills(priceList(categories), cards, payer, kode);
    const due = sumOfRests([...months, ...others, ...arrears].filter(isOwed));
    expect(due).toBe(sumOfRests(student.owed));
  }

  const book = await queryClient.fetchQuery(loadBkuPage(id_sekolah, 'BKU', NO_FILTER, 1));
  // The balance in the alerts is income less spending of the unfiltered book: 900 in and 250 out
  // give 650.
  expect((await queryClient.fetchQuery(alertFacts(id_sekolah))).balance).toBe(book.masuk - book.keluar);
  const month = postedLines(await queryClient.fetchQuery(fetchBkuBulanan(id_sekolah, day.slice(0, 7))));
  const { monthlyData } = await queryClient.fetchQuery(
    commandCenterAnalytics(id_sekolah, Number(day.slice(0, 4))),
  );
  // Months are counted from 0 here: a day in March has '03' at these positions, which gives index
  // 2.
  expect(monthlyData[Number(day.slice(5, 7)) - 1]!.masuk).toBe(sum(month.map(({ masuk }) => masuk)));

  // A withdrawal on the same day. The expected income below adds setor alone, so it fails if these
  // 5000 are subtracted.
  await school.db.pg.query(
    `insert into log_tabungan (id_sekolah, nis, jenis, nominal, created_at) values ($1, $2, 'TARIK', 5000, $3)`,
    [id_sekolah, repaid.nis, `${day}T09:00:00+07:00`],
  );
  const [saved] = await queryClient.fetchQuery(loadRincianHarian(id_sekolah, day, day));
  // Nothing of what went back came in today, also if it was paid this morning.
  const bills = month.filter(
    ({ id_trx, waktu }) =>
      id_trx.startsWith('SPP_') && id_trx !== paid[0]!.id_trx && todayWib(new Date(waktu)) === day,
  );
  const { income } = await queryClient.fetchQuery(todaysIncome(id_sekolah, day));
  // Income of the day is savings paid in plus SPP payments: 20000 saved and 150000 in fees give
  // 170000, whatever was withdrawn.
  expect(income).toBe(saved!.setor + sum(bills.map(({ masuk }) => masuk)));
});
