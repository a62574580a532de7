import { normalizeRoles, OWNER_ROLES } from '@/core/session/roles';

const MANAGERS: readonly string[] = [...OWNER_ROLES, 'kepala_sekolah', 'admin_tu', 'staf_tu', 'sarpras'];

/** Changes the school's inventory; everybody else looks things up and borrows them. */
export const isInventoryManager = ({ role }: { role?: string | null }): boolean =>
  normalizeRoles(role).some(word => MANAGERS.includes(word));
