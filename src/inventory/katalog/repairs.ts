import { damagedUnits, goodUnits } from '../assets/assetStock';
import type { InventoryAsset } from '../assets/assets';

type Stock = Pick<InventoryAsset, 'jumlah' | 'jumlah_rusak_ringan' | 'jumlah_rusak_berat'>;

export type RepairEvent = 'mulai' | 'selesai' | 'rusak';
export type DamageKind = 'rusak_ringan' | 'rusak_berat';

export interface Repair {
  event: RepairEvent;
  units: number;
  kind: DamageKind;
  remark: string;
}

/** How many units an event can happen to. A service of sound units, which older entries hold, can be ended too. */
export function unitsFor(event: RepairEvent, stock: Stock, inService: number): number {
  const damaged = damagedUnits(stock);
  if (event === 'rusak') return goodUnits(stock);
  return event === 'mulai' ? Math.max(0, damaged - inService) : Math.max(damaged, inService);
}

/** What is wrong with a number of units, in the words for its user; null when nothing is. */
export function refusalOf(
  stock: Stock,
  inService: number,
  { event, units }: Pick<Repair, 'event' | 'units'>,
): string | null {
  const most = unitsFor(event, stock, inService);
  if (units < 1) return 'Jumlah barang harus minimal 1';
  if (units <= most) return null;
  if (event === 'rusak') return `Hanya ada ${most} barang berstatus baik`;
  if (event === 'selesai') return `Hanya ada ${most} barang berstatus rusak`;
  return most > 0
    ? `Hanya ada ${most} barang rusak yang belum diservis`
    : 'Tidak ada barang rusak yang belum diservis. Catat dulu kerusakannya lewat "Lapor Rusak".';
}

/**
 * By how much the event changes the damaged units. Repaired ones come from the chosen kind of damage first, then from the
 * other.
 */
export function damageBy(
  stock: Stock,
  { event, units, kind }: Omit<Repair, 'remark'>,
): Record<DamageKind, number> {
  const change = { rusak_ringan: 0, rusak_berat: 0 };
  if (event === 'rusak') change[kind] = units;
  if (event === 'selesai') {
    const other = kind === 'rusak_ringan' ? 'rusak_berat' : 'rusak_ringan';
    const first = Math.min(units, stock[`jumlah_${kind}`] ?? 0);
    change[kind] -= first;
    change[other] -= Math.min(units - first, stock[`jumlah_${other}`] ?? 0);
  }
  return change;
}

/** The entry in the asset's history. Units in service are counted from these sentences. */
export function logOf({ event, units, kind, remark }: Repair): { aksi: string; catatan: string } {
  if (event === 'rusak')
    return {
      aksi: 'pendaftaran',
      catatan: `Melaporkan ${units} unit mengalami kerusakan (${kind === 'rusak_berat' ? 'Berat' : 'Ringan'}). Keterangan: ${remark}`,
    };
  return {
    aksi: 'perbaikan',
    catatan:
      event === 'mulai'
        ? `Mulai proses servis/perbaikan untuk ${units} unit. Keterangan: ${remark}`
        : `Selesai proses perbaikan untuk ${units} unit. Barang kembali berstatus Baik. Keterangan: ${remark}`,
  };
}
