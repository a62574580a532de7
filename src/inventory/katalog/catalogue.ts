import { groupBy } from '@/core/lib/groupBy';
import { compareNatural } from '@/core/lib/text';
import { type CatalogueAsset, MAIN_STORE, placeOf } from '../shared/assets';

export interface CatalogueFilter {
  search: string;
  kategori: string;
  kondisi: string;
  sumber_dana: string;
}

export const NO_FILTER: CatalogueFilter = { search: '', kategori: '', kondisi: '', sumber_dana: '' };

/** Forms, imports and older records write one word in several ways: "alat tulis" and "Alat_Tulis". */
const plain = (word: string | null) => (word ?? '').toLowerCase().replace(/[\s_]+/g, ' ');

/** An asset with what a search looks through, made ready once for every letter that is typed. */
export interface IndexedAsset {
  asset: CatalogueAsset;
  text: string;
}

export const indexAssets = (assets: readonly CatalogueAsset[]): IndexedAsset[] =>
  assets.map(asset => ({
    asset,
    text: [asset.nama_barang, asset.kode_inventaris, asset.nama_lokasi].join('\n').toLowerCase(),
  }));

const CHOICES = ['kategori', 'kondisi', 'sumber_dana'] as const;

export function findAssets(index: readonly IndexedAsset[], filter: CatalogueFilter): CatalogueAsset[] {
  const search = filter.search.trim().toLowerCase();
  const wanted = CHOICES.filter(key => filter[key]).map(key => [key, plain(filter[key])] as const);
  return index
    .filter(
      ({ asset, text }) => text.includes(search) && wanted.every(([key, word]) => plain(asset[key]) === word),
    )
    .map(({ asset }) => asset);
}

/** Room by room, the main store first; within a room the order stays. */
export function byRoom(assets: readonly CatalogueAsset[]): CatalogueAsset[] {
  const rooms = groupBy(assets, placeOf);
  return [...rooms.keys()]
    .sort((a, b) => Number(b === MAIN_STORE) - Number(a === MAIN_STORE) || compareNatural(a, b))
    .flatMap(room => rooms.get(room)!);
}
