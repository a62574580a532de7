import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';

/** The assistant answers the staff; students have no briefing. */
export const isServed = ({ role }: Pick<SessionUser, 'role'>) =>
  normalizeRoles(role).some(word => word !== 'siswa');
