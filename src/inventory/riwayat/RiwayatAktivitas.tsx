import type { InventoryTabProps } from '../tabs';

export function RiwayatAktivitas({ user }: InventoryTabProps) {
  return <p>Riwayat {user.nama_sekolah}</p>;
}
