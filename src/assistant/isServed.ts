import { isStaff, normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';

/** The assistant answers the staff; students have no briefing. */
export const isServed = ({ role }: Pick<SessionUser, 'role'>) => isStaff(normalizeRoles(role));
