import {
  BookCopy,
  ClipboardCheck,
  ClipboardPenLine,
  GraduationCap,
  House,
  KeyRound,
  type LucideIcon,
  Mail,
  Megaphone,
  NotebookPen,
  UsersRound,
} from 'lucide-react';
import { filterMenuByRole, type MenuGroup } from '@/core/app/menu';
import type { PagePath } from '@/core/app/pageTable';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { isUserGlobalAdmin, normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';

/** The menu groups of this user; some items depend on the school's name, which may arrive late. */
export const officeMenu = (record: SessionUser, schoolName: string | null): MenuGroup[] =>
  filterMenuByRole(record, schoolName || record.nama_sekolah);

export interface BarSlot {
  path: PagePath;
  label: string;
  icon: LucideIcon;
  /** Background class of the raised button in the middle. */
  raised?: string;
}

const HOME: BarSlot = { path: '/e-office', label: 'Beranda', icon: House };
const JOURNAL: BarSlot = { path: '/jurnal', label: 'Jurnal', icon: NotebookPen };

/** For each place on the bar what belongs there, then what stands in when that page is not open to the user. */
const SLOTS: Record<'admin' | 'tu' | 'guru', BarSlot[][]> = {
  admin: [
    [HOME],
    [{ path: '/akun', label: 'Akun Login', icon: KeyRound }, JOURNAL],
    [{ path: '/siswa', label: 'Data Siswa', icon: GraduationCap, raised: 'bg-sky-600' }],
    [{ path: '/pengumuman', label: 'Pengumuman', icon: Megaphone }],
  ],
  tu: [
    [HOME],
    [{ path: '/tu', label: 'Buku Induk', icon: BookCopy }],
    [{ path: '/surat', label: 'E-Surat', icon: Mail, raised: 'bg-amber-600' }],
    [{ path: '/pegawai', label: 'Pegawai', icon: UsersRound }],
  ],
  guru: [
    [HOME],
    [JOURNAL],
    [{ path: '/presensi', label: 'Presensi', icon: ClipboardCheck, raised: 'bg-emerald-600' }],
    [{ path: '/nilai', label: 'Nilai', icon: ClipboardPenLine }],
  ],
};

function slotGroup(record: SessionUser): keyof typeof SLOTS {
  if (isUserGlobalAdmin(record.role)) return 'admin';
  return normalizeRoles(record.role).some(role => role === 'admin_tu' || role === 'staf_tu') ? 'tu' : 'guru';
}

/** The pages that the bar of a phone leads to. */
export const barSlots = (record: SessionUser): BarSlot[] =>
  SLOTS[slotGroup(record)].flatMap(choices => choices.find(({ path }) => mayOpenPath(record, path)) ?? []);

/** Pages that need no second entry in the bar's menu when the bar itself leads there. */
const BAR_ONLY: readonly string[] = ['/akun', '/siswa', '/jurnal', '/presensi'];

export function barMenu(groups: readonly MenuGroup[], slots: readonly BarSlot[]): MenuGroup[] {
  const onBar = slots.map(({ path }) => path as string).filter(path => BAR_ONLY.includes(path));
  return groups
    .map(group => ({ ...group, items: group.items.filter(({ path }) => !onBar.includes(path)) }))
    .filter(({ items }) => items.length > 0);
}
