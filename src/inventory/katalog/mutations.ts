import { supabase } from '@/core/backend/client';
import { escapePattern } from '@/core/backend/filters';
import { changedRows, chunked, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { randomUuid } from '@/core/lib/uuid';
import type { SessionUser } from '@/core/session/sessionRecord';
import { makeAssetCode } from '../assets/assetCode';
import { writeAssetLog } from '../assets/assetLog';
import { damagedUnits } from '../assets/assetStock';
import type { CatalogueAsset, InventoryAsset } from '../assets/assets';
import { assetLocations, refreshInventory } from '../assets/queries';
import { isLent, STATUS_PEMINJAMAN_AKTIF } from '../peminjaman/loans';
import { type AssetDraft, draftOf } from './assetDraft';
import { type ImportedAsset, identified } from './importRows';
import { damageBy, logOf, type Repair } from './repairs';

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

const STOCK = 'jumlah,jumlah_rusak_ringan,jumlah_rusak_berat,harga_satuan';
type Stock = Pick<InventoryAsset, 'jumlah' | 'jumlah_rusak_ringan' | 'jumlah_rusak_berat' | 'harga_satuan'>;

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
    for (const [column, count] of Object.entries(stock))
      update = count === null ? update.is(column, null) : update.eq(column, count);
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
 * Adds an asset, or changes what its form changed: what is counted elsewhere or was entered meanwhile stays. The `newId`
 * of an asset is made with its form: saved again after a lost answer, it is there once.
 */
export const saveAsset = (
  user: SessionUser,
  draft: AssetDraft,
  asset: CatalogueAsset | null,
  newId = randomUuid(),
): Promise<void> =>
  thenRefresh(async () => {
    const { id_sekolah } = user;
    const year = draft.tahun_pengadaan ?? new Date().getFullYear();
    const typed = {
      ...draft,
      nama_barang: draft.nama_barang.trim(),
      nama_lokasi: draft.nama_lokasi.trim(),
      kode_inventaris: draft.kode_inventaris || (await freshAssetCode(id_sekolah, 'AST', year)),
      jumlah: draft.jumlah ?? 1,
    };
    const { nama_lokasi, ...change } = asset ? changedFields(draftOf(asset), typed) : typed;
    const place = nama_lokasi === undefined ? {} : (await placesFor(id_sekolah, [nama_lokasi]))(nama_lokasi);
    if (asset) {
      await changeStocked(id_sekolah, asset.id, stock => ({
        ...change,
        ...place,
        ...(change.jumlah !== undefined && { jumlah_baik: goodAmong(change.jumlah, stock) }),
        nilai_total: totalValue({ ...stock, ...change }),
      }));
    } else {
      const record = { ...typed, ...place, id: newId, id_sekolah, jumlah_baik: typed.jumlah };
      changedRows(
        await supabase
          .from('inventaris_aset')
          .upsert({ ...record, nilai_total: totalValue(typed) })
          .select('id'),
        'Aset belum tersimpan.',
      );
    }
    const entry = asset
      ? { aksi: 'perbaikan', catatan: `Informasi aset diperbarui oleh ${user.nama || 'Admin'}.` }
      : {
          aksi: 'pendaftaran',
          catatan: `Aset baru didaftarkan ke sistem (${typed.jumlah} ${draft.satuan}).`,
        };
    // The asset itself is safe: a gap in its history is no reason to call it unsaved.
    await writeAssetLog(user, { id_aset: asset?.id ?? newId, ...entry }).catch(error =>
      console.error('Log error:', error),
    );
  });

const totalValue = ({ jumlah, harga_satuan }: Pick<InventoryAsset, 'jumlah' | 'harga_satuan'>) =>
  (jumlah ?? 0) * (harga_satuan ?? 0);

function goodAmong(jumlah: number, stock: Stock): number {
  const damaged = damagedUnits(stock);
  if (jumlah >= damaged) return jumlah - damaged;
  throw new Error(
    `Aset ini memiliki ${damaged} unit rusak, jadi jumlahnya minimal ${damaged}. Catat dulu perbaikannya, lalu kurangi jumlahnya.`,
  );
}

/** Notes what happened to units and counts them where they now belong. `id` is that of the entry. */
export const recordRepair = (asset: CatalogueAsset, repair: Repair, id: string): Promise<void> =>
  thenRefresh(async () => {
    const { rusak_ringan, rusak_berat } = damageBy(asset, repair);
    const { aksi, catatan } = logOf(repair);
    const { error } = await supabase.rpc('catat_kondisi_aset', {
      p_id: id,
      p_id_aset: asset.id,
      p_aksi: aksi,
      p_catatan: catatan,
      p_rusak_ringan: rusak_ringan,
      p_rusak_berat: rusak_berat,
    });
    if (error) throw new Error(error.message);
  });

type ShownAsset = Pick<CatalogueAsset, 'id' | 'jumlah' | 'kondisi' | 'nama_lokasi'>;

/** How many units of an asset are out of the house. */
export async function lentUnits({ id }: Pick<CatalogueAsset, 'id'>): Promise<number> {
  const loans = supabase.from('inventaris_peminjaman').select('jumlah,status').eq('id_aset', id);
  return rowsOf(await loans.in('status', STATUS_PEMINJAMAN_AKTIF))
    .filter(({ status }) => isLent(status))
    .reduce((sum, { jumlah }) => sum + jumlah, 0);
}

/** Only as it was shown, and while as many units are `lent` as its keeper was told. */
export const deleteAsset = (
  id_sekolah: string,
  { id, jumlah, kondisi, nama_lokasi }: ShownAsset,
  lent: number,
) =>
  thenRefresh(() => {
    const shown = { jumlah, kondisi, nama_lokasi };
    const removal = supabase.rpc('hapus_aset', { p_id: id, p_terlihat: shown, p_dipinjam: lent });
    return deleteRow('inventaris_aset', { id, id_sekolah }, shown, GONE, removal);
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
 * Adds the rows of a sheet that the school doesn't have yet, all or none, and returns how many there were. `prefixOf` says
 * how the codes of a category begin.
 */
export const importAssetRows = (
  idSekolah: string,
  rows: readonly ImportedAsset[],
  prefixOf: (kategori: string) => string,
): Promise<number> =>
  thenRefresh(async () => {
    const taken = await takenCodes(idSekolah);
    const fresh = identified(idSekolah, rows).filter(
      ({ kode_inventaris }) => !kode_inventaris || !taken.has(kode_inventaris),
    );
    if (fresh.length === 0) return 0;
    const names = fresh.map(({ nama_lokasi }) => nama_lokasi?.trim() ?? '');
    const placeOf = await placesFor(idSekolah, names);
    for (const { kode_inventaris } of fresh) if (kode_inventaris) taken.add(kode_inventaris);
    const year = new Date().getFullYear();
    const added = await supabase
      .from('inventaris_aset')
      .upsert(
        fresh.map((row, i) => ({
          ...row,
          ...placeOf(names[i]!),
          id_sekolah: idSekolah,
          nama_barang: row.nama_barang || 'Tanpa Nama',
          kode_inventaris: row.kode_inventaris || makeAssetCode(prefixOf(row.kategori), year, taken),
          nilai_total: totalValue(row),
          is_dapat_dipinjam: true,
        })),
        { ignoreDuplicates: true },
      )
      .select('id');
    return rowsOf(added).length;
  });
