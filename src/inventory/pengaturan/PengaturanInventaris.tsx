import type { InventoryTabProps } from '../tabs';

export function PengaturanInventaris({ user }: InventoryTabProps) {
  return <p>Pengaturan {user.nama_sekolah}</p>;
}
