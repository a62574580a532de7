import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { lastPage, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient, TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import type { Sort } from '@/ui/Table';
import { CATALOGUE_COLUMNS, type CatalogueAsset } from '../assets/assets';

export interface CatalogueFilter {
  search: string;
  kategori: string;
  kondisi: string;
  sumber_dana: string;
}

export const NO_FILTER: CatalogueFilter = { search: '', kategori: '', kondisi: '', sumber_dana: '' };

const asked = (idSekolah: string, { search, kategori, kondisi, sumber_dana }: CatalogueFilter) => ({
  p_id_sekolah: idSekolah,
  ...(search.trim() && { p_cari: search.trim() }),
  ...(kategori && { p_kategori: kategori }),
  ...(kondisi && { p_kondisi: kondisi }),
  ...(sumber_dana && { p_sumber_dana: sumber_dana }),
});

/** How many kinds and units each room holds of what the filter finds. */
export const roomSums = (idSekolah: string, filter: CatalogueFilter) =>
  queryOptions({
    queryKey: ['inventaris_aset', idSekolah, 'ruang', asked(idSekolah, filter)],
    queryFn: async () =>
      rowsOf(await supabaseFetchAll(supabase.rpc('ringkas_aset', asked(idSekolah, filter), READING))),
  });

export type RoomSum = Awaited<ReturnType<NonNullable<ReturnType<typeof roomSums>['queryFn']>>>[number];

export const sumOf = (
  rooms: readonly RoomSum[] | undefined,
  key: 'jenis' | 'unit' | 'baik' | 'rusak',
): number => (rooms ?? []).reduce((sum, room) => sum + room[key], 0);

/** More than most schools have of things; a list of them scrolls easily. */
export const PAGE_SIZE = 200;

export interface CatalogueOrder {
  page: number;
  /** Room by room, or as one list: by the chosen column, else the newest first. */
  by: 'room' | Sort | null;
}

export const FIRST_PAGE: CatalogueOrder = { page: 1, by: 'room' };

const found = (idSekolah: string, filter: CatalogueFilter, by: CatalogueOrder['by']) => {
  const all = supabase.rpc('katalog_aset', asked(idSekolah, filter), READING).select(CATALOGUE_COLUMNS);
  if (by === 'room') return all;
  const sorted = by ? all.order(by.key, { ascending: !by.down, nullsFirst: false }) : all;
  return sorted.order('created_at', { ascending: false }).order('id');
};

/**
 * One page of the catalogue, with the sums of all that the filter finds: a figure never stands above the list of another
 * search. What is shown stays until the next page is there.
 */
export const cataloguePage = (idSekolah: string, filter: CatalogueFilter, { page, by }: CatalogueOrder) => {
  const read = async (at: number) => {
    const [reply, rooms] = await Promise.all([
      found(idSekolah, filter, by).range((at - 1) * PAGE_SIZE, at * PAGE_SIZE - 1),
      queryClient.fetchQuery(roomSums(idSekolah, filter)),
    ]);
    return { assets: rowsOf<CatalogueAsset>(reply), rooms, total: sumOf(rooms, 'jenis') };
  };
  return queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_aset', idSekolah, 'halaman', asked(idSekolah, filter), page, by],
    placeholderData: keepPreviousData,
    queryFn: async () => {
      const wanted = await read(page);
      const last = lastPage(wanted.total, PAGE_SIZE);
      // The page that was open goes with its only row.
      return page > last ? read(last) : wanted;
    },
  });
};

/** All that a filter finds, the newest first: for files, stickers and ticks. */
export const foundAssets = (idSekolah: string, filter: CatalogueFilter) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    staleTime: 0,
    queryKey: ['inventaris_aset', idSekolah, 'semua', asked(idSekolah, filter)],
    queryFn: async () => rowsOf<CatalogueAsset>(await supabaseFetchAll(found(idSekolah, filter, null))),
  });
