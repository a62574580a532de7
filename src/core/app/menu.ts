/*
 * Holds the whole menu as a fixed table of groups and cuts it down to what one user may open. An
 * entry passes two gates: `mayOpenPath` decides by the user's record and the entry's path, then an
 * optional condition of the entry's own looks at the record or the school's name. Groups left
 * without entries are dropped, and the rest keep the order of the table. Nothing is stored between
 * calls, so a changed role or school name shows only when `filterMenuByRole` is called again.
 */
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
import { isSmaSchoolName, isWaliKelasUser, normalizeRoles } from '../session/roles';
import { homeroomClass, type SessionUser } from '../session/sessionRecord';
import type { PagePath } from './pageTable';
import { mayOpenPath } from './RoleGuard';

/**
 * Only the fields that the gates need, so a caller can pass less than a full session user. The
 * homeroom class comes under two spellings, and the record is handed on whole to `homeroomClass`
 * instead of picking one here.
 */
type Reader = Pick<SessionUser, 'role' | 'waliKelas' | 'wali_kelas'>;

export interface MenuItem {
  id: string;
  /**
   * Typed as a `PagePath`, so an entry whose path is not part of that type fails to compile. The
   * same value is what `mayOpenPath` is asked about.
   */
  path: PagePath;
  label: string;
  /**
   * The icon component itself, not a drawn element: whoever shows the menu renders it and gives it
   * its size and the colour class.
   */
  icon: LucideIcon;
  /** Text colour class of the icon. */
  color: string;
  /** What a page asks for besides the role. */
  showCondition?: (record: Reader, schoolName: string | null | undefined) => boolean;
}

/**
 * In the result of `filterMenuByRole` a group has at least one item, so its heading never stands
 * above nothing.
 */
export interface MenuGroup {
  groupName: string;
  items: MenuItem[];
}

/**
 * The order here is the order of the result, for groups and for the items inside them. The table
 * is shared by all calls and must not be changed in place.
 */
const MAIN_MENU_GROUPS: MenuGroup[] = [
  {
    groupName: 'Utama',
    items: [
      {
        id: 'dashboard',
        path: '/e-office',
        label: 'Dashboard Utama',
        icon: LayoutDashboard,
        color: 'text-blue-600',
      },
    ],
  },
  {
    groupName: 'Akademik',
    items: [
      {
        id: 'jadwal',
        path: '/jadwal',
        label: 'Jadwal Mengajar',
        icon: CalendarRange,
        color: 'text-indigo-600',
      },
      {
        id: 'absensi',
        path: '/presensi',
        label: 'Absensi Kelas',
        icon: ClipboardCheck,
        color: 'text-emerald-600',
      },
      {
        id: 'jurnal',
        path: '/jurnal',
        label: 'Riwayat Jurnal',
        icon: NotebookPen,
        color: 'text-sky-600',
      },
      {
        id: 'nilai',
        path: '/nilai',
        label: 'Input Nilai',
        icon: ClipboardPenLine,
        color: 'text-violet-600',
      },
      {
        id: 'penugasan',
        path: '/penugasan',
        label: 'Penugasan & PR',
        icon: BookOpenText,
        color: 'text-amber-600',
      },
      {
        id: 'siswa',
        path: '/siswa',
        label: 'Portal Siswa',
        icon: GraduationCap,
        color: 'text-cyan-700',
      },
      {
        id: 'walikelas',
        path: '/walikelas',
        label: 'Ruang Wali Kelas',
        icon: UserStar,
        color: 'text-rose-600',
        // Asked only after `mayOpenPath` has agreed, so it can hide the page from somebody whose
        // role would open it, but never show it to somebody whose role would not.
        showCondition: record => isWaliKelasUser(normalizeRoles(record.role), homeroomClass(record)),
      },
    ],
  },
  {
    groupName: 'Monitoring',
    items: [
      {
        id: 'rekap',
        path: '/rekap',
        label: 'Rekap Data',
        icon: TableProperties,
        color: 'text-teal-600',
      },
      {
        id: 'evaluasi',
        path: '/evaluasi',
        label: 'Detektor Remedial',
        icon: ScanSearch,
        color: 'text-orange-600',
      },
      {
        id: 'snbp',
        path: '/snbp',
        label: 'Analitik SNBP',
        icon: ChartNoAxesCombined,
        color: 'text-fuchsia-600',
        // Depends on the school alone, hence the unused record. The name may be null or undefined
        // and is passed on as it is.
        showCondition: (_, schoolName) => isSmaSchoolName(schoolName),
      },
    ],
  },
  {
    groupName: 'Tata Usaha',
    items: [
      {
        id: 'tu',
        path: '/tu',
        label: 'Buku Induk Siswa',
        icon: BookCopy,
        color: 'text-blue-600',
      },
      {
        id: 'mutasi',
        path: '/mutasi',
        label: 'Arsip Mutasi & Alumni',
        icon: Shuffle,
        color: 'text-slate-600',
      },
      {
        id: 'surat',
        path: '/surat',
        label: 'Pusat Persuratan',
        icon: Mail,
        color: 'text-indigo-600',
      },
      {
        id: 'idcard',
        path: '/idcard',
        label: 'Cetak ID Card',
        icon: IdCard,
        color: 'text-emerald-600',
      },
    ],
  },
  {
    groupName: 'Kepegawaian',
    items: [
      {
        id: 'pegawai',
        path: '/pegawai',
        label: 'Data Pegawai',
        icon: UsersRound,
        color: 'text-sky-600',
      },
      {
        id: 'jabatan',
        path: '/jabatan',
        label: 'Tugas & Jabatan',
        icon: UserRoundCheck,
        color: 'text-violet-600',
      },
      {
        id: 'jadwal-master',
        path: '/jadwal-master',
        label: 'Kelola Jadwal Master',
        icon: FileClock,
        color: 'text-amber-600',
      },
    ],
  },
  {
    groupName: 'Umum',
    items: [
      {
        id: 'kalender',
        path: '/kalender',
        label: 'Kalender Akademik',
        icon: CalendarDays,
        color: 'text-rose-600',
      },
      {
        id: 'pengumuman',
        path: '/pengumuman',
        label: 'Pusat Pengumuman',
        icon: Megaphone,
        color: 'text-orange-600',
      },
    ],
  },
  {
    groupName: 'Sistem',
    items: [
      {
        id: 'akun',
        path: '/akun',
        label: 'Akses Login Guru',
        icon: KeyRound,
        color: 'text-slate-600',
      },
    ],
  },
];

/** The part of the menu that a user may open. */
export function filterMenuByRole(record: Reader, schoolName: string | null | undefined): MenuGroup[] {
  // Each group is copied with a new `items` array, which leaves the table whole for the next call.
  // An entry without a condition counts as true through `??`, while a condition that returns false
  // stays false. If all seven paths of Akademik are open to a user but the homeroom condition
  // fails, six items remain; if the single path of Sistem is closed, that group disappears.
  return MAIN_MENU_GROUPS.map(group => ({
    ...group,
    items: group.items.filter(
      ({ path, showCondition }) => mayOpenPath(record, path) && (showCondition?.(record, schoolName) ?? true),
    ),
  })).filter(({ items }) => items.length > 0);
}
