import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';

/**
 * What the school lends, each with the units that nobody else holds. The database works them out: visitors may read no
 * loans, and a count from this device would miss those of the last minute.
 */
export const lendableAssets = (idSekolah: string) =>
  queryOptions({
    queryKey: ['inventaris_aset_borrowable', idSekolah],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(supabase.rpc('aset_pinjaman_publik', { p_id_sekolah: idSekolah }, READING)),
      ),
    enabled: idSekolah !== '',
    staleTime: 0,
  });

export type LendableAsset = Awaited<
  ReturnType<NonNullable<ReturnType<typeof lendableAssets>['queryFn']>>
>[number];
