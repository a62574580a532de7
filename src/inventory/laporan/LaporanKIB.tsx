import type { InventoryTabProps } from '../tabs';

export function LaporanKIB({ user }: InventoryTabProps) {
  return <p>Laporan {user.nama_sekolah}</p>;
}
