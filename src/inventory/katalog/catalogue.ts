import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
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
    placeholderData: keepPreviousData,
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

/** One page of the catalogue; what is shown stays until the next one is there. The rooms' sums tell how many there are. */
export const cataloguePage = (idSekolah: string, filter: CatalogueFilter, { page, by }: CatalogueOrder) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_aset', idSekolah, 'halaman', asked(idSekolah, filter), page, by],
    placeholderData: keepPreviousData,
    queryFn: async () =>
      rowsOf<CatalogueAsset>(
        await found(idSekolah, filter, by).range((page - 1) * PAGE_SIZE, page * PAGE_SIZE - 1),
      ),
  });

/** All that a filter finds, the newest first: for files, stickers and ticks. */
export const foundAssets = (idSekolah: string, filter: CatalogueFilter) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    staleTime: 0,
    queryKey: ['inventaris_aset', idSekolah, 'semua', asked(idSekolah, filter)],
    queryFn: async () => rowsOf<CatalogueAsset>(await supabaseFetchAll(found(idSekolah, filter, null))),
  });
