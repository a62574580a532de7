import {
  BookOpenText,
  ChartPie,
  FileChartColumn,
  type LucideIcon,
  PiggyBank,
  Radar,
  Store,
  Target,
  Wallet,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { screen } from '@/core/app/screen';
import { normalizeRoles } from '@/core/session/roles';
import type { MenuId } from './menuGuides';

/** What the portal gives each tab. */
export interface FinanceTabProps {
  idSekolah: string;
  /** The officer's name, as postings and receipts carry it. */
  namaPetugas: string;
  /** The stored role words. */
  userRole: string;
}

/**
 * The screens behind the tabs, each loaded on first use. A tab enters the portal with one line here, in alphabetical
 * order: `penggajian: screen(() => import('./payroll/Penggajian'), 'Penggajian'),`. Menu, palette, bottom bar and
 * alerts name it from then on. It takes `FinanceTabProps`, draws a `Page` with its `PageHeader`, and is kept while the
 * user looks elsewhere: its effects rest meanwhile, its state stays. What opens inside other screens is in `slots.ts`.
 */
const SCREENS: Partial<Record<MenuId, ComponentType<FinanceTabProps> & { load: () => Promise<unknown> }>> = {
  analytics: screen(() => import('./analytics/CommandCenterKeuangan'), 'CommandCenterKeuangan'),
  bku: screen(() => import('./cashbook/BukuKasUmum'), 'BukuKasUmum'),
  kasir: screen(() => import('./cashier/KasirUtama'), 'KasirUtama'),
  laporan: screen(() => import('./reports/LaporanAudit'), 'LaporanAudit'),
  penggajian: screen(() => import('./payroll/Penggajian'), 'Penggajian'),
  rapbs: screen(() => import('./budget/Rapbs'), 'RAPBS'),
  tabungan: screen(() => import('./cashier/tabungan/TabunganSiswa'), 'TabunganSiswa'),
  tunggakan: screen(() => import('./cashier/radar/RadarTunggakan'), 'RadarTunggakan'),
};

export interface FinanceTab {
  id: MenuId;
  label: string;
  icon: LucideIcon;
  /** Text colour of the icon in menus. */
  color: string;
  /** Where it stands in the bar of phones, and its name there. */
  bar?: string;
}

interface TabGroup {
  label: string;
  tabs: FinanceTab[];
}

const CASHIER_GROUP = 'Operasional Siswa';

const GROUPS: TabGroup[] = [
  {
    label: 'Dashboard',
    tabs: [{ id: 'analytics', label: 'Command Center', icon: ChartPie, color: 'text-teal-700', bar: 'Home' }],
  },
  {
    label: CASHIER_GROUP,
    tabs: [
      { id: 'kasir', label: 'Kasir Utama', icon: Store, color: 'text-indigo-600', bar: 'KASIR' },
      { id: 'tunggakan', label: 'Radar Tunggakan', icon: Radar, color: 'text-rose-600', bar: 'Tunggakan' },
      {
        id: 'tabungan',
        label: 'Tabungan Siswa',
        icon: PiggyBank,
        color: 'text-emerald-700',
        bar: 'Tabungan',
      },
    ],
  },
  {
    label: 'Pembukuan & Anggaran',
    tabs: [
      { id: 'rapbs', label: 'RAPBS / RKAS', icon: Target, color: 'text-amber-700' },
      { id: 'bku', label: 'Buku Kas Umum', icon: BookOpenText, color: 'text-blue-600', bar: 'BKU' },
      { id: 'penggajian', label: 'Penggajian', icon: Wallet, color: 'text-purple-600' },
    ],
  },
  {
    label: 'Audit & Laporan',
    tabs: [{ id: 'laporan', label: 'Laporan Eksekutif', icon: FileChartColumn, color: 'text-cyan-700' }],
  },
];

const FULL_ACCESS = ['system_owner', 'super_admin', 'admin_akademik', 'kepala_sekolah', 'admin_keuangan'];

/** Sees the whole portal; everybody else is there for the counter. */
export const hasFullFinanceAccess = (roleText: string | null | undefined): boolean =>
  Boolean(roleText) && normalizeRoles(roleText).some(role => FULL_ACCESS.includes(role));

/** The tabs of a user, group by group. */
export const financeMenu = (hasFullAccess: boolean): TabGroup[] =>
  GROUPS.filter(({ label }) => hasFullAccess || label === CASHIER_GROUP)
    .map(({ label, tabs }) => ({ label, tabs: tabs.filter(({ id }) => SCREENS[id]) }))
    .filter(({ tabs }) => tabs.length > 0);

const BAR: Record<'full' | 'cashier', MenuId[]> = {
  full: ['analytics', 'bku', 'kasir', 'tunggakan'],
  cashier: ['tunggakan', 'tabungan', 'kasir'],
};

/** The tabs in the bar of phones, in its order. */
export function barTabs(hasFullAccess: boolean): FinanceTab[] {
  const tabs = financeMenu(hasFullAccess).flatMap(group => group.tabs);
  return BAR[hasFullAccess ? 'full' : 'cashier'].flatMap(id => tabs.find(tab => tab.id === id) ?? []);
}

/** Fetches the code of the tab that a user sees first, beside the frame's own and not after it. */
export function fetchHomeTab(roleText: string | null | undefined): void {
  const home = financeMenu(hasFullFinanceAccess(roleText))[0]?.tabs[0];
  // A failure is met again, and told, when the tab is drawn.
  if (home) SCREENS[home.id]?.load().catch(() => undefined);
}

export const screenOf = (id: MenuId): ComponentType<FinanceTabProps> => SCREENS[id]!;

/**
 * The tabs that stay in memory after a step: the counter once it was open, the one just left, and the new one.
 */
export const keptTabs = (kept: readonly MenuId[], from: MenuId, to: MenuId): MenuId[] => [
  ...new Set([...kept.filter(id => id === 'kasir'), from, to]),
];
