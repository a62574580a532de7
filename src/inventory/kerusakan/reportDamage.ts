import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { messageOf } from '@/core/lib/text';
import { enqueueOfflineWrite } from '@/core/offline/queue';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { InventoryAsset } from '../shared/assets';
import { storeDamagePhoto } from '../shared/photos';
import type { DamageLevel } from './words';

export type ReportedAsset = Pick<
  InventoryAsset,
  'id' | 'kode_inventaris' | 'nama_barang' | 'kategori' | 'nama_lokasi' | 'jumlah'
>;

/** Everything that can break, by name; also for rooms without signal. */
export const reportableAssets = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['inventaris_aset_lapor', idSekolah],
    queryFn: async (): Promise<ReportedAsset[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('inventaris_aset')
            .select('id,kode_inventaris,nama_barang,kategori,nama_lokasi,jumlah')
            .eq('id_sekolah', idSekolah)
            .order('nama_barang')
            .order('id'),
        ),
      ),
  });

const MOST_HITS = 20;

export function searchAssets(assets: readonly ReportedAsset[], text: string): ReportedAsset[] {
  const wanted = text.trim().toLowerCase();
  return assets
    .filter(({ nama_barang, kode_inventaris, nama_lokasi }) =>
      [nama_barang, kode_inventaris, nama_lokasi].some(part => part?.toLowerCase().includes(wanted)),
    )
    .slice(0, MOST_HITS);
}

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
  const table = 'inventaris_laporan_kerusakan';
  if (!navigator.onLine) {
    if (foto)
      throw new Error('Laporan dengan foto memerlukan koneksi internet. Hapus foto untuk simpan offline.');
    await enqueueOfflineWrite({ module: 'inventaris', table, action: 'insert', payload: [row] });
    return 'offline';
  }
  const foto_url = foto ? await uploadPhoto('kerusakan', user, foto) : '';
  const { error } = await supabase.from(table).insert({ ...row, ...(await readReporter(user)), foto_url });
  // It had arrived before; only the answer was lost.
  if (error && error.code !== '23505') throw new Error(error.message);
  return 'online';
}

export const uploadPhoto = (
  folder: Parameters<typeof storeDamagePhoto>[0],
  { id_sekolah }: SessionUser,
  photo: File,
): Promise<string> =>
  storeDamagePhoto(folder, id_sekolah, photo).catch(cause => {
    throw new Error(`Gagal upload foto: ${messageOf(cause)}`, { cause });
  });
