import { normalizeRoles, OWNER_ROLES, storedRoleWords } from '@/core/session/roles';

/** The stored role words of an account, as they are written; others than these screens know are carried along. */
export const roleKeys = (role: string | null | undefined): string[] =>
  (role ?? '')
    .split(',')
    .map(key => key.trim())
    .filter(Boolean);

export const roleText = (keys: readonly string[]): string => keys.join(', ');

/** Two spellings of one role, such as "kepsek" and "kepala_sekolah". */
export const isSameRole = (a: string, b: string): boolean => normalizeRoles(a)[0] === normalizeRoles(b)[0];

export const isBlocked = (role: string | null | undefined): boolean =>
  storedRoleWords(role).includes('nonaktif');

/** A role is never taken from, or given to, such an account here; the database refuses it too. */
export const isSuperAdmin = (role: string | null | undefined): boolean =>
  storedRoleWords(role).some(word => word === 'super_admin' || word === 'superadmin');

/** Whoever may manage all accounts, the own one included; "admin" does so within one school. */
export const isOwner = (role: string | null | undefined): boolean =>
  normalizeRoles(role).some(key => OWNER_ROLES.some(owner => owner === key));

/** Accounts that reach every school: the office changes none of them along with a staff record. */
export const reachesAllSchools = (role: string | null | undefined): boolean =>
  isSuperAdmin(role) || storedRoleWords(role).some(word => word === 'system_owner' || word === 'owner');

export const blocked = (role: string | null | undefined): string =>
  isBlocked(role) ? roleText(roleKeys(role)) : roleText([...roleKeys(role), 'nonaktif']);

export const unblocked = (role: string | null | undefined): string =>
  roleText(roleKeys(role).filter(key => key.toLowerCase() !== 'nonaktif')) || 'guru';
