import { normalizeRoles, OWNER_ROLES } from '@/core/session/roles';

const ADMINISTRATORS = [...OWNER_ROLES, 'kepala_sekolah'];
const TEAM = ['tatib', 'guru_bk'];
/** Who may change the school's rules: the same as in the database. */
const RULE_KEEPERS = [...OWNER_ROLES, 'kepala_sekolah', 'admin_akademik', 'admin_tu'];

const hasAny = (role: string, wanted: readonly string[]) =>
  normalizeRoles(role).some(word => wanted.includes(word));

/** Administrators of the book choose the school's paradigm. */
export const isBookAdmin = (role: string): boolean => hasAny(role, ADMINISTRATORS);

/** Teachers and the duty desk reach the page, but the book is not theirs. */
export const mayUseBook = (role: string): boolean => isBookAdmin(role) || hasAny(role, TEAM);

export const mayKeepRules = (role: string): boolean => hasAny(role, RULE_KEEPERS);
