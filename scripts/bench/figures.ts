/** Figures of a whole school: how many requests a screen needs for them, how long it waits and how much it loads. */
import { READING, supabaseFetchAll } from '../../src/core/backend/paged.ts';
import { addDays, todayWib } from '../../src/core/lib/dates.ts';
import { print } from './tools/lines.ts';
import { SCHOOL, withSchool } from './tools/school.ts';

await withSchool('large', async ({ db, as }) => {
  const [principal, counsellor] = [await as('kepsek'), await as('bk')];
  // The class and semester with the most attendance rows, which need not be the one with the most
  // students. Its students are listed once each. Without any attendance there is no first row, and
  // reading it below fails.
  const { rows } = await db.pg.query<{
    tahun_ajaran: string;
    semester: string;
    kelas: string;
    nis: string[];
  }>(
    `select tahun_ajaran, semester, kelas, array_agg(distinct nis) as nis from absensi
     where id_sekolah = $1 group by 1, 2, 3 order by count(*) desc limit 1`,
    [SCHOOL],
  );
  const { tahun_ajaran, semester, kelas, nis } = rows[0]!;
  const school = { p_id_sekolah: SCHOOL };
  const period = { ...school, p_tahun_ajaran: tahun_ajaran, p_semester: semester };
  const today = todayWib();

  // The requests are worked out from the rows, not observed: 2,300 rows count as 3, and exactly
  // 1,000 as 2, because a full page doesn't tell that it was the last. An answer that is no list
  // counts as one. The clock stops before the answer is turned into text for its size.
  async function take(name: string, work: () => PromiseLike<{ data: unknown; error: unknown }>) {
    const start = performance.now();
    const { data, error } = await work();
    if (error) throw error;
    const took = performance.now() - start;
    const requests = Array.isArray(data) ? Math.floor(data.length / 1000) + 1 : 1;
    print(name, [requests, 'requests'], [took, 'ms'], [JSON.stringify(data).length / 1000, 'KB']);
  }

  // A month in which every student came to all three prayers.
  await db.pg.query(
    `insert into log_sholat (id_sekolah, nis, nama_siswa, kelas, tanggal, sesi, status)
     select id_sekolah, nis, nama, kelas, to_char($2::date - day, 'YYYY-MM-DD'), sesi, 'Hadir'
     from siswa, generate_series(0, 25) day, unnest('{Dhuha,Dhuhur,Ashar}'::text[]) sesi
     where id_sekolah = $1 and status = 'Aktif' on conflict do nothing`,
    [SCHOOL, today],
  );
  // The insert above can add 26 days of three prayers for each active student, 78 rows apiece.
  // Fresh statistics let the database plan the report for the table as it now is.
  await db.pg.exec('analyze log_sholat');

  // The series above counts from 0 to 25 with both ends included, so its earliest day is today
  // minus 25, the same as this start.
  const month = { ...school, p_mulai: addDays(today, -25) };
  const ofClass = `of ${kelas}, ${nis.length} students`;
  await take('school years to choose from', () => principal.rpc('tahun_ajaran_sekolah', school, READING));
  await take('classes to choose from', () => principal.rpc('kelas_sekolah', school, READING));
  await take('admission ranking', () => supabaseFetchAll(principal.rpc('jumlah_nilai', school, READING)));
  await take('worship report of a month', () =>
    supabaseFetchAll(principal.rpc('rekap_sholat', month, READING)),
  );
  // The same function serves this and the next measurement: here the students are named one by
  // one, there only their class is given.
  await take(`report cards ${ofClass}`, () =>
    principal.rpc('presensi_harian', { ...period, p_nis: nis }, READING),
  );
  await take(`recap of a semester ${ofClass}`, () =>
    principal.rpc('presensi_harian', { ...period, p_kelas: kelas }, READING),
  );
  // The one figure here that is asked for with the counsellor's session; the others use the
  // principal's.
  await take('discipline rankings', () =>
    supabaseFetchAll(counsellor.rpc('peringkat_tatib', school, READING)),
  );
  await take('best and weakest students', () =>
    principal.rpc('sorotan_nilai', { ...period, p_tanggal: today }, READING),
  );
  await take('academic standing', () =>
    principal.rpc('get_cc_akademik_stats', { ...period, p_kkm_map: { default: 75 } }),
  );
  await take('homework counters', () => principal.rpc('jumlah_tugas', school, READING));
});
process.exit(0);
