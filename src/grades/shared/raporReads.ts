import { supabase } from '@/core/backend/client';
import { type BackendError, READING, rowsOf } from '@/core/backend/paged';
import { type KehadiranRapor, type KehadiranRow, summarizeKehadiranRapor } from './eraportUtils';

/** A student's attendance in a period. Throws when it can't be read: a report card must not print zeros instead. */
export async function fetchKehadiranRapor(
  idSekolah: string,
  nis: string,
  semester: string,
  tahunAjaran: string,
): Promise<KehadiranRapor> {
  const period = { p_id_sekolah: idSekolah, p_tahun_ajaran: tahunAjaran, p_semester: semester, p_nis: [nis] };
  const [student] = rowsOf(await supabase.rpc('presensi_siswa', period, READING));
  const lessons = (student?.pelajaran ?? []) as [string | null, string | null, string | null][];
  return summarizeKehadiranRapor(
    lessons.map(([tanggal, status, mapel]): KehadiranRow => ({ tanggal, status, mapel })),
  );
}

type Page<Row> = { data: Row[] | null; error: BackendError | null };

/**
 * Reads page after page, and answers what it has when one fails: for proposals and the like, where a part is better
 * than nothing. What is printed, stored or ranked reads with `supabaseFetchAll`, which tells of a failure.
 */
export async function fetchAllSupabaseRows<Row>(
  readPage: (from: number, to: number) => PromiseLike<Page<Row>>,
  pageSize = 1000,
  maxRows = 20_000,
): Promise<Row[]> {
  const rows: Row[] = [];
  for (let from = 0; from < maxRows; from += pageSize) {
    const to = Math.min(from + pageSize, maxRows) - 1;
    const { data, error } = await readPage(from, to);
    if (error) {
      console.warn('[fetchAllSupabaseRows] Query error at range', from, to, error);
      break;
    }
    rows.push(...(data ?? []));
    if ((data?.length ?? 0) < pageSize) break;
  }
  return rows;
}
