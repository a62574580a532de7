import { supabase } from '@/core/backend/client';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { AssetLogEntry } from './assets';

type NewEntry = Pick<AssetLogEntry, 'id_aset' | 'aksi' | 'catatan'> &
  Partial<Pick<AssetLogEntry, 'kondisi_lama' | 'kondisi_baru' | 'lokasi_baru'>>;

/** Adds to the history of assets, in the user's name. `nameless` signs for an account without a name. */
export async function writeAssetLog(
  user: SessionUser,
  entries: NewEntry | readonly NewEntry[],
  nameless: 'Admin' | 'Sistem' = 'Admin',
): Promise<void> {
  const { error } = await supabase.from('inventaris_log').insert(
    [entries].flat().map(entry => ({
      ...entry,
      id_sekolah: user.id_sekolah,
      id_petugas: user.username || 'sistem',
      nama_petugas: user.nama || nameless,
    })),
  );
  if (error) throw new Error(error.message);
}
