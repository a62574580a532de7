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
  UserRoundCheck,
  Wallet,
} from 'lucide-react';
import type { PagePath } from '@/core/app/pageTable';
import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { Icon } from '@/ui/icon';

export interface LauncherModule {
  /** Also the key under which counts for the card are stored. */
  id: string;
  title: string;
  description: string;
  icon: Icon;
  path: PagePath;
  /** Normalised roles; an empty list means everybody. */
  roles: readonly string[];
}

const OFFICE = ['tata_usaha', 'admin_tu', 'staf_tu'];

/** The cards in the order in which they are shown. */
export const LAUNCHER_MODULES: readonly LauncherModule[] = [
  {
    id: 'command-center',
    title: 'Command Center',
    description: 'Executive Dashboard & Pemantauan Data Strategis Sekolah.',
    icon: ChartNoAxesCombined,
    path: '/command-center',
    roles: ['kepala_sekolah', 'system_owner', 'admin_akademik'],
  },
  {
    id: 'absensi',
    title: 'Kehadiran & Absensi',
    description: 'Pemantauan kehadiran guru dan staf sekolah.',
    icon: UserRoundCheck,
    path: '/absensi',
    roles: [],
  },
  {
    id: 'eoffice',
    title: 'E-Office & RORUZO',
    description: 'Sistem Informasi Akademik dan Persuratan Sekolah.',
    icon: BriefcaseBusiness,
    path: '/e-office',
    roles: ['kepala_sekolah', ...OFFICE, 'guru'],
  },
  {
    id: 'ibadah',
    title: 'Ubudiyyah Harian',
    description: 'Jurnal ibadah spiritual dan ibadah wajib harian.',
    icon: MoonStar,
    path: '/ibadah',
    roles: ['guru', 'siswa'],
  },
  {
    id: 'tatib',
    title: 'Buku Tata Tertib',
    description: 'Pencatatan pelanggaran dan kedisiplinan siswa.',
    icon: BookOpenCheck,
    path: '/tatib',
    roles: ['kepala_sekolah', 'tatib'],
  },
  {
    id: 'piket',
    title: 'Meja Piket Guru',
    description: 'Jurnal harian, tamu, dan kontrol kelas jam kosong.',
    icon: ClipboardClock,
    path: '/piket',
    roles: ['kepala_sekolah', 'guru_piket'],
  },
  {
    id: 'keuangan',
    title: 'Portal Keuangan',
    description: 'Manajemen RKAS, kas, dan transaksi pembayaran.',
    icon: Wallet,
    path: '/keuangan',
    roles: [...OFFICE, 'admin_keuangan', 'kasir'],
  },
  {
    id: 'eraport',
    title: 'E-Raport',
    description: 'Manajemen nilai, evaluasi akademik, dan cetak rapor.',
    icon: GraduationCap,
    path: '/eraport',
    roles: ['kepala_sekolah', 'admin_akademik', 'wali_kelas'],
  },
  {
    id: 'game_hub',
    title: 'Game Hub',
    description: 'Media Pembelajaran TaviGames Interaktif.',
    icon: Gamepad2,
    path: '/games',
    roles: ['kepala_sekolah', 'staf_tu', 'admin_akademik', 'guru', 'siswa'],
  },
  {
    id: 'inventaris',
    title: 'Inventaris Sarpras',
    description: 'Manajemen Aset dan Fasilitas Sekolah.',
    icon: Package,
    path: '/inventaris',
    roles: ['kepala_sekolah', ...OFFICE, 'guru', 'sarpras'],
  },
  {
    id: 'bk',
    title: 'Bimbingan Konseling',
    description: 'Manajemen kasus, rekam medis siswa, dan penjadwalan sesi BK.',
    icon: MessagesSquare,
    path: '/bk',
    roles: ['kepala_sekolah', 'guru_bk'],
  },
  {
    id: 'ljk',
    title: 'Scanner LJK',
    description:
      'Dual Fungsi OMR: Cetak & scan LJK ber-QR otomatis atau koreksi lembar LJK eksternal/cetakan luar.',
    icon: ScanLine,
    path: '/ljk',
    roles: ['kepala_sekolah', 'admin_akademik', 'guru', 'wali_kelas'],
  },
];

export function filterLauncherModules(held: readonly string[]): LauncherModule[] {
  return LAUNCHER_MODULES.filter(
    ({ roles }) =>
      roles.length === 0 || held.includes('super_admin') || roles.some(role => held.includes(role)),
  );
}

const POSITIVE_DISCIPLINE = {
  title: 'Dispo (Disiplin Positif)',
  description: 'Apresiasi karakter baik, restitusi, dan pembinaan ramah anak.',
  icon: HeartHandshake,
};

/** The discipline book leaves its school's mode on the device; positive discipline is the usual one. */
function usesPositiveDiscipline(idSekolah: string): boolean {
  const mode = localStorage.getItem(`tavinelo_tatib_mode_${idSekolah}`);
  return mode === null || mode === 'sra';
}

/** The cards a user sees. A homeroom class makes its teacher a `wali_kelas` here, whatever the role text says. */
export function launcherModules(
  record: Pick<SessionUser, 'role' | 'id_sekolah' | 'waliKelas' | 'wali_kelas'>,
): LauncherModule[] {
  const held = normalizeRoles(record.role);
  const homeroom = record.waliKelas || record.wali_kelas;
  if (homeroom && homeroom !== '-') held.push('wali_kelas');
  const modules = filterLauncherModules(held);
  if (!usesPositiveDiscipline(record.id_sekolah)) return modules;
  return modules.map(module => (module.id === 'tatib' ? { ...module, ...POSITIVE_DISCIPLINE } : module));
}
