import { queryOptions, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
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

/**
 * What one request can choose from. Whoever heard no answer may hold the units already: `send` keeps them in stock for the
 * next press.
 */
export function useLendable(idSekolah: string) {
  const { data, isError, isFetching, isPaused, refetch } = useQuery(lendableAssets(idSekolah));
  const [asked, setAsked] = useState<readonly LendableAsset[]>([]);
  const stockOf = ({ id, stok_tersedia }: LendableAsset) =>
    Math.max(stok_tersedia, ...asked.filter(asset => asset.id === id).map(asset => asset.stok_tersedia));
  return {
    assets: {
      data: data?.map(asset => ({ ...asset, stok_tersedia: stockOf(asset) })),
      isError,
      isFetching,
      isPaused,
      refetch,
    },
    send: async (asset: LendableAsset, request: () => Promise<void>) => {
      try {
        await request();
      } catch (error) {
        if (isNetworkError(error)) setAsked(current => [...current, asset]);
        throw error;
      }
    },
  };
}
