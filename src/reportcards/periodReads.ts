import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { chunked, READING, rowsOf } from '@/core/backend/paged';
import { classMembers, PeriodPurged } from '@/core/lib/schoolPeriods';
import { subjectNamer } from '@/core/lib/subjects';
import type { ScoredRow } from '@/grades/shared/bobotUtils';
import { type KehadiranRapor, knownAbsences } from '@/grades/shared/eraportUtils';

/** What a class has in one semester. Every read is whole or throws: report cards, ranks and recaps hang on it. */
export interface SchoolPeriod {
  idSekolah: string;
  tahunAjaran: string;
  semester: string;
}

const inParts = async <Row>(nis: readonly string[], read: (some: string[]) => Promise<Row[]>) =>
  (await Promise.all(chunked([...new Set(nis)]).map(read))).flat();

const asked = ({ idSekolah, tahunAjaran, semester }: SchoolPeriod) => ({
  p_id_sekolah: idSekolah,
  p_tahun_ajaran: tahunAjaran,
  p_semester: semester,
});

/** Subjects with the sum and the number of their scores, for each kind of evaluation. */
type CountedPeriod = { mapel: Record<string, [macam: string, total: number | null, banyak: number][]> };

/** What each student's scores come to, by NIS. */
export async function readScores(
  period: SchoolPeriod,
  nis: readonly string[],
): Promise<Map<string, ScoredRow[]>> {
  const students = await inParts(nis, async p_nis =>
    rowsOf(await supabase.rpc('jumlah_nilai', { ...asked(period), p_nis }, READING)),
  );
  // Each part of a large class names a subject as most of its own students have it.
  const named = subjectNamer();
  return new Map(
    students.map(student => [
      student.nis,
      (student.periode as CountedPeriod[])
        .flatMap(({ mapel }) => Object.entries(mapel))
        .flatMap(([mapel, counted]) =>
          counted.map(([jenis, total, banyak]) => ({
            mapel: named(mapel),
            jenis,
            skor: banyak > 0 && total !== null ? total / banyak : null,
            banyak,
          })),
        ),
    ]),
  );
}

/** The days of absence of each student, by NIS. */
export async function readAbsences(
  period: SchoolPeriod,
  nis: readonly string[],
): Promise<Map<string, KehadiranRapor>> {
  const students = await inParts(nis, async p_nis =>
    rowsOf(await supabase.rpc('presensi_harian', { ...asked(period), p_nis }, READING)),
  );
  return new Map(
    students.flatMap(student => {
      const days = Object.entries(student.hari as Record<string, string>);
      const absences = knownAbsences(
        days.flatMap(([tanggal, letters]) => [...letters].map(status => ({ tanggal, status }))),
      );
      return absences ? [[student.nis, absences] as const] : [];
    }),
  );
}

export type SemesterReportRecap = Database['public']['Tables']['rekap_rapor_semester']['Row'];

/** Who came into a class after the others, by NIS. */
export const readJoined = async (period: SchoolPeriod, kelas: string): Promise<Set<string>> =>
  new Set(
    rowsOf(await supabase.rpc('masuk_kelas', { ...asked(period), p_kelas: kelas }, READING)).map(
      ({ nis }) => nis,
    ),
  );

/** The stored recap of each student, by NIS. */
export async function readRecaps(
  { idSekolah, tahunAjaran, semester }: SchoolPeriod,
  nis: readonly string[],
): Promise<Map<string, SemesterReportRecap>> {
  const recaps = await inParts(nis, async some =>
    rowsOf(
      await supabase
        .from('rekap_rapor_semester')
        .select('*')
        .match({ id_sekolah: idSekolah, tahun_ajaran: tahunAjaran, semester })
        .in('nis', some)
        .order('nis'),
    ),
  );
  return new Map(recaps.map(recap => [recap.nis, recap]));
}

/** A closed semester is over, also while it is still the school's running one: its students may have moved up already. */
export async function readIsClosed({ idSekolah, tahunAjaran, semester }: SchoolPeriod): Promise<boolean> {
  const period = { id_sekolah: idSekolah, tahun_ajaran: tahunAjaran, semester };
  const closed = supabase.from('periode_sekolah').select('semester').match(period);
  return rowsOf(await closed.not('ditutup_pada', 'is', null)).length > 0;
}

/**
 * How students are called by now, and in which class they were in the period, by NIS: a list from which cards are made may be
 * minutes old.
 */
export async function readMembers(
  { idSekolah, tahunAjaran, semester }: SchoolPeriod,
  nis: readonly string[],
) {
  const period = { tahun_ajaran: tahunAjaran, semester };
  const students = await inParts(nis, async some =>
    rowsOf(await classMembers(idSekolah, period).select('nis,nama,nisn,kelas').in('nis', some)),
  );
  return new Map(students.map(student => [student.nis, student]));
}

/** What the archive says of a student in a closed semester. */
interface Archived {
  nis: string;
  wali_kelas: string | null;
  dibersihkan_pada: string | null;
  nilai: Record<string, number> | null;
}

async function readArchive({ idSekolah, tahunAjaran, semester }: SchoolPeriod, nis: readonly string[]) {
  const entry = `arsip_akademik->${tahunAjaran.replace('/', '-')}_${semester}`;
  const columns = [
    'nis',
    ...['wali_kelas', 'dibersihkan_pada'].map(key => `${key}:${entry}->>${key}`),
    `nilai:${entry}->ringkasan_nilai->detail_mapel`,
  ];
  return inParts(nis, async some => {
    const students = supabase.rpc('siswa_berarsip', { p_id_sekolah: idSekolah, p_nis: some }, READING);
    return rowsOf(await students.select(columns.join()).not(entry, 'is', null)) as unknown as Archived[];
  });
}

/**
 * The scores of each student, and what the archive knows of a closed semester, by NIS. Throws `PeriodPurged` when the
 * archive alone still has the marks of any of them: they would count as never graded.
 */
export async function readGradeBook(period: SchoolPeriod, nis: readonly string[]) {
  const [scores, archived] = await Promise.all([readScores(period, nis), readArchive(period, nis)]);
  const isLost = (student: Archived) =>
    student.dibersihkan_pada || (!scores.has(student.nis) && Object.keys(student.nilai ?? {}).length > 0);
  if (archived.some(isLost)) throw new PeriodPurged();
  return { scores, archive: new Map(archived.map(student => [student.nis, student])) };
}
