import { supabase } from '../backend/client';
import { supabaseFetchAll } from '../backend/paged';
import { ENROLLED_FILTER } from './students';
import { uniqueSorted } from './text';

/** The distinct classes of the school's enrolled students, in natural order; empty when they cannot be read. */
export async function fetchGlobalClasses(idSekolah: string): Promise<string[]> {
  const { data, error } = await supabaseFetchAll(
    supabase
      .from('siswa')
      .select('kelas')
      .eq('id_sekolah', idSekolah)
      .not('status', 'in', ENROLLED_FILTER)
      .order('id'),
  );
  if (error) {
    console.error('Gagal menarik data kelas global:', error);
    return [];
  }
  return uniqueSorted((data ?? []).map(row => row.kelas));
}
