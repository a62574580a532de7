/**
 * What the local backend carries: `npm run bench -- 1500 250` for a school of 1,500 students and 250 days of lesson
 * attendance. Prints; judges nothing.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { todayWib } from '../src/core/lib/dates.ts';
import { seedSampleSchools } from '../supabase/seed/sampleSchools.ts';
import { startTestBackend } from '../tests/harness.ts';

const [students = 1500, days = 20] = process.argv.slice(2).map(Number);
const LESSONS_A_DAY = 5;
const SCHOOL = 'SMA_NUSANTARA';

const dataDir = await mkdtemp(join(tmpdir(), 'tavinelo-bench-'));
const today = todayWib();
const options = { dataDir, port: 0, prepare: { key: 'bench', run: seed } };

async function seed(pg: Parameters<typeof seedSampleSchools>[0]) {
  await seedSampleSchools(pg, { today, size: 'small' });
  await pg.query(
    `insert into siswa (id_sekolah, nis, nama, kelas)
     select $1, 'B' || n, 'Siswa ' || n, 'B-' || (n / 30) from generate_series(0, $2::int - 1) n`,
    [SCHOOL, students],
  );
  for (let day = 0; day < days; day++) {
    await pg.query(
      `insert into absensi (id_sekolah, id, nis, nama, kelas, mapel, tanggal, jam, status, tahun_ajaran, semester)
       select $1, 'ABS_B' || $3 || '_' || n || '_' || lesson, 'B' || n, 'Siswa ' || n, 'B-' || (n / 30), 'Mapel ' || lesson,
         to_char(current_date - 1 - $3::int, 'DD/MM/YYYY'), '07.05', case when n % 17 = 0 then 'Sakit' else 'Hadir' end, '2026/2027', 'Ganjil'
       from generate_series(0, $2::int - 1) n, generate_series(1, $4::int) lesson`,
      [SCHOOL, students, day, LESSONS_A_DAY],
    );
  }
  await pg.exec('analyze');
}

async function timed<T>(name: string, work: () => Promise<T>): Promise<T> {
  const start = performance.now();
  const result = await work();
  console.log(`${name.padEnd(44)} ${(performance.now() - start).toFixed(0).padStart(8)} ms`);
  return result;
}

async function rate(name: string, seconds: number, work: (turn: number) => PromiseLike<{ error: unknown }>) {
  const end = performance.now() + seconds * 1000;
  let turns = 0;
  while (performance.now() < end) {
    const { error } = await work(turns++);
    if (error) throw error;
  }
  console.log(`${name.padEnd(44)} ${(turns / seconds).toFixed(0).padStart(8)} / s`);
}

console.log(
  `${students} siswa, ${(students * days * LESSONS_A_DAY).toLocaleString('id-ID')} baris absensi\n`,
);
try {
  const made = await timed('make the school', () => startTestBackend(options));
  await made.close();
  const school = await timed('start with it', () => startTestBackend(options));
  const teacher = await school.as('guru');
  const lesson = (id: string) => ({
    id,
    id_sekolah: SCHOOL,
    nis: id,
    kelas: 'B-1',
    mapel: 'Uji',
    tanggal: today,
    status: 'Hadir',
  });

  await rate('read a class of 30', 3, turn =>
    teacher
      .from('siswa')
      .select('nis,nama,kelas')
      .eq('id_sekolah', SCHOOL)
      .eq('kelas', `B-${turn % 40}`)
      .order('nama'),
  );
  await rate('read a student’s attendance', 3, turn =>
    teacher
      .from('absensi')
      .select('tanggal,status')
      .eq('id_sekolah', SCHOOL)
      .eq('nis', `B${turn % students}`)
      .limit(200),
  );
  await rate('insert one row', 3, turn => teacher.from('absensi').insert(lesson(`ABS_ONE_${turn}`)));
  await timed('save one class’s attendance (32 rows)', async () => {
    const rows = Array.from({ length: 32 }, (_, at) => lesson(`ABS_CLASS_${at}`));
    const { error } = await teacher.from('absensi').insert(rows);
    if (error) throw error;
  });
  const memory = process.memoryUsage();
  console.log(
    `${'memory'.padEnd(44)} ${Math.round(memory.rss / 1e6)
      .toString()
      .padStart(8)} MB`,
  );
  await school.close();
} finally {
  await rm(dataDir, { recursive: true, force: true });
}
process.exit(0);
