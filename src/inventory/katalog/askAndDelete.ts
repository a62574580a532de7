/*
 * Asks the user to confirm, deletes the asset and answers whether that happened. The lent units
 * are counted first, because the number goes both into the question and into the delete call.
 * Cancelling gives false; so does an error, once the user has been told of it.
 */
import { dialogService } from '@/core/app/dialogService';
import { tellFailure } from '@/core/app/tellFailure';
import type { CatalogueAsset } from '../assets/assets';
import { deleteAsset, lentUnits } from './mutations';

/** Whether the asset is gone. */
export async function askAndDelete(idSekolah: string, asset: CatalogueAsset): Promise<boolean> {
  try {
    const lent = await lentUnits(asset);
    const out = lent > 0 ? ` Saat ini ${lent} ${asset.satuan || 'unit'} masih dipinjam.` : '';
    const { isConfirmed } = await dialogService.fire({
      title: 'Hapus Aset?',
      text: `Anda yakin ingin menghapus ${asset.nama_barang}? Data tidak dapat dikembalikan.${out}`,
      icon: 'warning',
      danger: true,
      restsOn: [],
      showCancelButton: true,
      confirmButtonText: 'Ya, Hapus!',
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return false;
    await deleteAsset(idSekolah, asset, lent);
    dialogService.toast('Terhapus', 'success', 'Aset berhasil dihapus');
    return true;
  } catch (error) {
    tellFailure(error);
    return false;
  }
}
