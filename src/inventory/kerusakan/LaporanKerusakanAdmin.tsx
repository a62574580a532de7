import type { InventoryTabProps } from '../tabs';

export function LaporanKerusakanAdmin({ user }: InventoryTabProps) {
  return <p>Laporan kerusakan {user.nama_sekolah}</p>;
}
