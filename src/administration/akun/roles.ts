import { normalizeRoles } from '@/core/session/roles';
import type { Tone } from '@/ui/Badge';
import { isSameRole, roleKeys } from '../staff/roleText';

interface AccountRole {
  key: string;
  label: string;
  tone: Tone;
  /** How else the role is stored: a filter looks for each of them. */
  alsoStored?: readonly string[];
}

/** The roles that can be looked for and, but for the first, given, in the order of their tiles. */
export const ACCOUNT_ROLE_OPTIONS: readonly AccountRole[] = [
  { key: 'super_admin', label: 'Super Admin', tone: 'care', alsoStored: ['superadmin'] },
  { key: 'kepala_sekolah', label: 'Kepala Sekolah', tone: 'accent', alsoStored: ['kepsek'] },
  { key: 'admin_akademik', label: 'Admin Akademik', tone: 'info' },
  { key: 'admin_tu', label: 'Admin TU', tone: 'info', alsoStored: ['kepala_tu'] },
  { key: 'admin_keuangan', label: 'Keuangan', tone: 'good', alsoStored: ['keuangan', 'bendahara'] },
  { key: 'kasir', label: 'Kasir', tone: 'good' },
  { key: 'guru', label: 'Guru / Pendidik', tone: 'neutral' },
  { key: 'staf_tu', label: 'Staff TU', tone: 'neutral', alsoStored: ['staff_tu'] },
  { key: 'sarpras', label: 'Sarpras', tone: 'attention', alsoStored: ['inventaris'] },
  { key: 'tatib', label: 'Tatib', tone: 'trouble' },
  { key: 'piket', label: 'Guru Piket', tone: 'care' },
  { key: 'guru_bk', label: 'Guru BK', tone: 'good' },
];

export const GIVEN_ROLES = ACCOUNT_ROLE_OPTIONS.filter(({ key }) => key !== 'super_admin');

export const holdsRole = (keys: readonly string[], role: string): boolean =>
  keys.some(key => isSameRole(key, role));

export const toggledRole = (keys: readonly string[], role: string): string[] =>
  holdsRole(keys, role) ? keys.filter(key => !isSameRole(key, role)) : [...keys, role];

/** The badges of an account, in the order in which its roles are stored. */
export const roleBadges = (role: string | null): AccountRole[] =>
  roleKeys(role).flatMap(key => ACCOUNT_ROLE_OPTIONS.find(option => isSameRole(option.key, key)) ?? []);

export const isTeacher = (keys: readonly string[]): boolean => keys.flatMap(normalizeRoles).includes('guru');
