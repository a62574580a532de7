import { plain } from '@/core/lib/text';
import type { AssetLogEntry, InventoryAsset } from '../assets/assets';
import { dayAndTime } from '../moments';

export type ActivityRow = Pick<AssetLogEntry, 'id' | 'aksi' | 'catatan' | 'nama_petugas' | 'created_at'> & {
  /** Null once the asset is gone. */
  inventaris_aset: Pick<InventoryAsset, 'nama_barang' | 'kode_inventaris'> | null;
};

/** Entries of one kind of action ("semua" for all) that hold the searched text. */
export function findActivity(rows: readonly ActivityRow[], search: string, action: string): ActivityRow[] {
  const text = plain(search);
  return rows.filter(
    ({ aksi, catatan, nama_petugas, inventaris_aset: asset }) =>
      (action === 'semua' || aksi?.toLowerCase().includes(action)) &&
      [catatan, nama_petugas, asset?.nama_barang, asset?.kode_inventaris]
        .join('\n')
        .toLowerCase()
        .includes(text),
  );
}

/** "04 Jan 2027, 09:15" */
export function showMoment(stored: string | null): string {
  if (!stored) return '-';
  const time = new Date(stored);
  if (Number.isNaN(time.getTime())) return stored;
  return dayAndTime(time).join(', ');
}
