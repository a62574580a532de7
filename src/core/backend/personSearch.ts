import { ENROLLED_FILTER, SISWA_LEAVING_STATUSES } from '../lib/students';
import { supabase } from './client';
import { anyOf, escapePattern } from './filters';
import { rowsOf } from './paged';

export interface StudentHit {
  id: string;
  nis: string;
  nama: string;
  kelas: string | null;
  foto: string | null;
  status: string;
}

interface StudentSearch {
  signal?: AbortSignal;
  limit?: number;
  withLeavers?: boolean;
  /** Only of these classes. */
  classes?: readonly string[];
}

/**
 * Students whose name or number holds the text, those first who bear just this one: hurried people press Enter. Whoever has
 * left the school only when asked for, behind the others.
 */
export async function findStudents(
  idSekolah: string,
  text: string,
  { signal, limit = 8, withLeavers, classes }: StudentSearch = {},
): Promise<StudentHit[]> {
  if (!text.trim()) return [];
  const whole = escapePattern(text.trim());
  const find = async (pattern: string, isEnrolled: boolean) => {
    let query = supabase
      .from('v_siswa_ringkas')
      .select<string, StudentHit>('id,nis,nama,kelas,foto,status')
      .eq('id_sekolah', idSekolah)
      .or(
        anyOf([
          ['nama', 'ilike', pattern],
          ['nis', 'ilike', pattern],
        ]),
      );
    query = isEnrolled
      ? query.not('status', 'in', ENROLLED_FILTER)
      : query.in('status', [...SISWA_LEAVING_STATUSES]);
    if (classes) query = query.in('kelas', classes);
    query = query.order('nama').order('nis').limit(limit);
    return rowsOf(await (signal ? query.abortSignal(signal) : query));
  };
  const found = await Promise.all(
    // Among many namesakes the limit would cut off the one who is meant.
    [whole, `%${whole}%`].flatMap(pattern =>
      (withLeavers ? [true, false] : [true]).map(isEnrolled => find(pattern, isEnrolled)),
    ),
  );
  const hits = new Map(found.flat().map(student => [student.id, student]));
  return [...hits.values()].slice(0, limit);
}
