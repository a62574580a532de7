import { supabase } from '@/core/backend/client';
import { escapePattern } from '@/core/backend/filters';
import { changedRows, chunked, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { randomUuid } from '@/core/lib/uuid';
import type { SessionUser } from '@/core/session/sessionRecord';
import { makeAssetCode } from '../shared/assetCode';
import { writeAssetLog } from '../shared/assetLog';
import type { CatalogueAsset, InventoryAsset } from '../shared/assets';
import { assetLocations, refreshInventory } from '../shared/queries';
import type { AssetDraft } from './assetDraft';
import type { ImportedAsset } from './importRows';
import { logOf, type Repair, stockAfter } from './repairs';

const GONE = 'Aset ini tidak ditemukan lagi atau tidak boleh Anda ubah. Daftar dimuat ulang.';
const BUSY = 'Stok aset ini sedang diubah oleh petugas lain. Silakan coba lagi.';

/** Every list that shows assets. */
const refreshAssets = () =>
  refreshInventory(
    'inventaris_aset',
    'inventaris_aset_borrowable',
    'inventaris_aset_lapor',
    'inventaris_aset_laporan',
    'inventaris_log',
    'inventaris_log_global',
    'inventaris_log_laporan',
  );

type Place = Pick<InventoryAsset, 'id_lokasi' | 'nama_lokasi'>;

/** Links names of places to the school's own, whatever their capitals; a new name becomes a place. */
async function placesFor(idSekolah: string, names: readonly string[]): Promise<(name: string) => Place> {
  const wanted = new Map(names.filter(Boolean).map(name => [name.toLowerCase(), name]));
  if (wanted.size === 0) return () => ({ id_lokasi: '', nama_lokasi: '' });
  const known = await queryClient.fetchQuery({ ...assetLocations(idSekolah), staleTime: 0 });
  const places = new Map(known.toReversed().map(place => [place.nama_lokasi.toLowerCase(), place]));
  const missing = [...wanted].flatMap(([key, nama_lokasi]) => (places.has(key) ? [] : [nama_lokasi]));
  if (missing.length > 0) {
    const added = await supabase
      .from('inventaris_lokasi')
      .insert(missing.map(nama_lokasi => ({ id_sekolah: idSekolah, nama_lokasi })))
      .select('*');
    for (const place of rowsOf(added)) places.set(place.nama_lokasi.toLowerCase(), place);
    void refreshInventory('inventaris_lokasi');
  }
  return name => {
    const place = places.get(name.toLowerCase());
    return { id_lokasi: place?.id ?? '', nama_lokasi: place?.nama_lokasi ?? '' };
  };
}

/** The codes that the school's assets carry, all or those with one beginning. */
async function takenCodes(idSekolah: string, beginning = ''): Promise<Set<string>> {
  const codes = supabase
    .from('inventaris_aset')
    .select('kode_inventaris')
    .eq('id_sekolah', idSekolah)
    .like('kode_inventaris', `${escapePattern(beginning)}%`)
    .order('id');
  return new Set(rowsOf(await supabaseFetchAll(codes)).flatMap(row => row.kode_inventaris ?? []));
}

/** A code that no asset of the school has yet. */
export async function freshAssetCode(idSekolah: string, prefix: string, year: number): Promise<string> {
  return makeAssetCode(prefix, year, await takenCodes(idSekolah, `${prefix}-${year}-`));
}

const STOCK = 'jumlah,jumlah_baik,jumlah_rusak_ringan,jumlah_rusak_berat';

export type Stock = Pick<
  InventoryAsset,
  'jumlah' | 'jumlah_baik' | 'jumlah_rusak_ringan' | 'jumlah_rusak_berat'
>;

const TRIES = 5;

/**
 * Changes an asset by what its stock is now, and only if it still is when the change arrives: two people who count the
 * same asset at once both get their way.
 */
async function changeStocked(
  idSekolah: string,
  id: string,
  change: (stock: Stock) => Partial<InventoryAsset>,
): Promise<void> {
  const own = { id, id_sekolah: idSekolah };
  for (let tries = 0; tries < TRIES; tries++) {
    const [stock] = rowsOf(await supabase.from('inventaris_aset').select(STOCK).match(own));
    if (!stock) throw new Error(GONE);
    let update = supabase.from('inventaris_aset').update(change(stock)).match(own);
    for (const column of ['jumlah', 'jumlah_baik', 'jumlah_rusak_ringan', 'jumlah_rusak_berat'] as const) {
      const count = stock[column];
      update = count === null ? update.is(column, null) : update.eq(column, count);
    }
    if (rowsOf(await update.select('id')).length > 0) return;
  }
  throw new Error(BUSY);
}

/** Whatever went wrong, what the lists show may be out of date. */
async function thenRefresh<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } finally {
    void refreshAssets();
  }
}

/**
 * Adds an asset or writes what its form holds; what is counted elsewhere stays. The `newId` of an asset is made with its
 * form: saved again after a lost answer, it is there once.
 */
