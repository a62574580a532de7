import type { InventoryTabProps } from '../tabs';

export function KatalogAset({ user }: InventoryTabProps) {
  return <p>Katalog aset {user.nama_sekolah}</p>;
}
