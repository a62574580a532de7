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

/** Students whose name or number holds the text; whoever has left the school only when asked for, and last. */
export async function findStudents(
  idSekolah: string,
  text: string,
  { signal, limit = 8, withLeavers, classes }: StudentSearch = {},
): Promise<StudentHit[]> {
  if (!text.trim()) return [];
  const part = `%${escapePattern(text.trim())}%`;
  const find = async (isEnrolled: boolean) => {
    let query = supabase
      .from('v_siswa_ringkas')
      .select<string, StudentHit>('id,nis,nama,kelas,foto,status')
      .eq('id_sekolah', idSekolah)
      .or(
        anyOf([
          ['nama', 'ilike', part],
          ['nis', 'ilike', part],
        ]),
      );
    query = isEnrolled
      ? query.not('status', 'in', ENROLLED_FILTER)
      : query.in('status', [...SISWA_LEAVING_STATUSES]);
    if (classes) query = query.in('kelas', classes);
    query = query.order('nama').order('nis').limit(limit);
    return rowsOf(await (signal ? query.abortSignal(signal) : query));
  };
  const found = await Promise.all(withLeavers ? [find(true), find(false)] : [find(true)]);
  return found.flat().slice(0, limit);
}
