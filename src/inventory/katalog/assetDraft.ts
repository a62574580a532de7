/*
 * Describes what the asset form edits, how it starts and what it accepts. A draft begins with
 * defaults or with a copy of an existing asset, where a missing code or place becomes an empty
 * string. The check answers with messages keyed by field, and an empty object means that it found
 * nothing wrong.
 */
import { showAmount } from '@/ui/numbers';
import type { CatalogueAsset } from '../assets/assets';

/** What the form of an asset holds. */
export type AssetDraft = Pick<
  CatalogueAsset,
  | 'merk'
  | 'tipe'
  | 'foto'
  | 'kategori'
  | 'jumlah'
  | 'satuan'
  | 'kondisi'
  | 'sumber_dana'
  | 'tahun_pengadaan'
  | 'harga_satuan'
  | 'is_dapat_dipinjam'
> & { nama_barang: string; kode_inventaris: string; nama_lokasi: string };

export const newAsset = (): AssetDraft => ({
  kode_inventaris: '',
  nama_barang: '',
  merk: '',
  tipe: '',
  kategori: 'meubelair',
  nama_lokasi: '',
  jumlah: 1,
  satuan: 'unit',
  kondisi: 'baik',
  sumber_dana: 'BOS',
  tahun_pengadaan: new Date().getFullYear(),
  harga_satuan: 0,
  is_dapat_dipinjam: false,
  foto: '',
});

export const draftOf = (asset: CatalogueAsset): AssetDraft => ({
  kode_inventaris: asset.kode_inventaris ?? '',
  nama_barang: asset.nama_barang,
  merk: asset.merk,
  tipe: asset.tipe,
  kategori: asset.kategori,
  nama_lokasi: asset.nama_lokasi ?? '',
  jumlah: asset.jumlah,
  satuan: asset.satuan,
  kondisi: asset.kondisi,
  sumber_dana: asset.sumber_dana,
  tahun_pengadaan: asset.tahun_pengadaan,
  harga_satuan: asset.harga_satuan,
  is_dapat_dipinjam: asset.is_dapat_dipinjam,
  foto: asset.foto,
});

export const FIRST_YEAR = 1990;
/** No school has more of one thing: a larger number is a slip of the finger. */
export const MOST_UNITS = 1_000_000;

/** What is missing or out of range, by field, in words for the user. */
export function draftProblems(draft: AssetDraft): Partial<Record<keyof AssetDraft, string>> {
  // Read at each call, so that the upper limit follows the calendar in a form left open over New
  // Year.
  const thisYear = new Date().getFullYear();
  const { nama_barang, jumlah, tahun_pengadaan: year } = draft;
  // Spreading false adds nothing, so a field gets a key just when its check fails. An amount of
  // null is refused, while a year of null passes as unknown. An amount of 2.5 is refused, 1 and
  // 1,000,000 are both allowed.
  return {
    ...(!nama_barang.trim() && { nama_barang: 'Nama barang harus diisi' }),
    ...((jumlah === null || jumlah < 1 || jumlah > MOST_UNITS || !Number.isInteger(jumlah)) && {
      jumlah: `Isi bilangan bulat, 1 sampai ${showAmount(MOST_UNITS)}`,
    }),
    ...(year !== null &&
      (year < FIRST_YEAR || year > thisYear || !Number.isInteger(year)) && {
        tahun_pengadaan: `Isi tahun ${FIRST_YEAR} sampai ${thisYear}`,
      }),
  };
}
