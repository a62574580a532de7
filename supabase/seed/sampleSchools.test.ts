/*
 * Checks what the seeded schools must hold to: timetables without clashes, semesters cut at the
 * right dates, an archive that agrees with attendance, repeatable data, working sign-ins and a
 * top-up that spares existing rows. The timetable and semester tests call the planning functions
 * directly, and the archive test opens a database of its own. The others share one small seeded
 * database and depend on file order: the repeat test compares untouched data with a new seeding,
 * so the top-up test, which edits rows, has to come after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Database, openDatabase } from '../../backend/database.ts';
import { semestersBefore, yearOf } from './clock.ts';
import { staffOf } from './people.ts';
import { SAMPLE_ACCOUNTS, seedSampleSchools, topUpSampleSchools } from './sampleSchools.ts';
import { openOn, samplePlans } from './schools.ts';
import { assignTeachers, timetableRows } from './timetable.ts';

const TODAY = '2026-11-10';

let db: Database;
beforeAll(async () => {
  db = await openDatabase();
  await seed(db.pg);
});
afterAll(() => db.close());

/**
 * With no time given, the small size stops at 10:30 on TODAY, which is also where the top-up test
 * resumes.
 */
const seed = (pg: Database['pg']) => seedSampleSchools(pg, { today: TODAY, size: 'small' });

const rows = async <T>(sql: string, ...values: unknown[]) => (await db.pg.query<T>(sql, values)).rows;

const PLANS = samplePlans('full');
const LARGE = samplePlans('large')[0]!;

test.each([...PLANS, openOn('Minggu', PLANS[0]!), LARGE])(
  '$nama: nobody is in two lessons at once',
  school => {
    const lessons = assignTeachers(school, staffOf(school));
    const slots = timetableRows(school, lessons, yearOf('2026/2027')).jadwal_master!;
    // Each slot yields two keys, one for its class and one for its teacher, so 10 slots must give
    // 20 different keys; a class or teacher booked twice in the same period makes the set smaller.
    const places = slots.flatMap(slot => {
      const when = `${slot.semester} ${slot.hari} ${slot.jam_ke}`;
      return [`${when} ${slot.kelas}`, `${when} ${slot.username_guru}`];
    });
    expect(new Set(places).size).toBe(places.length);
    // Weekly periods over all classes and subjects. The year has two semesters, so 80 periods must
    // become 160 slots; this catches a lesson that was dropped instead of placed.
    const hours = school.kelas
      .flatMap(kelas => Object.values(kelas.mapel))
      .reduce((sum, count) => sum + count);
    expect(slots).toHaveLength(2 * hours);
  },
);

// Each case gives the day, how many days to look back and the expected spans. Looking back 21 days
// from 10 November starts on 20 October, in mid-semester, while 365 days from 1 January 2027 lands
// before the semester's start and is moved up to 5 January.
test.each([
  // On the first day of a semester six weeks of it lie behind the school already.
  [
    '2027-01-01',
    365,
    ['Genap 2026-01-05 2026-06-19', 'Ganjil 2026-07-13 2026-11-13', 'Genap 2026-11-20 2027-01-01'],
  ],
  [
    '2026-11-10',
    365,
    ['Ganjil 2025-11-10 2025-12-19', 'Genap 2026-01-05 2026-06-19', 'Ganjil 2026-07-13 2026-11-10'],
  ],
  ['2026-11-10', 21, ['Ganjil 2026-10-20 2026-11-10']],
])('on %s the last %i days belong to these semesters', (today, days, expected) => {
  const found = semestersBefore(today, days);
  expect(found.map(({ period, from, until }) => `${period.semester} ${from} ${until}`)).toEqual(expected);
});

test('a year back, students sat in other classes, and their archive agrees with the rolls', async () => {
  const past = await openDatabase();
  // Going back 230 days from TODAY reaches 25 March 2026, inside the previous school year, so the
  // plan spans a closed semester and a move to the next class.
  const plan = {
    ...LARGE,
    kelas: LARGE.kelas.filter(({ nama }) => ['X-1', 'XI-IPA-1', 'XII-IPA-1'].includes(nama)),
    staf: PLANS[0]!.staf,
    siswaPerKelas: 4,
    hari: 230,
  };
  await seedSampleSchools(past.pg, { today: TODAY, plans: [plan] });
  // `hari` folds a student's attendance rows into one per day, which counts as sick only if every
  // row says Sakit. The number of such days must equal the sum of the archived sick counts.
  const { rows: found } = await past.pg.query(
    `with siswa as (select nis, kelas, arsip_akademik->'2025-2026_Genap' as lalu from siswa),
       hari as (
         select nis, min(kelas) as kelas, tanggal, bool_and(status = 'Sakit') as sakit from absensi
         where tahun_ajaran = '2025/2026' and semester = 'Genap' group by nis, tanggal)
     select lalu->>'kelas' as lalu, siswa.kelas as kini, count(distinct nis)::int as siswa,
       bool_and(hari.kelas = lalu->>'kelas') as cocok,
       count(*) filter (where sakit) = (select sum((s.lalu->'absensi'->'sakit')::int) from siswa s where s.kelas = siswa.kelas) as sakit
     from hari join siswa using (nis) group by 1, 2 order by 1`,
  );
  expect(found).toEqual([
    { lalu: 'X-1', kini: 'XI-IPA-1', siswa: 4, cocok: true, sakit: true },
    { lalu: 'XI-IPA-1', kini: 'XII-IPA-1', siswa: 4, cocok: true, sakit: true },
    { lalu: 'XII-IPA-1', kini: 'Lulus', siswa: 4, cocok: true, sakit: true },
  ]);
  await past.close();
});

