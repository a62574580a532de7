/*
 * Describes how one school's conduct rules are fetched and cached, and the shape of a row. The
 * school's id is part of the cache key, so two schools never share an entry.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';

/** The school's conduct rules, by category, the gravest first. */
export const loadMasterTatib = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['master_tatib', idSekolah],
    queryFn: async () => {
      // Sorting by id last settles ties in category and points, so the order stays the same
      // between requests.
      const rules = supabase
        .from('master_tatib')
        .select('id,kategori,jenis_pelanggaran,tipe,poin')
        .eq('id_sekolah', idSekolah)
        .order('kategori')
        .order('poin', { ascending: false })
        .order('id');
      return rowsOf(await supabaseFetchAll(rules));
    },
  });

export interface ConductRule {
  id: string;
  kategori: string | null;
  jenis_pelanggaran: string;
  tipe: string | null;
  poin: number;
}
