/*
 * Holds the table of launcher cards and decides which of them a user gets. filterLauncherModules
 * sends each entry through isOpenTo, which asks the route guard and adds two rules of its own, one
 * for the damage report and one for the discipline book. What remains keeps the order of the
 * table. The discipline card is then reworded if the school's stored mode calls for it. The mode
 * is read from localStorage at each call, so a change shows at the next call and does not by
 * itself cause a render.
 */
import {
  BookOpenCheck,
  BriefcaseBusiness,
  ChartNoAxesCombined,
  ClipboardClock,
  Gamepad2,
  GraduationCap,
  HeartHandshake,
  MessagesSquare,
  MoonStar,
  Package,
  ScanLine,
  Sprout,
  TriangleAlert,
  UserRoundCheck,
  Wallet,
} from 'lucide-react';
import type { PagePath } from '@/core/app/pageTable';
import { mayOpenPath } from '@/core/app/RoleGuard';
import type { SessionUser } from '@/core/session/sessionRecord';
import { mayUseBook } from '@/discipline/shared/access';
import type { Icon } from '@/ui/icon';

/**
 * One card. The path is typed as PagePath, so a card cannot name a page that type does not know.
 */
export interface LauncherModule {
  /** Also the key under which counts for the card are stored. */
  id: string;
  /**
   * Title, description and icon are what is shown, and the discipline card may have all three
   * replaced. Logic should compare the id or the path instead.
   */
  title: string;
  description: string;
  icon: Icon;
  path: PagePath;
}

/**
 * Just the fields the access checks need, so that a caller can pass less than a whole session.
 */
type CardReader = Pick<SessionUser, 'role' | 'id_sekolah' | 'waliKelas' | 'wali_kelas'>;

/** The cards in the order in which they are shown. */
export const LAUNCHER_MODULES: readonly LauncherModule[] = [
  {
    id: 'command-center',
    title: 'Command Center',
    description: 'Executive Dashboard & Pemantauan Data Strategis Sekolah.',
    icon: ChartNoAxesCombined,
    path: '/command-center',
  },
  {
    id: 'absensi',
    title: 'Kehadiran & Absensi',
    description: 'Pemantauan kehadiran guru dan staf sekolah.',
    icon: UserRoundCheck,
    path: '/absensi',
  },
  {
    id: 'eoffice',
    title: 'E-Office & RORUZO',
    description: 'Sistem Informasi Akademik dan Persuratan Sekolah.',
    icon: BriefcaseBusiness,
    path: '/e-office',
  },
  {
    id: 'ibadah',
    title: 'Ubudiyyah Harian',
    description: 'Jurnal ibadah spiritual dan ibadah wajib harian.',
    icon: MoonStar,
    path: '/ibadah',
  },
  {
    id: 'tatib',
    title: 'Buku Tata Tertib',
    description: 'Pencatatan pelanggaran dan kedisiplinan siswa.',
    icon: BookOpenCheck,
    path: '/tatib',
  },
  {
    id: 'piket',
    title: 'Meja Piket Guru',
    description: 'Jurnal harian, tamu, dan kontrol kelas jam kosong.',
    icon: ClipboardClock,
    path: '/piket',
  },
  {
    id: 'keuangan',
    title: 'Portal Keuangan',
    description: 'Manajemen RKAS, kas, dan transaksi pembayaran.',
    icon: Wallet,
    path: '/keuangan',
  },
  {
    id: 'eraport',
    title: 'E-Raport',
    description: 'Manajemen nilai, evaluasi akademik, dan cetak rapor.',
    icon: GraduationCap,
    path: '/eraport',
  },
  {
    id: 'p5',
    title: 'Raport P5',
    description: 'Penilaian Projek Penguatan Profil Pelajar Pancasila.',
    icon: Sprout,
    path: '/p5',
  },
  {
    id: 'game_hub',
    title: 'Game Hub',
    description: 'Media Pembelajaran TaviGames Interaktif.',
    icon: Gamepad2,
    path: '/games',
  },
  {
    id: 'inventaris',
    title: 'Inventaris Sarpras',
    description: 'Manajemen Aset dan Fasilitas Sekolah.',
    icon: Package,
    path: '/inventaris',
  },
  {
    id: 'lapor-rusak',
    title: 'Lapor Kerusakan',
    description: 'Laporkan aset sekolah yang rusak kepada petugas sarpras.',
    icon: TriangleAlert,
    path: '/inventaris/lapor-rusak',
  },
  {
    id: 'bk',
    title: 'Bimbingan Konseling',
    description: 'Manajemen kasus, rekam medis siswa, dan penjadwalan sesi BK.',
    icon: MessagesSquare,
    path: '/bk',
  },
  {
    id: 'ljk',
    title: 'Scanner LJK',
    description:
      'Dual Fungsi OMR: Cetak & scan LJK ber-QR otomatis atau koreksi lembar LJK eksternal/cetakan luar.',
    icon: ScanLine,
    path: '/ljk',
  },
];

/** A card stands for whoever may open its page. */
function isOpenTo(record: CardReader, { path }: LauncherModule): boolean {
  // The inventory has its own button for it.
  if (path === '/inventaris/lapor-rusak' && mayOpenPath(record, '/inventaris')) return false;
  // An extra condition, not a substitute: a role that passes mayUseBook must still pass the route
  // check below.
  if (path === '/tatib' && !mayUseBook(record.role)) return false;
  // The same guard function that bannerFeed asks, so cards and banners agree on who may open a
  // page.
  return mayOpenPath(record, path);
}

/**
 * Spread over the tatib card. It has no id and no path, so the card keeps its badge count and its
 * destination.
 */
const POSITIVE_DISCIPLINE = {
  title: 'Dispo (Disiplin Positif)',
  description: 'Apresiasi karakter baik, restitusi, dan pembinaan ramah anak.',
  icon: HeartHandshake,
};

/** The discipline book leaves its school's mode on the device; positive discipline is the usual one. */
function usesPositiveDiscipline(idSekolah: string): boolean {
  // The key carries the school id, so schools used on one device keep separate modes. No entry or
  // "sra" means positive discipline; other values, such as "konvensional", leave the card as the
  // table has it.
  const mode = localStorage.getItem(`tavinelo_tatib_mode_${idSekolah}`);
  return mode === null || mode === 'sra';
}

/** The cards a user sees. */
export function filterLauncherModules(record: CardReader): LauncherModule[] {
  const modules = LAUNCHER_MODULES.filter(module => isOpenTo(record, module));
  if (!usesPositiveDiscipline(record.id_sekolah)) return modules;
  // A changed copy replaces the card. Writing into the module itself would alter the shared table,
  // and the new title would remain after the mode had changed back.
  return modules.map(module => (module.id === 'tatib' ? { ...module, ...POSITIVE_DISCIPLINE } : module));
}
