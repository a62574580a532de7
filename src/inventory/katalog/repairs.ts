import { damagedUnits, goodUnits } from '../shared/assetStock';
import type { InventoryAsset } from '../shared/assets';

type Stock = Pick<InventoryAsset, 'jumlah' | 'jumlah_rusak_ringan' | 'jumlah_rusak_berat'>;

export type RepairEvent = 'mulai' | 'selesai' | 'rusak';
export type DamageKind = 'rusak_ringan' | 'rusak_berat';

export interface Repair {
  event: RepairEvent;
  units: number;
  kind: DamageKind;
  remark: string;
}

/** What stands in the way of an entry, in the words for its user; null when nothing does. */
export function refusalOf(stock: Stock, { event, units, remark }: Repair): string | null {
  const [good, damaged] = [goodUnits(stock), damagedUnits(stock)];
  if (units < 1) return 'Jumlah barang harus minimal 1';
  if (event === 'selesai' && units > damaged) return `Hanya ada ${damaged} barang berstatus rusak`;
  if (event === 'rusak' && units > good) return `Hanya ada ${good} barang berstatus baik`;
  return remark.trim() ? null : 'Keterangan tidak boleh kosong';
}

/** The counts after the event. Repaired units come from the chosen kind of damage first, then from the other. */
export function stockAfter(stock: Stock, { event, units, kind }: Repair) {
  const counts = {
    rusak_ringan: stock.jumlah_rusak_ringan ?? 0,
    rusak_berat: stock.jumlah_rusak_berat ?? 0,
  };
  let good = goodUnits(stock);
  if (event === 'selesai') {
    if (units > damagedUnits(stock)) throw new Error('Jumlah melebihi total barang yang rusak');
    const other = kind === 'rusak_ringan' ? 'rusak_berat' : 'rusak_ringan';
    const first = Math.min(units, counts[kind]);
    counts[kind] -= first;
    counts[other] -= units - first;
    good += units;
  } else if (event === 'rusak') {
    if (units > good) throw new Error('Jumlah melebihi stok kondisi baik');
    counts[kind] += units;
    good -= units;
  }
  return {
    jumlah_baik: good,
    jumlah_rusak_ringan: counts.rusak_ringan,
    jumlah_rusak_berat: counts.rusak_berat,
  };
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
