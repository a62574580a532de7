import type { InventoryTabProps } from '../tabs';

export function QRMaker({ user }: InventoryTabProps) {
  return <p>Label {user.nama_sekolah}</p>;
}
