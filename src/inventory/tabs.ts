/*
 * Keeps the one table of the inventory's tabs, from which both the list offered to a user and the
 * first screen to load are taken. Each entry joins its texts and icon to a screen whose code is
 * imported on demand. tabsFor narrows the table by the user's rights and keeps its order, while
 * fetchFirstTab starts the import of whatever entry stands first.
 */
import {
  Boxes,
  FileSpreadsheet,
  HandHelping,
  History,
  type LucideIcon,
  QrCode,
  Settings,
  TriangleAlert,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { screen } from '@/core/app/screen';
import type { SessionUser } from '@/core/session/sessionRecord';

/**
 * An id added here needs an entry in INVENTORY_TABS as well: the compiler checks that an entry's
 * id is known, not that an id has an entry.
 */
export type TabId =
  'katalog' | 'peminjaman' | 'laporan_kerusakan' | 'qrmaker' | 'laporan' | 'riwayat' | 'pengaturan';

export interface InventoryTabProps {
  user: SessionUser;
}

interface InventoryTab {
  id: TabId;
  label: string;
  subtitle: string;
  icon: LucideIcon;
  /** Its name in the bar of phones; the others wait behind the bar's last button. */
  bar?: string;
  /** Open to everybody who may enter the inventory. */
  forAll?: boolean;
  /**
   * Besides being drawn, a screen can fetch its code beforehand through load, which fetchFirstTab
   * relies on.
   */
  Screen: ComponentType<InventoryTabProps> & { load: () => Promise<unknown> };
}

/**
 * Position counts: the first entry is loaded without a look at forAll, so a managers' tab at the
 * top would be fetched for other users too.
 */
const INVENTORY_TABS: readonly InventoryTab[] = [
  {
    id: 'katalog',
    label: 'Katalog Aset',
    subtitle: 'Kelola inventaris, stok ruangan, dan mutasi aset sekolah.',
    icon: Boxes,
    bar: 'Katalog',
    forAll: true,
    Screen: screen(() => import('./katalog/KatalogAset'), 'KatalogAset'),
  },
  {
    id: 'peminjaman',
    label: 'Peminjaman',
    subtitle: 'Pantau pengajuan, serah terima, dan pengembalian barang.',
    icon: HandHelping,
    bar: 'Pinjam',
    forAll: true,
    Screen: screen(() => import('./peminjaman/PeminjamanAset'), 'PeminjamanAset'),
  },
  {
    id: 'laporan_kerusakan',
    label: 'Laporan Rusak',
    subtitle: 'Tindak lanjuti tiket kerusakan fasilitas dari warga sekolah.',
    icon: TriangleAlert,
    bar: 'Rusak',
    Screen: screen(() => import('./kerusakan/LaporanKerusakanAdmin'), 'LaporanKerusakanAdmin'),
  },
  {
    id: 'qrmaker',
    label: 'Cetak QR',
    subtitle: 'Buat label QR aset massal dan tempel di setiap unit.',
    icon: QrCode,
    Screen: screen(() => import('./label/QRMaker'), 'QRMaker'),
  },
  {
    id: 'laporan',
    label: 'Laporan & KIB',
    subtitle: 'Rekapitulasi nilai aset dan ekspor Kartu Inventaris Barang.',
    icon: FileSpreadsheet,
    bar: 'Laporan',
    Screen: screen(() => import('./laporan/LaporanKIB'), 'LaporanKIB'),
  },
  {
    id: 'riwayat',
    label: 'Riwayat Log',
    subtitle: 'Audit kronologis perubahan, mutasi, dan perbaikan aset.',
    icon: History,
    Screen: screen(() => import('./riwayat/RiwayatAktivitas'), 'RiwayatAktivitas'),
  },
  {
    id: 'pengaturan',
    label: 'Pengaturan',
    subtitle: 'Master kategori barang, ruangan, dan format kode otomatis.',
    icon: Settings,
    Screen: screen(() => import('./pengaturan/PengaturanInventaris'), 'PengaturanInventaris'),
  },
];

/**
 * An entry without forAll is hidden by default: users who aren't managers get katalog and
 * peminjaman, managers all seven.
 */
export const tabsFor = (isManager: boolean): readonly InventoryTab[] =>
  INVENTORY_TABS.filter(({ forAll }) => forAll || isManager);

/** Fetches the code of the first tab beside the frame's own and not after it. */
export function fetchFirstTab(): void {
  // A failure is met again, and told, when the tab is drawn.
  INVENTORY_TABS[0]?.Screen.load().catch(() => undefined);
}
