import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { periodMarks } from '../countedMarks';

/** A student's grade book of all semesters, and what is left of those that were closed. */
export const studentHistory = (idSekolah: string, nis: string) =>
  queryOptions({
    queryKey: ['eraport_transkrip', idSekolah, nis],
    // A teacher may have corrected a score a minute ago.
    staleTime: 0,
    queryFn: async () => {
      const [marks, students] = await Promise.all([
        supabase.rpc('jumlah_nilai', { p_id_sekolah: idSekolah, p_nis: [nis] }, READING),
        supabase
          .rpc('siswa_berarsip', { p_id_sekolah: idSekolah, p_nis: [nis] }, READING)
          .select('nama,kelas,arsip_akademik'),
      ]);
      const live = periodMarks(rowsOf(marks)[0]?.periode ?? []);
      const { arsip_akademik: archive = null, ...student } = rowsOf(students)[0] ?? {};
      return { live, archive, student };
    },
  });
