import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { finalWeights } from './bobotUtils';

/** A student's final grades of one semester. */
export interface SemesterGrades {
  nis: string;
  tahun_ajaran: string;
  semester: string;
  kelas: string | null;
  /** How many marks stand behind them. */
  banyak: number;
  mapel: Record<string, number>;
}

type Answer = [
  nis: string,
  tahun_ajaran: string,
  semester: string,
  kelas: string | null,
  banyak: number,
  mapel: Record<string, number>,
][];

interface GradesOf {
  idSekolah: string;
  kurikulum: string;
  bobotConfig: unknown;
  /** Without one, all semesters whose marks are still there. */
  period?: { tahunAjaran: string; semester: string };
  isEnrolled?: boolean;
  /** Without them, of all students. */
  nis?: readonly string[];
}

/** The final grades of a whole school, worked out by the database: its marks would take a phone a minute to load. */
export async function readSchoolGrades(asked: GradesOf): Promise<SemesterGrades[]> {
  const period = asked.period && {
    p_tahun_ajaran: asked.period.tahunAjaran,
    p_semester: asked.period.semester,
  };
  const question = {
    p_id_sekolah: asked.idSekolah,
    p_bobot: JSON.stringify(finalWeights(asked.kurikulum, asked.bobotConfig)),
    ...period,
    p_terdaftar: asked.isEnrolled ?? false,
    ...(asked.nis && { p_nis: [...asked.nis] }),
  };
  const reply = await supabase.rpc('nilai_rapor', question, READING);
  const answer = rowsOf(reply as unknown as { data: Answer; error: null; status: number });
  return answer.map(([nis, tahun_ajaran, semester, kelas, banyak, mapel]) => ({
    nis,
    tahun_ajaran,
    semester,
    kelas,
    banyak,
    mapel,
  }));
}
