import type { InventoryTabProps } from '../tabs';

export function PeminjamanAset({ user }: InventoryTabProps) {
  return <p>Peminjaman aset {user.nama_sekolah}</p>;
}
