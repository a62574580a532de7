import { anyOf } from '@/core/backend/filters';
import { copiesOf } from './assetStock';
import type { AssetCategory, InventoryAsset } from './assets';

const FIRST = 1000;
/** After so many codes in use the numbers of a category and year are running out, and get one more digit. */
const TRIES = 1000;

/** A new code such as "ELK-2026-4711" that no other asset has; it joins the taken ones. */
export function makeAssetCode(prefix: string, year: number | string, taken: Set<string>): string {
  for (let tries = 0; ; tries++) {
    const lowest = FIRST * 10 ** Math.floor(tries / TRIES);
    const code = `${prefix}-${year}-${lowest + Math.floor(Math.random() * 9 * lowest)}`;
    if (taken.has(code)) continue;
    taken.add(code);
    return code;
  }
}

const spaced = (name: string) => name.toLowerCase().replaceAll('_', ' ');

/** How the codes of a category begin: as the school has settled it, else like the category itself. */
export function codePrefix(
  kategori: string,
  categories: readonly Pick<AssetCategory, 'id' | 'nama_kategori' | 'prefix' | 'prefix_kode'>[],
): string {
  const own = categories.find(
    ({ id, nama_kategori }) => spaced(nama_kategori) === spaced(kategori) || id === kategori,
  );
  return (own?.prefix || own?.prefix_kode || kategori.slice(0, 3) || 'AST').toUpperCase();
}

type Labelled = Pick<InventoryAsset, 'id' | 'kode_inventaris' | 'jumlah'>;

/** What the label on each unit of an asset carries: its code, numbered when there are several units. */
export function assetLabelPayload({ id, kode_inventaris, jumlah }: Labelled, copy: number): string {
  if (!kode_inventaris) return id;
  return copiesOf({ jumlah }) > 1 ? `${kode_inventaris}-${copy}` : kode_inventaris;
}

/** What the sticker of a whole asset carries. */
export const stickerPayload = (
  asset: Pick<InventoryAsset, 'id' | 'kode_inventaris' | 'nama_barang'>,
): string => JSON.stringify({ id: asset.id, kode: asset.kode_inventaris || null, nama: asset.nama_barang });

/** The code of one unit's label: that of its asset, and the unit's number. */
const UNIT = /^(.+)-([1-9]\d*)$/;

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** An either-or filter for all assets that a scanned text can stand for; `findScannedAsset` tells which of them it is. */
export function scannedConditions(text: string): string {
  const sticker = readSticker(text);
  const isText = (code: unknown): code is string => typeof code === 'string';
  const codes = [text, sticker?.kode, UNIT.exec(text.trim())?.[1]].filter(isText);
  const ids = [text, sticker?.id].filter(isText).filter(id => UUID.test(id));
  return anyOf([
    ...codes.map(code => ['kode_inventaris', 'eq', code] as const),
    ...ids.map(id => ['id', 'eq', id] as const),
  ]);
}

/** Finds the asset behind a scanned or typed code, also behind the school's own stickers and numbered labels. */
export function findScannedAsset<Asset extends Labelled>(
  text: string,
  assets: readonly Asset[],
): Asset | undefined {
  const exact = (code: unknown) =>
    code ? assets.find(({ id, kode_inventaris }) => kode_inventaris === code || id === code) : undefined;
  const found = exact(text);
  if (found) return found;
  if (text.trimStart().startsWith('{')) {
    const sticker = readSticker(text);
    return exact(sticker?.id) ?? exact(sticker?.kode);
  }
  const [, code, copy] = UNIT.exec(text.trim()) ?? [];
  return code === undefined
    ? undefined
    : assets.find(asset => asset.kode_inventaris === code && Number(copy) <= copiesOf(asset));
}

function readSticker(text: string): { id?: unknown; kode?: unknown } | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
