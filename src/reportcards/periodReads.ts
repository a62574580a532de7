import { supabase } from '@/core/backend/client';
import type { Database } from '@/core/backend/database.types';
import { chunked, READING, rowsOf } from '@/core/backend/paged';
import type { ScoredRow } from '@/grades/shared/bobotUtils';
import { type KehadiranRapor, summarizeKehadiranRapor } from '@/grades/shared/eraportUtils';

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

type StoredMarks = { mapel: Record<string, [jenis: string | null, skor: number | null][]> }[];

/** All scores of each student, by NIS. */
export async function readScores(
  period: SchoolPeriod,
  nis: readonly string[],
): Promise<Map<string, ScoredRow[]>> {
  const students = await inParts(nis, async p_nis =>
    rowsOf(await supabase.rpc('nilai_siswa', { ...asked(period), p_nis }, READING)),
  );
  return new Map(
    students.map(student => [
      student.nis,
      (student.periode as StoredMarks).flatMap(({ mapel }) =>
        Object.entries(mapel).flatMap(([name, scores]) =>
          scores.map(([jenis, skor]): ScoredRow => ({ mapel: name, jenis, skor })),
        ),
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
    students.map(student => [
      student.nis,
      summarizeKehadiranRapor(
        Object.entries(student.hari as Record<string, string>).flatMap(([tanggal, letters]) =>
          [...letters].map(status => ({ tanggal, status })),
        ),
      ),
    ]),
  );
}

export type SemesterReportRecap = Database['public']['Tables']['rekap_rapor_semester']['Row'];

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

/** The daily rows of the semester were deleted when it was closed: there is nothing left to print or to sum up. */
export class PeriodPurged extends Error {
  override message =
    'Semester ini sudah ditutup dan data hariannya sudah dibersihkan. Nilainya tersimpan di Arsip Rapor siswa.';
}

/** Throws `PeriodPurged` when the semester was wiped for any of these students. */
export async function requireRows(
  { idSekolah, tahunAjaran, semester }: SchoolPeriod,
  nis: readonly string[],
): Promise<void> {
  const wipedAt = `arsip_akademik->${tahunAjaran.replace('/', '-')}_${semester}->>dibersihkan_pada`;
  const wiped = await inParts(nis, async some =>
    rowsOf(
      await supabase
        .from('siswa')
        .select('nis')
        .eq('id_sekolah', idSekolah)
        .in('nis', some)
        .not(wipedAt, 'is', null)
        .limit(1),
    ),
  );
  if (wiped.length > 0) throw new PeriodPurged();
}
