import { normalizeRoles, OWNER_ROLES } from '@/core/session/roles';

const isOneOf = (role: string | null | undefined, wanted: readonly string[]) =>
  normalizeRoles(role).some(word => wanted.includes(word));

/** Whoever may change what report cards of the whole school are made with, and look at all classes at once. */
export const canManageSettings = (role: string | null | undefined): boolean =>
  isOneOf(role, [...OWNER_ROLES, 'admin_akademik', 'admin_tu', 'kepala_sekolah']);

export const canCloseSemester = (role: string | null | undefined): boolean => isOneOf(role, OWNER_ROLES);
