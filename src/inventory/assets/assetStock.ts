import type { InventoryAsset } from './assets';

type Counts = Pick<InventoryAsset, 'jumlah' | 'jumlah_rusak_ringan' | 'jumlah_rusak_berat'>;
type Condition = Counts & Pick<InventoryAsset, 'kondisi'>;

export const damagedUnits = ({ jumlah_rusak_ringan, jumlah_rusak_berat }: Counts): number =>
  (jumlah_rusak_ringan ?? 0) + (jumlah_rusak_berat ?? 0);

/** By the counts alone. */
export const goodUnits = (asset: Counts): number => Math.max(0, (asset.jumlah ?? 0) - damagedUnits(asset));

export interface UnitsByCondition {
  total: number;
  good: number;
  light: number;
  heavy: number;
}

/** For sums: an asset without counts of damage is as a whole what its condition says. */
function byCondition(asset: Condition, total: number): UnitsByCondition {
  const light = asset.jumlah_rusak_ringan ?? 0;
  const heavy = asset.jumlah_rusak_berat ?? 0;
  if (light > 0 || heavy > 0) return { total, good: Math.max(0, total - light - heavy), light, heavy };
  return {
    total,
    good: asset.kondisi === 'rusak_ringan' || asset.kondisi === 'rusak_berat' ? 0 : total,
    light: asset.kondisi === 'rusak_ringan' ? total : 0,
    heavy: asset.kondisi === 'rusak_berat' ? total : 0,
  };
}

/** An asset with its damage counted: what was entered as damaged has no counts until the first repair of it. */
export function withDamageCounted<Asset extends Condition>(asset: Asset): Asset {
  const { light, heavy } = byCondition(asset, asset.jumlah ?? 0);
  return { ...asset, jumlah_rusak_ringan: light, jumlah_rusak_berat: heavy };
}

/** The sums of the reports, where a thing that is listed is there at least once. */
export const reportUnits = (assets: readonly Condition[]): UnitsByCondition =>
  sum(assets.map(asset => byCondition(asset, asset.jumlah || 1)));

/** Stickers that an asset needs, and units that its price counts for. */
export const copiesOf = ({ jumlah }: Pick<InventoryAsset, 'jumlah'>): number => Math.max(1, jumlah || 1);

function sum(parts: readonly UnitsByCondition[]): UnitsByCondition {
  const all = { total: 0, good: 0, light: 0, heavy: 0 };
  for (const part of parts) {
    all.total += part.total;
    all.good += part.good;
    all.light += part.light;
    all.heavy += part.heavy;
  }
  return all;
}
