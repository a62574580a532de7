import type { Database } from '@/core/backend/database.types';

type Tables = Database['public']['Tables'];

/** One named thing, held in any number of like units. */
export type InventoryAsset = Tables['inventaris_aset']['Row'];
export type AssetCategory = Tables['inventaris_kategori']['Row'];
export type AssetLocation = Tables['inventaris_lokasi']['Row'];
/** One event in an asset's life. */
export type AssetLogEntry = Tables['inventaris_log']['Row'];
export type AssetLoan = Tables['inventaris_peminjaman']['Row'];
export type DamageReport = Tables['inventaris_laporan_kerusakan']['Row'];

/** Loans that hold units of the stock: a request does so from the moment it is made. */
export const STATUS_PEMINJAMAN_AKTIF = ['pending', 'disetujui', 'dipinjam', 'terlambat'] as const;

/** Where an asset lies that nobody has given a place. */
export const MAIN_STORE = 'Stok Gudang Utama';

export const placeOf = ({ nama_lokasi }: Pick<InventoryAsset, 'nama_lokasi'>): string =>
  nama_lokasi || MAIN_STORE;

/** A stored word as people read it: "rusak_ringan" is "rusak ringan". */
export const showWord = (word: string | null | undefined): string => (word ?? '').replace('_', ' ');

/** The same with each word capitalised. */
export const showTitle = (word: string | null | undefined): string =>
  showWord(word).replace(/(^|\s)\S/g, letter => letter.toUpperCase());

export const CONDITIONS = [
  { value: 'baik', label: 'Baik' },
  { value: 'rusak_ringan', label: 'Rusak Ringan' },
  { value: 'rusak_berat', label: 'Rusak Berat' },
] as const;

export const conditionTone = (kondisi: string | null): 'good' | 'attention' | 'trouble' =>
  kondisi === 'baik' ? 'good' : kondisi === 'rusak_ringan' ? 'attention' : 'trouble';
