import {
  BookCopy,
  BookOpenText,
  CalendarDays,
  CalendarRange,
  ChartNoAxesCombined,
  ClipboardCheck,
  ClipboardPenLine,
  FileClock,
  GraduationCap,
  IdCard,
  KeyRound,
  LayoutDashboard,
  type LucideIcon,
  Mail,
  Megaphone,
  NotebookPen,
  ScanSearch,
  Shuffle,
  TableProperties,
  UserRoundCheck,
  UserStar,
  UsersRound,
} from 'lucide-react';
import { isSmaSchoolName, isWaliKelasUser } from '../session/roles';
import type { PagePath } from './pageTable';

export interface MenuContext {
  schoolName?: string | null;
  waliKelas?: string | null;
  userRoles?: readonly string[];
}

export interface MenuItem {
  id: string;
  path: PagePath;
  label: string;
  icon: LucideIcon;
  /** Text colour class of the icon. */
  color: string;
  role: readonly string[];
  showCondition?: (context: MenuContext) => boolean;
}

export interface MenuGroup {
  groupName: string;
  role: readonly string[];
  items: MenuItem[];
}

const TOP = ['system_owner', 'super_admin'];
const LEADERS = [...TOP, 'admin_akademik', 'kepala_sekolah'];
const TEACHING = [...LEADERS, 'guru'];
const OFFICE = [...TOP, 'admin_tu', 'staf_tu', 'kepala_sekolah'];
const EVERYDAY = [
  ...LEADERS,
  'admin_tu',
  'staf_tu',
  'guru',
  'wali_kelas',
  'admin_keuangan',
  'kasir',
  'sarpras',
  'tatib',
];
const GENERAL = [...LEADERS, 'guru', 'admin_tu', 'staf_tu', 'admin_keuangan', 'sarpras', 'tatib'];

const seesAdmissions = ({ schoolName, waliKelas, userRoles }: MenuContext) => {
  if (!isSmaSchoolName(schoolName)) return false;
  if (!userRoles) return true;
  return userRoles.some(role => LEADERS.includes(role)) || isWaliKelasUser(userRoles, waliKelas);
};

