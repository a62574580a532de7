import { plain, plainSchoolName } from '../lib/text.ts';

/**
 * Every spelling of a role that schools have stored, with the one name that is compared. The database judges by the same
 * table (`akses.kata_peran`), but for "admin": that one sees the operator's screens, and reaches the own school alone.
 */
export const ROLE_ALIASES: Record<string, string> = {
  admin: 'super_admin',
  superadmin: 'super_admin',
  owner: 'system_owner',
  tu: 'staf_tu',
  staff_tu: 'staf_tu',
  kepala_tu: 'admin_tu',
  kepsek: 'kepala_sekolah',
  'kepala sekolah': 'kepala_sekolah',
  keuangan: 'admin_keuangan',
  bendahara: 'admin_keuangan',
  inventaris: 'sarpras',
  piket: 'guru_piket',
  bk: 'guru_bk',
  walikelas: 'wali_kelas',
  walas: 'wali_kelas',
  'wali kelas': 'wali_kelas',
  tim_tatib: 'tatib',
  waka_kesiswaan: 'tatib',
  kesiswaan: 'tatib',
};

export const OWNER_ROLES = ['system_owner', 'super_admin'] as const;

/** The stored role words, lower-cased and trimmed but not folded: some screens accept words of their own. */
export function storedRoleWords(roleText: string | null | undefined): string[] {
  return (roleText ?? '')
    .toLowerCase()
    .split(',')
    .map(word => word.trim())
    .filter(Boolean);
}

export function normalizeRoles(roleText: string | null | undefined): string[] {
  const words = storedRoleWords(roleText);
  return words.length > 0 ? words.map(word => ROLE_ALIASES[word] ?? word) : ['guru'];
}

/** Students have accounts as well, and so may parents. */
export const isStaff = (roles: readonly string[]): boolean =>
  roles.some(role => role !== 'siswa' && role !== 'ortu');

/** A user's roles as people read them: "guru, kepala sekolah". */
export const roleNames = (roleText: string | null | undefined): string =>
  [...new Set(roleText ? normalizeRoles(roleText) : [])].join(', ').replaceAll('_', ' ');

const NO_HOMEROOM = ['', '-', 'null', 'undefined', 'tidak ada'];

export function isWaliKelasAssigned(value: unknown): value is string {
  return typeof value === 'string' && !NO_HOMEROOM.includes(plain(value));
}

export function isWaliKelasUser(roles: readonly string[], homeroomValue: unknown): boolean {
  return roles.includes('wali_kelas') || isWaliKelasAssigned(homeroomValue);
}

const hasAny = (roleText: string | null | undefined, wanted: readonly string[]) =>
  Boolean(roleText) && normalizeRoles(roleText).some(role => wanted.includes(role));

/** Sees every class in the academic screens. */
export function isUserGlobalAdmin(roleText: string | null | undefined): boolean {
  return hasAny(roleText, [...OWNER_ROLES, 'admin_akademik', 'kepala_sekolah']);
}

/** A principal watches the academic editors without changing anything. */
export function isUserReadOnly(roleText: string | null | undefined): boolean {
  return hasAny(roleText, ['kepala_sekolah']) && !hasAny(roleText, OWNER_ROLES);
}

const UPPER_SECONDARY =
  /\b(SMA|SMAN|SMAS|SMAI|SMAK|MA|MAN|MAS|MADRASAH\s+ALIYAH|SEKOLAH\s+MENENGAH\s+ATAS)\b/;

export function isSmaSchoolName(schoolName: string | null | undefined): boolean {
  return UPPER_SECONDARY.test(plainSchoolName(schoolName));
}
