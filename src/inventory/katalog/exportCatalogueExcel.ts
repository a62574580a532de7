import { dialogService } from '@/core/app/dialogService';
import { type CatalogueAsset, showWord } from '../shared/assets';
import { keepRows } from '../shared/workbook';

/** Keeps the listed assets as a workbook. */
export async function exportCatalogueExcel(assets: readonly CatalogueAsset[]): Promise<void> {
  if (assets.length === 0) return void dialogService.fire('Info', 'Tidak ada data untuk diekspor', 'info');
  const rows = assets.map((asset, i) => ({
    No: i + 1,
    'Kode Inventaris': asset.kode_inventaris,
    'Nama Barang': asset.nama_barang,
    'Merk/Tipe': `${asset.merk ?? ''} ${asset.tipe ?? ''}`.trim(),
    Kategori: asset.kategori,
    Kondisi: showWord(asset.kondisi) || '-',
    Lokasi: asset.nama_lokasi || '-',
    Tahun: asset.tahun_pengadaan ?? '-',
    'Sumber Dana': asset.sumber_dana || '-',
    Jumlah: asset.jumlah,
    Satuan: asset.satuan,
    'Harga Satuan': asset.harga_satuan,
    'Nilai Total': asset.nilai_total,
    'Bisa Dipinjam': asset.is_dapat_dipinjam ? 'Ya' : 'Tidak',
  }));
  await keepRows('Data Aset', rows, `Laporan_Aset_${Date.now()}.xlsx`);
}