export const MAIN_MENU_GROUPS: MenuGroup[] = [
  {
    groupName: 'Utama',
    role: EVERYDAY,
    items: [
      {
        id: 'dashboard',
        path: '/e-office',
        label: 'Dashboard Utama',
        icon: LayoutDashboard,
        color: 'text-blue-600',
        role: EVERYDAY,
      },
    ],
  },
  {
    groupName: 'Akademik',
    role: [...TEACHING, 'wali_kelas', 'tatib'],
    items: [
      {
        id: 'jadwal',
        path: '/jadwal',
        label: 'Jadwal Mengajar',
        icon: CalendarRange,
        color: 'text-indigo-600',
        role: TEACHING,
      },
      {
        id: 'absensi',
        path: '/presensi',
        label: 'Absensi Kelas',
        icon: ClipboardCheck,
        color: 'text-emerald-600',
        role: TEACHING,
      },
      {
        id: 'jurnal',
        path: '/jurnal',
        label: 'Riwayat Jurnal',
        icon: NotebookPen,
        color: 'text-sky-600',
        role: TEACHING,
      },
      {
        id: 'nilai',
        path: '/nilai',
        label: 'Input Nilai',
        icon: ClipboardPenLine,
        color: 'text-violet-600',
        role: TEACHING,
      },
      {
        id: 'penugasan',
        path: '/penugasan',
        label: 'Penugasan & PR',
        icon: BookOpenText,
        color: 'text-amber-600',
        role: TEACHING,
      },
      {
        id: 'siswa',
        path: '/siswa',
        label: 'Portal Siswa',
        icon: GraduationCap,
        color: 'text-cyan-700',
        role: TEACHING,
      },
      {
        id: 'walikelas',
        path: '/walikelas',
        label: 'Ruang Wali Kelas',
        icon: UserStar,
        color: 'text-rose-600',
        role: [...TEACHING, 'wali_kelas'],
        showCondition: ({ userRoles = [], waliKelas }) => isWaliKelasUser(userRoles, waliKelas),
      },
    ],
  },
  {
    groupName: 'Monitoring',
    role: [...TEACHING, 'tatib', 'guru_piket'],
    items: [
      {
        id: 'rekap',
        path: '/rekap',
        label: 'Rekap Data',
        icon: TableProperties,
        color: 'text-teal-600',
        role: TEACHING,
      },
      {
        id: 'evaluasi',
        path: '/evaluasi',
        label: 'Detektor Remedial',
        icon: ScanSearch,
        color: 'text-orange-600',
        role: TEACHING,
      },
      {
        id: 'snbp',
        path: '/snbp',
        label: 'Analitik SNBP',
        icon: ChartNoAxesCombined,
        color: 'text-fuchsia-600',
        role: TEACHING,
        showCondition: seesAdmissions,
      },
    ],
  },
  {
    groupName: 'Tata Usaha',
    role: OFFICE,
    items: [
      {
        id: 'tu',
        path: '/tu',
        label: 'Buku Induk Siswa',
        icon: BookCopy,
        color: 'text-blue-600',
        role: OFFICE,
      },
      {
        id: 'mutasi',
        path: '/mutasi',
        label: 'Arsip Mutasi & Alumni',
        icon: Shuffle,
        color: 'text-slate-600',
        role: OFFICE,
      },
      {
        id: 'surat',
        path: '/surat',
        label: 'Pusat Persuratan',
        icon: Mail,
        color: 'text-indigo-600',
        role: OFFICE,
      },
      {
        id: 'idcard',
        path: '/idcard',
        label: 'Cetak ID Card',
        icon: IdCard,
        color: 'text-emerald-600',
        role: [...OFFICE, 'tatib'],
      },
    ],
  },
  {
    groupName: 'Kepegawaian',
    role: [...LEADERS, 'admin_tu'],
    items: [
      {
        id: 'pegawai',
        path: '/pegawai',
        label: 'Data Pegawai',
        icon: UsersRound,
        color: 'text-sky-600',
        role: OFFICE,
      },
      {
        id: 'jabatan',
        path: '/jabatan',
        label: 'Tugas & Jabatan',
        icon: UserRoundCheck,
        color: 'text-violet-600',
        role: [...LEADERS, 'admin_tu'],
      },
      {
        id: 'jadwal-master',
        path: '/jadwal-master',
        label: 'Kelola Jadwal Master',
        icon: FileClock,
        color: 'text-amber-600',
        role: [...LEADERS, 'admin_tu', 'staf_tu'],
      },
    ],
  },
  {
    groupName: 'Umum',
    role: GENERAL,
    items: [
      {
        id: 'kalender',
        path: '/kalender',
        label: 'Kalender Akademik',
        icon: CalendarDays,
        color: 'text-rose-600',
        role: GENERAL,
      },
      {
        id: 'pengumuman',
        path: '/pengumuman',
        label: 'Pusat Pengumuman',
        icon: Megaphone,
        color: 'text-orange-600',
        role: [...LEADERS, 'admin_tu'],
      },
    ],
  },
  {
    groupName: 'Sistem',
    role: TOP,
    items: [
      {
        id: 'akun',
        path: '/akun',
        label: 'Akses Login Guru',
        icon: KeyRound,
        color: 'text-slate-600',
        role: TOP,
      },
    ],
  },
];

/** The part of the menu that these roles see. */
export function filterMenuByRole(roles: readonly string[], context: MenuContext = {}): MenuGroup[] {
  const holds = (wanted: readonly string[]) => wanted.some(role => roles.includes(role));
  const full = { ...context, userRoles: context.userRoles ?? roles };
  return MAIN_MENU_GROUPS.filter(group => holds(group.role))
    .map(group => ({
      ...group,
      items: group.items.filter(item => holds(item.role) && (item.showCondition?.(full) ?? true)),
    }))
    .filter(group => group.items.length > 0);
}
