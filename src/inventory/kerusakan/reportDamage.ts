/*
 * Covers the way from finding a broken asset to sending the report about it. Up to a thousand
 * assets of the school are loaded as a list; typed and scanned lookups try that list first and
 * turn to the server only when it may be cut short. submitDamageReport builds a row from the
 * chosen asset and the user and hands it to sendRows, along with a callback that uploads the photo
 * and looks up the reporter.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { rowsOf } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { messageOf } from '@/core/lib/text';
import { sendRows } from '@/core/offline/sendRows';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Loadable } from '@/ui/AsyncView';
import { findScannedAsset } from '../assets/assetCode';
import type { InventoryAsset } from '../assets/assets';
import { damagePhoto, type StoredPhoto, storePhoto } from '../assets/photos';
import { readScannedAsset } from '../assets/queries';
import type { DamageLevel } from './words';

/**
 * The same columns that assetsOf selects; a field added here has to be added there too.
 */
export type ReportedAsset = Pick<
  InventoryAsset,
  'id' | 'kode_inventaris' | 'nama_barang' | 'kategori' | 'nama_lokasi' | 'jumlah'
>;

/** The most rows that an answer holds, and more than most schools have. */
const KEPT = 1000;
/**
 * Caps the search on the device and the one on the server alike.
 */
const MOST_HITS = 20;

/**
 * Begins a new query at each call, already bound to the school, so that callers add only their own
 * filter, order and limit.
 */
const assetsOf = (idSekolah: string) =>
  supabase
    .from('inventaris_aset')
    .select('id,kode_inventaris,nama_barang,kategori,nama_lokasi,jumlah')
    .eq('id_sekolah', idSekolah);

/** The first thousand things by name, also for rooms without signal. What lies beyond is asked for. */
export const reportableAssets = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['inventaris_aset_lapor', idSekolah],
    // The id settles the order of equal names, so the cut at KEPT falls at the same place each
    // time.
    queryFn: async (): Promise<ReportedAsset[]> =>
      rowsOf(await assetsOf(idSekolah).order('nama_barang').order('id').limit(KEPT)),
  });

/**
 * 999 rows are surely the whole list. Exactly 1000 may have been cut off, so they count as
 * incomplete.
 */
const hasAll = (known: readonly ReportedAsset[]) => known.length < KEPT;

/**
 * Finds the text anywhere in name, code or place; a null field simply does not match. The list's
 * order is kept, so the hits are the first twenty by name.
 */
function searchAssets(assets: readonly ReportedAsset[], text: string): ReportedAsset[] {
  const wanted = text.toLowerCase();
  return assets
    .filter(({ nama_barang, kode_inventaris, nama_lokasi }) =>
      [nama_barang, kode_inventaris, nama_lokasi].some(part => part?.toLowerCase().includes(wanted)),
    )
    .slice(0, MOST_HITS);
}

/** What a typed text may mean, by name. Without a connection, as far as the device knows. */
export const assetHits = (
  idSekolah: string,
  text: string,
  { data: known }: Pick<Loadable<ReportedAsset[]>, 'data'>,
) =>
  queryOptions({
    queryKey: ['inventaris_aset_lapor', idSekolah, 'cari', text.trim(), known?.length],
    enabled: known !== undefined && text.trim() !== '',
    networkMode: 'always',
    // The assertions on known rest on enabled, which holds the query back until the list is there.
    // The list's length is part of the key, so a list that has grown is searched anew.
    queryFn: async (): Promise<ReportedAsset[]> => {
      const found = searchAssets(known!, text.trim());
      // With 640 known assets the local hits are final. With 1000 and a connection, the server's
      // answer replaces them and is not merged with them.
      if (hasAll(known!) || !navigator.onLine) return found;
      const columns = ['nama_barang', 'kode_inventaris', 'nama_lokasi'];
      // The percent signs let ilike match anywhere in a column, as includes does on the device.
      // They are added after the escaping, which sees only the typed text.
      const pattern = `%${escapePattern(text.trim())}%`;
      const hits = assetsOf(idSekolah).or(anyOf(columns.map(column => [column, 'ilike', pattern])));
      return rowsOf(await hits.order('nama_barang').order('id').limit(MOST_HITS));
    },
  });

/** The asset behind a scanned code. */
export async function scannedAsset(
  idSekolah: string,
  text: string,
  known: readonly ReportedAsset[],
): Promise<ReportedAsset | undefined> {
  const found = findScannedAsset(text, known);
  // A hit in the list needs no request, and a miss is final when the list is whole. Only a miss in
  // a full thousand goes to the server.
  return found || hasAll(known) ? found : readScannedAsset(idSekolah, text);
}

/**
 * The id comes with the form and is not made on sending, so the same form sent twice carries the
 * same id.
 */
export interface DamageForm {
  id: string;
  asset: ReportedAsset;
  tingkat: DamageLevel;
  lokasi: string;
  deskripsi: string;
  foto: File | null;
}

/** How the staff register names the reporter; without an entry there, as the account does. */
async function readReporter({ id_sekolah, username, nama, role }: SessionUser) {
  // A failed read leaves data null and an unknown user gives no rows; both end in the account's
  // own name and role.
  const { data } = await supabase
    .from('pegawai')
    .select('nama,jabatan_struktural')
    .match({ id_sekolah, nip_nik: username })
    .limit(1);
  const [person] = data ?? [];
  return { nama_pelapor: person?.nama || nama, role_pelapor: person?.jabatan_struktural || role };
}

/** Sends a report, or keeps it on the device until there is a connection. */
export async function submitDamageReport(user: SessionUser, form: DamageForm): Promise<'online' | 'offline'> {
  const { id, asset, foto } = form;
  // The row as it stands without the server's help: the account's name and role, and no photo.
  // complete replaces exactly these three fields.
  const row = {
    id,
    id_sekolah: user.id_sekolah,
    id_aset: asset.id,
    kode_inventaris: asset.kode_inventaris,
    nama_aset: asset.nama_barang,
    username_pelapor: user.username,
    nama_pelapor: user.nama,
    role_pelapor: user.role,
    tingkat_kerusakan: form.tingkat,
    deskripsi_kerusakan: form.deskripsi,
    lokasi_kerusakan: form.lokasi,
    foto_url: '',
    status: 'pending',
  };
  // Checked before sendRows, so nothing has been sent or kept when this throws.
  if (foto && !navigator.onLine)
    throw new Error('Laporan dengan foto memerlukan koneksi internet. Hapus foto untuk simpan offline.');
  const table = 'inventaris_laporan_kerusakan';
  const photo = foto && damagePhoto('kerusakan', user.id_sekolah, foto);
  const files = photo ? [{ ...photo, place: ['foto_url'] }] : undefined;
  // The upload comes first: if it fails, no row is returned. The later spread wins, so the
  // register's name and role replace those of the account.
  const complete = async () => {
    const foto_url = photo ? await uploadPhoto(photo) : '';
    return [{ ...row, ...(await readReporter(user)), foto_url }];
  };
  return (await sendRows('inventaris', table, [row], { files, complete })) ? 'offline' : 'online';
}

/**
 * Also used for the photo of the repair. The new message names the step that failed and keeps the
 * first error as its cause.
 */
export const uploadPhoto = (photo: StoredPhoto): Promise<string> =>
  storePhoto(photo).catch(cause => {
    throw new Error(`Gagal upload foto: ${messageOf(cause)}`, { cause });
  });
