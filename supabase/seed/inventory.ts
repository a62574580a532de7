import { addDays } from '../../src/core/lib/dates.ts';
import { moment } from './clock.ts';
import { uuid } from './random.ts';
import type { Rows } from './rows.ts';
import type { School } from './school.ts';

const CATEGORIES = { elektronik: 'ELK', mebel: 'MBL', 'alat olahraga': 'OLR', 'alat laboratorium': 'LAB' };

interface Asset {
  nama: string;
  merk: string;
  kategori: keyof typeof CATEGORIES;
  lokasi: string;
  jumlah: number;
  rusak?: number;
  harga: number;
  tahun: number;
  dana: string;
  pinjam?: boolean;
}

const ASSETS: Asset[] = [
  {
    nama: 'Proyektor',
    merk: 'Lumina X300',
    kategori: 'elektronik',
    lokasi: 'Ruang Guru',
    jumlah: 6,
    rusak: 1,
    harga: 5_400_000,
    tahun: 2023,
    dana: 'BOS',
    pinjam: true,
  },
  {
    nama: 'Laptop',
    merk: 'Nusa Book 14',
    kategori: 'elektronik',
    lokasi: 'Lab Komputer',
    jumlah: 32,
    rusak: 2,
    harga: 6_250_000,
    tahun: 2024,
    dana: 'YAYASAN',
  },
  {
    nama: 'Pengeras suara portabel',
    merk: 'Gema 12',
    kategori: 'elektronik',
    lokasi: 'Gudang',
    jumlah: 2,
    harga: 2_100_000,
    tahun: 2022,
    dana: 'KOMITE',
    pinjam: true,
  },
  {
    nama: 'Meja siswa',
    merk: '-',
    kategori: 'mebel',
    lokasi: 'Gudang',
    jumlah: 24,
    rusak: 5,
    harga: 450_000,
    tahun: 2019,
    dana: 'BOS',
  },
  {
    nama: 'Lemari arsip',
    merk: '-',
    kategori: 'mebel',
    lokasi: 'Ruang Tata Usaha',
    jumlah: 4,
    harga: 1_850_000,
    tahun: 2020,
    dana: 'YAYASAN',
  },
  {
    nama: 'Bola voli',
    merk: 'Garuda',
    kategori: 'alat olahraga',
    lokasi: 'Gudang',
    jumlah: 10,
    rusak: 3,
    harga: 185_000,
    tahun: 2025,
    dana: 'BOS',
    pinjam: true,
  },
  {
    nama: 'Mikroskop',
    merk: 'Optika M1',
    kategori: 'alat laboratorium',
    lokasi: 'Lab IPA',
    jumlah: 8,
    harga: 2_750_000,
    tahun: 2021,
    dana: 'HIBAH',
  },
];

export function inventoryRows({ id_sekolah, staff, today }: School): Rows {
  const places = [...new Set(ASSETS.map(asset => asset.lokasi))];
  const placeId = (name: string) => uuid(id_sekolah, 'lokasi', name);
  const assetId = (name: string) => uuid(id_sekolah, 'aset', name);
  const code = (asset: Asset) =>
    `${CATEGORIES[asset.kategori]}-${asset.tahun}-${String(ASSETS.indexOf(asset) + 1).padStart(4, '0')}`;
  const reporter = staff.find(person => person.username.startsWith('guru')) ?? staff[0]!;
  const keeper = staff.find(person => person.role.includes('sarpras')) ?? staff[0]!;
  const report = (asset: Asset, ago: number, deskripsi_kerusakan: string, done: boolean) => ({
    id: uuid(id_sekolah, 'rusak', asset.nama),
    id_sekolah,
    id_aset: assetId(asset.nama),
    kode_inventaris: code(asset),
    nama_aset: asset.nama,
    username_pelapor: reporter.username,
    nama_pelapor: reporter.nama,
    role_pelapor: 'guru',
    tingkat_kerusakan: 'rusak_ringan',
    deskripsi_kerusakan,
    lokasi_kerusakan: asset.lokasi,
    status: done ? 'selesai' : 'pending',
    id_petugas_proses: done ? keeper.username : null,
    nama_petugas_proses: done ? keeper.nama : null,
    catatan_proses: done ? 'Lampu diganti, sudah dicoba dan terang kembali.' : null,
    processed_at: done ? moment(addDays(today, 2 - ago), '09:40') : null,
    created_at: moment(addDays(today, -ago), '12:50'),
  });
  const [projector, laptop] = ASSETS as [Asset, Asset];
  return {
    inventaris_kategori: Object.entries(CATEGORIES).map(([nama_kategori, prefix]) => ({
      id: uuid(id_sekolah, 'kategori', prefix),
      id_sekolah,
      nama_kategori,
      prefix,
    })),
    inventaris_lokasi: places.map(nama_lokasi => ({ id: placeId(nama_lokasi), id_sekolah, nama_lokasi })),
    inventaris_aset: ASSETS.map((asset, i) => ({
      id: assetId(asset.nama),
      id_sekolah,
      kode_inventaris: code(asset),
      nama_barang: asset.nama,
      merk: asset.merk,
      satuan: 'unit',
      kategori: asset.kategori,
      id_lokasi: placeId(asset.lokasi),
      nama_lokasi: asset.lokasi,
      jumlah: asset.jumlah,
      kondisi: 'baik',
      jumlah_baik: asset.jumlah - (asset.rusak ?? 0),
      jumlah_rusak_ringan: asset.rusak ?? 0,
      jumlah_rusak_berat: 0,
      sumber_dana: asset.dana,
      tahun_pengadaan: asset.tahun,
      harga_satuan: asset.harga,
      nilai_total: asset.harga * asset.jumlah,
      is_dapat_dipinjam: asset.pinjam ?? false,
      created_at: moment(addDays(today, -120 + i), '09:00'),
    })),
    inventaris_laporan_kerusakan: [
      report(laptop, 1, 'Dua laptop tidak mengisi daya walau adaptor sudah ditukar.', false),
      report(projector, 19, 'Gambar redup dan berkedip setelah sepuluh menit.', true),
    ],
  };
}
