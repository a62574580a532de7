import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { readSchoolGrades } from '@/grades/shared/schoolGrades';

interface Grading {
  kurikulum: string;
  bobotConfig: unknown;
}

/** A student's final grades of all semesters, and what is left of those that were closed. */
export const studentHistory = (idSekolah: string, nis: string, { kurikulum, bobotConfig }: Grading) =>
  queryOptions({
    queryKey: ['eraport_transkrip', idSekolah, nis, kurikulum, bobotConfig],
    // A teacher may have corrected a score a minute ago.
    staleTime: 0,
    queryFn: async () => {
      const [live, students] = await Promise.all([
        readSchoolGrades({ idSekolah, kurikulum, bobotConfig, nis: [nis] }),
        supabase
          .rpc('siswa_berarsip', { p_id_sekolah: idSekolah, p_nis: [nis] }, READING)
          .select('nama,kelas,arsip_akademik'),
      ]);
      const { arsip_akademik: archive = null, ...student } = rowsOf(students)[0] ?? {};
      return { live, archive, student };
    },
  });