export const saveAsset = (
  user: SessionUser,
  draft: AssetDraft,
  asset: CatalogueAsset | null,
  newId = randomUuid(),
): Promise<void> =>
  thenRefresh(async () => {
    const { id_sekolah } = user;
    const { nama_lokasi, ...typed } = draft;
    const placeOf = await placesFor(id_sekolah, [nama_lokasi.trim()]);
    const jumlah = draft.jumlah ?? 1;
    const year = draft.tahun_pengadaan ?? new Date().getFullYear();
    const record = {
      ...typed,
      ...placeOf(nama_lokasi.trim()),
      nama_barang: draft.nama_barang.trim(),
      kode_inventaris: draft.kode_inventaris || (await freshAssetCode(id_sekolah, 'AST', year)),
      jumlah,
      nilai_total: jumlah * (draft.harga_satuan ?? 0),
    };
    if (asset) {
      await changeStocked(id_sekolah, asset.id, stock => ({
        ...record,
        ...(jumlah !== stock.jumlah && {
          jumlah_baik: Math.max(0, (stock.jumlah_baik ?? stock.jumlah ?? 0) + jumlah - (stock.jumlah ?? 0)),
        }),
      }));
    }
    const id_aset =
      asset?.id ??
      changedRows(
        await supabase
          .from('inventaris_aset')
          .upsert({ ...record, id: newId, id_sekolah, jumlah_baik: jumlah })
          .select('id'),
        'Aset belum tersimpan.',
      )[0]!.id;
    const entry = asset
      ? { aksi: 'perbaikan', catatan: `Informasi aset diperbarui oleh ${user.nama || 'Admin'}.` }
      : {
          aksi: 'pendaftaran',
          catatan: `Aset baru didaftarkan ke sistem (${jumlah} ${draft.satuan}).`,
        };
    // The asset itself is safe: a gap in its history is no reason to call it unsaved.
    await writeAssetLog(user, { id_aset, ...entry }).catch(error => console.error('Log error:', error));
  });

/** Moves units between good and damaged, where the event does that. */
export const moveUnits = (user: SessionUser, idAset: string, repair: Repair): Promise<void> =>
  thenRefresh(() => changeStocked(user.id_sekolah, idAset, stock => stockAfter(stock, repair)));

export const logRepair = (user: SessionUser, idAset: string, repair: Repair): Promise<void> =>
  thenRefresh(() => writeAssetLog(user, { id_aset: idAset, ...logOf(repair) }));

export const deleteAsset = (idSekolah: string, id: string): Promise<void> =>
  thenRefresh(async () => {
    const own = { id, id_sekolah: idSekolah };
    changedRows(await supabase.from('inventaris_aset').delete().match(own).select('id'), GONE);
  });

/** Gives assets one new place and returns how many have moved. */
export const moveAssets = (user: SessionUser, ids: readonly string[], name: string): Promise<number> =>
  thenRefresh(async () => {
    const place = (await placesFor(user.id_sekolah, [name]))(name);
    let count = 0;
    for (const some of chunked(ids)) {
      const moved = await supabase
        .from('inventaris_aset')
        .update(place)
        .eq('id_sekolah', user.id_sekolah)
        .in('id', some)
        .select('id');
      const entries = rowsOf(moved).map(({ id }) => ({
        id_aset: id,
        aksi: 'pindah_lokasi',
        lokasi_baru: place.nama_lokasi,
        catatan: 'Aset dipindahkan secara massal',
      }));
      if (entries.length > 0) await writeAssetLog(user, entries);
      count += entries.length;
    }
    if (count === 0) throw new Error(GONE);
    return count;
  });

/**
 * Adds all rows of a sheet, or none. `prefixOf` says how the codes of a category begin. Rows with an `id` are there once,
 * also when they are sent again after a lost answer.
 */
export const importAssetRows = (
  idSekolah: string,
  rows: readonly (ImportedAsset & { id?: string })[],
  prefixOf: (kategori: string) => string,
): Promise<void> =>
  thenRefresh(async () => {
    const names = rows.map(({ nama_lokasi }) => nama_lokasi?.trim() ?? '');
    const [placeOf, taken] = await Promise.all([placesFor(idSekolah, names), takenCodes(idSekolah)]);
    for (const { kode_inventaris } of rows) if (kode_inventaris) taken.add(kode_inventaris);
    const year = new Date().getFullYear();
    const { error } = await supabase.from('inventaris_aset').upsert(
      rows.map((row, i) => ({
        ...row,
        ...placeOf(names[i]!),
        id_sekolah: idSekolah,
        nama_barang: row.nama_barang || 'Tanpa Nama',
        kode_inventaris: row.kode_inventaris || makeAssetCode(prefixOf(row.kategori), year, taken),
        nilai_total: (row.jumlah ?? 0) * (row.harga_satuan ?? 0),
        is_dapat_dipinjam: true,
      })),
      { ignoreDuplicates: true },
    );
    if (error) throw new Error(error.message || 'Terjadi kesalahan saat mengunggah data.');
  });