/**
 * Whole rows are compared, ids included; the ordering inside each aggregate keeps storage order
 * from mattering.
 */
const SNAPSHOT = `select (select jsonb_agg(s order by s.id) from siswa s) as siswa,
  (select jsonb_agg(a order by a.id_sekolah, a.id) from absensi a) as absensi,
  (select jsonb_agg(n order by n.id_sekolah, n.id) from nilai n) as nilai`;

test('the same day gives the same schools', async () => {
  const first = await rows(SNAPSHOT);
  const [tables] = await rows<{ names: string }>(
    `select string_agg(quote_ident(tablename), ', ') as names from pg_tables where schemaname = 'public'`,
  );
  // Seeding creates the `contoh` schema without checking for it, so it would fail if the schema
  // were still there.
  await db.pg.exec(`truncate ${tables!.names}, auth.users cascade; drop schema contoh cascade`);
  await seed(db.pg);
  expect(await rows(SNAPSHOT)).toEqual(first);
});

test('every sample account signs in with its password and has the rights of its roles', async () => {
  const accounts = await rows<{ username: string; auth_id: string; hash: string; role: string }>(
    `select username, auth_id, encrypted_password as hash, role from akun join auth.users u on u.id = auth_id`,
  );
  const rolesOf = async (username: string) => {
    const account = accounts.find(found => found.username === username);
    const claims = { sub: account?.auth_id, role: 'authenticated' };
    const answer = await db.as({ role: 'authenticated', claims }, tx =>
      tx.query<{ peran: string[] }>('select akses.peran() as peran'),
    );
    return answer.rows[0]!.peran;
  };
  const found = new Set<string>();
  for (const { username, password, peran } of SAMPLE_ACCOUNTS) {
    const roles = await rolesOf(username);
    expect(new Set(roles), username).toEqual(new Set(peran.split(', ')));
    for (const role of roles) found.add(role);
    const hash = accounts.find(account => account.username === username)!.hash;
    // crypt reads the salt from the stored hash, so the right password reproduces that same hash.
    const [check] = await rows<{ ok: boolean }>('select extensions.crypt($1, $2) = $2 as ok', password, hash);
    expect(check, username).toEqual({ ok: true });
  }
  expect(await rolesOf('nonaktif')).toEqual([]);
  // Roles gathered from all the accounts must cover this whole list, so a role that no sample
  // account holds fails here.
  expect([...found].sort()).toEqual(
    [
      ...['system_owner', 'super_admin', 'kepala_sekolah', 'admin_akademik', 'admin_tu', 'staf_tu'],
      ...[
        'admin_keuangan',
        'kasir',
        'guru',
        'wali_kelas',
        'guru_piket',
        'guru_bk',
        'tatib',
        'sarpras',
        'siswa',
      ],
    ].sort(),
  );
});

test('a later start adds the days between and leaves what people did', async () => {
  const mine = ['SMA_NUSANTARA', 'X-1', 'Matematika', '11/11/2026'];
  await rows(
    `insert into absensi (id_sekolah, kelas, mapel, tanggal, id, status) values ($1, $2, $3, $4, 'mine', 'Izin')`,
    ...mine,
  );
  // This day lies before the stored mark of 10 November 10:30, so the top-up must not fill it
  // again; 09/11 is therefore absent from the dates expected below.
  await rows(`delete from absensi where id_sekolah = 'SMA_NUSANTARA' and tanggal = '09/11/2026'`);
  const before = await rows('select * from absensi order by id_sekolah, id');

  await topUpSampleSchools(db.pg, { today: '2026-11-12', time: '15:00' });

  const after = await rows<{ id: string }>('select * from absensi order by id_sekolah, id');
  // Every earlier row must still be there unchanged, while added rows are allowed.
  expect(after).toEqual(expect.arrayContaining(before));
  const lessons = await rows<{ tanggal: string }>(
    `select tanggal, count(distinct mapel)::int as mapel from absensi
     where id_sekolah = 'SMA_NUSANTARA' and kelas = 'XI-IPA-1' and mapel is not null group by 1 order by 1 desc`,
  );
  expect(lessons.map(({ tanggal }) => tanggal)).toEqual([
    ...['12/11/2026', '11/11/2026', '10/11/2026', '08/11/2026', '07/11/2026', '06/11/2026'],
  ]);
  const ofMine = 'id_sekolah = $1 and kelas = $2 and mapel = $3 and tanggal = $4';
  expect(await rows(`select id from absensi where ${ofMine}`, ...mine)).toEqual([{ id: 'mine' }]);
  const [staff] = await rows(
    `select count(distinct tanggal)::int as days from absensi_guru where tanggal > $1`,
    TODAY,
  );
  expect(staff).toEqual({ days: 2 });

  // The mark already stands at this very time, so the second call returns before writing anything.
  await topUpSampleSchools(db.pg, { today: '2026-11-12', time: '15:00' });
  expect(await rows('select count(*)::int from absensi')).toEqual([{ count: after.length }]);
});
