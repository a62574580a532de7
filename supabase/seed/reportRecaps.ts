/*
 * Writes the report card summary of each student for each term, reading marks and absences back
 * from the database. Those rows must be stored before this runs, or the summaries come out without
 * average and absences. Each term is read with one query and then walked class by class, while
 * remarks, activities and attitudes are drawn from a key of student and term.
 */
import type { PGlite } from '@electric-sql/pglite';
import type { ScoredRow } from '../../src/grades/shared/bobotUtils.ts';
import { type RecapDetails, reportAverage } from '../../src/reportcards/rules/recap.ts';
import { type Random, random } from './random.ts';
import type { Row, Rows } from './rows.ts';
import type { School, Term } from './school.ts';

const ACTIVITIES = ['Futsal', 'PMR', 'Paskibra', 'Seni Tari', 'Karya Ilmiah Remaja', 'Bulu Tangkis'];
const REMARKS = ['', '', 'Aktif dan disiplin mengikuti latihan.', 'Mewakili sekolah di tingkat kota.'];
const ACHIEVEMENTS = [
  ['Akademik', 'Juara 2 Olimpiade Matematika tingkat kota'],
  ['Olahraga', 'Juara 1 Futsal antarsekolah'],
  ['Seni', 'Juara 3 Festival Tari Daerah'],
] as const;
const NOTES = [
  'Ananda rajin dan santun. Pertahankan semangat belajar, dan perbanyak latihan soal di rumah.',
  'Ananda menunjukkan kemajuan yang baik. Tingkatkan keberanian bertanya di kelas.',
  'Ananda perlu lebih teratur mengumpulkan tugas. Bimbingan orang tua di rumah sangat membantu.',
];

/**
 * Either part is null when the database has nothing for the student.
 */
interface Known {
  nis: string;
  absensi: { sakit?: number; izin?: number; alpha?: number } | null;
  nilai: [mapel: string, jenis: string, skor: number | null][] | null;
}

/**
 * Arguments are evaluated from top to bottom, and each draw moves the generator on, so reordering
 * the fields changes the generated texts.
 */
function detailsOf(next: Random, absensi: Known['absensi'], keputusan_akhir: string): RecapDetails {
  // Repeats are weights: A and B two in five each, C one in five.
  const grade = () => next.pick(['A', 'A', 'B', 'B', 'C']);
  const ekskul_list = [{ nama: 'Pramuka', predikat: grade(), keterangan: '' }];
  if (next.chance(0.6))
    ekskul_list.push({ nama: next.pick(ACTIVITIES), predikat: grade(), keterangan: next.pick(REMARKS) });
  // The activities are stored twice, as a list and as numbered fields. Pramuka is always the
  // first; the second exists in about 60 percent of cases.
  const [first, second] = ekskul_list;
  // Drawn even when it goes unused: only about 8 percent of students get it into their list.
  const [jenis, keterangan] = next.pick(ACHIEVEMENTS);
  const note = next.chance(0.7) ? next.pick(NOTES) : '';
  return {
    sakit: absensi?.sakit ?? 0,
    izin: absensi?.izin ?? 0,
    alpha: absensi?.alpha ?? 0,
    catatan_pts: next.chance(0.4) ? next.pick(NOTES) : '',
    catatan_semester: note,
    catatan: note,
    ekskul_list,
    ekskul_1_nama: first!.nama,
    ekskul_1_nilai: first!.predikat,
    ekskul_2_nama: second?.nama ?? '',
    ekskul_2_nilai: second?.predikat ?? '',
    prestasi_list: next.chance(0.08) ? [{ jenis, keterangan }] : [],
    sikap_spiritual: next.pick(['Sangat Baik', 'Baik']),
    sikap_sosial: next.pick(['Sangat Baik', 'Baik', 'Baik']),
    p5_notes: 'Menunjukkan pemahaman yang baik terkait gotong royong.',
    keputusan_akhir,
  };
}

/** Marks and absences of each student in a semester; those of a closed one lie in the archive. */
async function readKnown(pg: PGlite, { id_sekolah }: School, { period }: Term, isPresent: boolean) {
  // Both variants take the same three parameters, school, year and semester, so the query around
  // them need not know which one it holds.
  const absences = isPresent
    ? "select nis, entri->'absensi' as absensi from layanan.ringkas_periode($1, $2, $3)"
    : "select nis, arsip_akademik->layanan.kunci_arsip($2, $3)->'absensi' as absensi from siswa where id_sekolah = $1";
  // Marks are gathered into one array per student before the join, so each student yields one row.
  // The left join keeps students who have absences but no marks.
  const { rows } = await pg.query<Known>(
    `select nis, absensi, nilai from (${absences}) as hari left join (
       select nis, jsonb_agg(jsonb_build_array(mapel, jenis, skor)) as nilai from nilai
       where id_sekolah = $1 and tahun_ajaran = $2 and semester = $3 group by nis) as nilai using (nis)`,
    [id_sekolah, period.tahun_ajaran, period.semester],
  );
  return new Map(rows.map(row => [row.nis, row]));
}

/** What homeroom teachers have noted for the report cards: of closed semesters all, of the present one every second class. */
export async function recapRows(pg: PGlite, school: School): Promise<Rows> {
  const rekap_rapor_semester: Row<'rekap_rapor_semester'>[] = [];
  // The highest grade of this school decides who reads Lulus; all others read Naik Kelas, in
  // closed terms and in the present one alike.
  const last = Math.max(...school.plan.kelas.map(({ tingkat }) => tingkat));
  for (const term of school.terms) {
    // Relies on the terms being in order of time, with the present one last.
    const isPresent = term === school.terms.at(-1);
    const known = await readKnown(pg, school, term, isPresent);
    for (const [at, { nama: kelas, tingkat }] of school.plan.kelas.entries()) {
      // The position counts every class of the plan, also those below grade 1 that are skipped: of
      // four classes the present term covers the second and fourth.
      if (tingkat < 1 || (isPresent && at % 2 === 0)) continue;
      const teacher = school.staff.find(({ wali_kelas }) => wali_kelas === kelas);
      for (const { nis, nama } of term.classes.get(kelas) ?? []) {
        // A student whom the query did not return still gets a summary, with all absences at 0.
        const { absensi = null, nilai = null } = known.get(nis) ?? {};
        const scores = nilai?.map(([mapel, jenis, skor]): ScoredRow => ({ mapel, jenis, skor }));
        rekap_rapor_semester.push({
          id_sekolah: school.id_sekolah,
          nis,
          nama_siswa: nama,
          kelas_saat_itu: kelas,
          ...term.period,
          rata_rata: reportAverage(scores, 'MERDEKA', null),
          detail_mapel: {
            ...detailsOf(
              random('rekap', nis, term.period.tahun_ajaran, term.period.semester),
              absensi,
              tingkat === last ? 'Lulus' : 'Naik Kelas',
            ),
          } as unknown as Row<'rekap_rapor_semester'>['detail_mapel'],
          dicetak_oleh: teacher?.nama ?? 'Sistem',
        });
      }
    }
  }
  return { rekap_rapor_semester };
}
