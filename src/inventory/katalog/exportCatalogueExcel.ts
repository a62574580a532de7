import { type CatalogueAsset, showWord } from '../assets/assets';
import { keepWorkbook, plainSheet } from '../workbook';

/** Keeps assets as a workbook, once they are read. */
export const exportCatalogueExcel = (read: () => Promise<CatalogueAsset[]>): Promise<boolean> =>
  keepWorkbook(
    async () =>
      plainSheet(
        'Data Aset',
        (await read()).map((asset, i) => ({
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
        })),
      ),
    `Laporan_Aset_${Date.now()}.xlsx`,
    [],
  );
