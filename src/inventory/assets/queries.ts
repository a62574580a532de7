/*
 * Describes the inventory's reads as React Query options, so that each screen using one shares its
 * cache entry, and offers one direct read for scanned labels. Each read is limited to one school.
 * Every cache key starts with the name of a list, and refreshInventory uses that first word to
 * mark all entries of a list as stale, whatever school or asset follows it. Lists that may grow
 * long are read page by page, and the two counters are asked for again at a fixed interval.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { countOf, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { AROUND_THE_WORK, queryClient, TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import { STATUS_PEMINJAMAN_AKTIF } from '../peminjaman/loans';
import { findScannedAsset, scannedConditions } from './assetCode';
import { type AssetLocation, CATALOGUE_COLUMNS, type CatalogueAsset } from './assets';

/** One asset as it is now; `known` is shown until then. */
export const assetAsStored = (idSekolah: string, known: CatalogueAsset) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: ['inventaris_aset', idSekolah, 'satu', known.id],
    initialData: known,
    // If no row matches any more, the known asset is returned. Together with initialData this
    // means the data is there from the first render on, which the asset card relies on.
    queryFn: async (): Promise<CatalogueAsset> => {
      const own = { id_sekolah: idSekolah, id: known.id };
      return rowsOf(await supabase.from('inventaris_aset').select(CATALOGUE_COLUMNS).match(own))[0] ?? known;
    },
  });

/** The asset behind a scanned text, wherever in the school it is. */
export async function readScannedAsset(idSekolah: string, text: string): Promise<CatalogueAsset | undefined> {
  // This only narrows the search: one text can fit the code of one asset and a numbered unit of
  // another. The second sort key settles equal creation times, so the candidates come in the same
  // order each time.
  const candidates = supabase
    .from('inventaris_aset')
    .select(CATALOGUE_COLUMNS)
    .eq('id_sekolah', idSekolah)
    .or(scannedConditions(text))
    .order('created_at', { ascending: false })
    .order('id');
  // The final choice is made here and not by the database, because it needs the candidates side by
  // side. Undefined means that none of them fits.
  return findScannedAsset(text, rowsOf(await candidates));
}

/**
 * The asset form reads this both through useQuery and through fetchQuery, and both share the one
 * cache entry.
 */
export const assetCategories = (idSekolah: string) =>
  queryOptions({
    queryKey: ['inventaris_kategori', idSekolah],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('inventaris_kategori')
          .select('*')
          .eq('id_sekolah', idSekolah)
          .order('nama_kategori'),
      ),
  });

export const assetLocations = (idSekolah: string) =>
  queryOptions({
    queryKey: ['inventaris_lokasi', idSekolah],
    // Names may repeat, so the id completes the order. Without it, rows with equal names could
    // change places between two page requests and be read twice or missed.
    queryFn: async (): Promise<AssetLocation[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('inventaris_lokasi')
            .select('*')
            .eq('id_sekolah', idSekolah)
            .order('nama_lokasi')
            .order('id'),
        ),
      ),
  });

/** One asset's history, the newest entry first. */
export const assetHistory = (idSekolah: string, idAset: string) =>
  queryOptions({
    queryKey: ['inventaris_log', idAset],
    // The columns include the action, note and time from which the units in service are counted.
    // That count needs the whole history, hence the paging: a missing older note could hide the
    // start of a repair.
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('inventaris_log')
            .select('id,aksi,tipe_log,catatan,nama_petugas,created_at')
            .match({ id_sekolah: idSekolah, id_aset: idAset })
            .order('created_at', { ascending: false })
            .order('id'),
        ),
      ),
  });

/**
 * In milliseconds, so both counters are asked for twice a minute while a screen uses them.
 */
const POLL_MS = 30_000;

export const activeLoanCount = (idSekolah: string) =>
  queryOptions({
    ...AROUND_THE_WORK,
    queryKey: ['peminjaman_active_count', idSekolah],
    refetchInterval: POLL_MS,
    // With head set, the answer carries the exact count and no rows, so repeating it stays cheap.
    queryFn: async () =>
      countOf(
        await supabase
          .from('v_peminjaman_ringkas')
          .select('id', { count: 'exact', head: true })
          .eq('id_sekolah', idSekolah)
          .in('status', STATUS_PEMINJAMAN_AKTIF),
      ),
  });

export const pendingDamageCount = (idSekolah: string) =>
  queryOptions({
    ...AROUND_THE_WORK,
    queryKey: ['inventaris_laporan_rusak_count', idSekolah],
    refetchInterval: POLL_MS,
    // Reports leave this count as soon as their status is anything but pending.
    queryFn: async () =>
      countOf(
        await supabase
          .from('inventaris_laporan_kerusakan')
          .select('id', { count: 'exact', head: true })
          .eq('id_sekolah', idSekolah)
          .eq('status', 'pending'),
      ),
  });

/**
 * These are first words of query keys. Invalidating matches by prefix, so "inventaris_log" reaches
 * the history of every asset, but not "inventaris_log_global", which is a different word. A
 * mistyped name would match nothing without any error, so a new list that is to be refreshed must
 * be added here.
 */
type InventoryList =
  | 'inventaris_aset'
  | 'inventaris_aset_borrowable'
  | 'inventaris_aset_lapor'
  | 'inventaris_aset_laporan'
  | 'inventaris_kategori'
  | 'inventaris_laporan_kerusakan'
  | 'inventaris_laporan_rusak_count'
  | 'inventaris_log'
  | 'inventaris_log_global'
  | 'inventaris_log_laporan'
  | 'inventaris_lokasi'
  | 'inventaris_peminjaman'
  | 'inventaris_peminjaman_active'
  | 'peminjaman_active_count';

/** Reads these lists again wherever they are in use. */
export const refreshInventory = (...lists: InventoryList[]): Promise<unknown> =>
  Promise.all(lists.map(list => queryClient.invalidateQueries({ queryKey: [list] })));
