import type { Database } from '@/core/backend/database.types';

type Tables = Database['public']['Tables'];

/** One named thing, held in any number of like units. */
export type InventoryAsset = Tables['inventaris_aset']['Row'];

/** What the catalogue and everything that it opens needs to know of an asset. */
export const CATALOGUE_COLUMNS =
  'id,kode_inventaris,nama_barang,merk,tipe,kategori,id_lokasi,nama_lokasi,jumlah,satuan,kondisi,jumlah_rusak_ringan,jumlah_rusak_berat,sumber_dana,tahun_pengadaan,harga_satuan,nilai_total,is_dapat_dipinjam,foto';

export type CatalogueAsset = Pick<
  InventoryAsset,
  | 'id'
  | 'kode_inventaris'
  | 'nama_barang'
  | 'merk'
  | 'tipe'
  | 'kategori'
  | 'id_lokasi'
  | 'nama_lokasi'
  | 'jumlah'
  | 'satuan'
  | 'kondisi'
  | 'jumlah_rusak_ringan'
  | 'jumlah_rusak_berat'
  | 'sumber_dana'
  | 'tahun_pengadaan'
  | 'harga_satuan'
  | 'nilai_total'
  | 'is_dapat_dipinjam'
  | 'foto'
>;

export type AssetCategory = Tables['inventaris_kategori']['Row'];
export type AssetLocation = Tables['inventaris_lokasi']['Row'];
/** One event in an asset's life. */
export type AssetLogEntry = Tables['inventaris_log']['Row'];
export type AssetLoan = Tables['inventaris_peminjaman']['Row'];
export type DamageReport = Tables['inventaris_laporan_kerusakan']['Row'];

/** Where an asset lies that nobody has given a place. */
export const MAIN_STORE = 'Stok Gudang Utama';

export const placeOf = ({ nama_lokasi }: Pick<InventoryAsset, 'nama_lokasi'>): string =>
  nama_lokasi || MAIN_STORE;

/** A stored word as people read it: "rusak_ringan" is "rusak ringan". */
export const showWord = (word: string | null | undefined): string => (word ?? '').replace('_', ' ');

/** The same with each word capitalised. */
export const showTitle = (word: string | null | undefined): string =>
  showWord(word).replace(/(^|\s)\S/g, letter => letter.toUpperCase());

/** What a school begins with that has named no categories of its own. */
export const DEFAULT_ASSET_CATEGORIES = [
  { nama_kategori: 'elektronik', prefix: 'ELK' },
  { nama_kategori: 'meubelair', prefix: 'MBL' },
  { nama_kategori: 'bangunan', prefix: 'BGN' },
  { nama_kategori: 'olahraga', prefix: 'ORG' },
  { nama_kategori: 'lab', prefix: 'LAB' },
  { nama_kategori: 'perpustakaan', prefix: 'PRP' },
  { nama_kategori: 'kendaraan', prefix: 'KND' },
  { nama_kategori: 'lainnya', prefix: 'LLN' },
] as const;

export const CONDITIONS = [
  { value: 'baik', label: 'Baik' },
  { value: 'rusak_ringan', label: 'Rusak Ringan' },
  { value: 'rusak_berat', label: 'Rusak Berat' },
] as const;

export const FUNDS = [
  { value: 'BOS', label: 'Dana BOS' },
  { value: 'YAYASAN', label: 'Yayasan' },
  { value: 'KOMITE', label: 'Komite' },
  { value: 'HIBAH', label: 'Hibah' },
  { value: 'LAINNYA', label: 'Lainnya' },
] as const;

export const conditionTone = (kondisi: string | null): 'good' | 'attention' | 'trouble' =>
  kondisi === 'baik' ? 'good' : kondisi === 'rusak_ringan' ? 'attention' : 'trouble';
