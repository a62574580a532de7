/** What the local backend carries in a school of 1,500 students with a year behind it. Prints; judges nothing. */
import { slashDate } from '../../src/core/lib/dates.ts';
import { print, rate } from './tools/lines.ts';
import { SCHOOL, withSchool } from './tools/school.ts';

await withSchool('large', async school => {
  const { rows: students } = await school.db.pg.query<{ nis: string; nama: string; kelas: string }>(
    "select nis, nama, kelas from siswa where id_sekolah = $1 and status = 'Aktif' order by kelas, nis",
    [SCHOOL],
  );
  // A set keeps the order in which values first appear, so the classes stay sorted as the query
  // returned them.
  const classes = [...new Set(students.map(({ kelas }) => kelas))];
  const { rows: counts } = await school.db.pg.query<{ absensi: number }>(
    'select count(*)::int as absensi from absensi',
  );
  console.log(`${students.length} students, ${classes.length} classes, ${counts[0]!.absensi} marks\n`);
  const teacher = await school.as('guru');
  const principal = await school.as('kepsek');

  // The remainder keeps the index in range however many turns there are: with 45 classes, turn 45
  // reads the first class again.
  await rate('read a class', 3, turn =>
    teacher
      .from('siswa')
      .select('nis,nama,kelas')
      .eq('id_sekolah', SCHOOL)
      .eq('kelas', classes[turn % classes.length]!)
      .order('nama'),
  );
  await rate('read a student’s attendance', 3, turn =>
    teacher
      .from('absensi')
      .select('tanggal,status')
      .eq('id_sekolah', SCHOOL)
      .eq('nis', students[turn % students.length]!.nis)
      .limit(200),
  );
  await rate('count boys and girls', 2, () => principal.rpc('get_admin_demografi', { p_id_sekolah: SCHOOL }));
  // The id is made of subject and student, so a subject may be used for one insert only. The
  // students are sorted by class, so a short slice from the front stays in the first class as long
  // as that class has enough of them.
  const roll = (mapel: string, count: number) =>
    students.slice(0, count).map(({ nis, nama, kelas }) => ({
      id: `ABS_${mapel}_${nis}`,
      id_sekolah: SCHOOL,
      nis,
      nama,
      kelas,
      mapel,
      tanggal: slashDate(),
      status: 'Hadir',
    }));
  // The turn gives each insert a subject of its own, such as "Uji 7". The other word in the next
  // measurement keeps its ids apart from these.
  await rate('insert one row', 3, turn => teacher.from('absensi').insert(roll(`Uji ${turn}`, 1)));
  await rate('save one class’s attendance (32 rows)', 3, turn =>
    teacher.from('absensi').insert(roll(`Kelas ${turn}`, 32)),
  );
  // Resident memory of this whole process, read after all the rounds above; 512,000,000 bytes
  // print as 512 MB.
  print('memory', [process.memoryUsage().rss / 1e6, 'MB']);
});
process.exit(0);
