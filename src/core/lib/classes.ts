import { supabase } from '../backend/client';
import { rowsOf, supabaseFetchAll } from '../backend/paged';
import { ENROLLED_FILTER } from './students';
import { uniqueSorted } from './text';

/** The distinct classes of the school's enrolled students, in natural order. Throws when they cannot be read. */
export async function fetchGlobalClasses(idSekolah: string): Promise<string[]> {
  const students = await supabaseFetchAll(
    supabase
      .from('siswa')
      .select('kelas')
      .eq('id_sekolah', idSekolah)
      .not('status', 'in', ENROLLED_FILTER)
      .order('id'),
  );
  return uniqueSorted(rowsOf(students).map(({ kelas }) => kelas));
}
