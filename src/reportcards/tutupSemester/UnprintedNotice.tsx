/*
 * Asks the database which classes of a period still have unprinted report cards and warns with the
 * number of students and the first few class names. The query runs only for a year written like
 * 2025/2026, and the component renders nothing when it has no classes to name.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf } from '@/core/backend/paged';
import { compareKelasOrder } from '@/core/lib/classNames';
import { Notice } from '@/ui/Notice';
import type { SchoolPeriod } from '../periodReads';

const unprinted = ({ idSekolah, tahunAjaran, semester }: SchoolPeriod) =>
  queryOptions({
    queryKey: ['rapor_belum_cetak_preview', idSekolah, tahunAjaran, semester],
    enabled: /^\d{4}\/\d{4}$/.test(tahunAjaran.trim()),
    staleTime: 0,
    queryFn: async () => {
      const period = { p_id_sekolah: idSekolah, p_tahun_ajaran: tahunAjaran.trim(), p_semester: semester };
      const classes = rowsOf(await supabase.rpc('rapor_belum_dicetak', period, READING));
      // Sorts a copy in class order, which also decides which classes are named and which fall
      // under the rest.
      return classes.toSorted((a, b) => compareKelasOrder(a.kelas, b.kelas));
    },
  });

const NAMED = 6;

/** Whose report cards nobody has printed yet: after the daily rows are gone nobody can. */
export function UnprintedNotice({ period }: { period: SchoolPeriod }) {
  const { data: classes = [] } = useQuery(unprinted(period));
  if (classes.length === 0) return null;
  // Adds up students, not classes: 7A with 30 and 7B with 28 give 58 in the title.
  const students = classes.reduce((sum, { jumlah }) => sum + jumlah, 0);
  const named = classes.slice(0, NAMED).map(({ kelas, jumlah }) => `${kelas} (${jumlah})`);
  // With 8 classes, 6 are named and 2 are left for "dan 2 kelas lainnya"; with 6 or fewer this is
  // 0 and that part is dropped.
  const rest = classes.length - named.length;
  return (
    <Notice
      tone="attention"
      className="mt-3"
      title={`Rapor ${students.toLocaleString('id-ID')} siswa belum dicetak`}
    >
      {named.join(', ')}
      {rest > 0 && ` dan ${rest} kelas lainnya`}. Setelah log harian dihapus, rapor semester ini tidak dapat
      dicetak lagi.
    </Notice>
  );
}
