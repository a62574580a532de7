import type { ReactNode } from 'react';
import { isStaff, isWaliKelasUser, normalizeRoles, OWNER_ROLES } from '../session/roles';
import { homeroomClass, type SessionUser } from '../session/sessionRecord';
import { useSession } from '../session/useSession';
import { AccessDeniedScreen } from './AccessDeniedScreen';
import { pageAt } from './pageTable';

/** Whether a user may open a page for these roles. The database decides about the data; this decides about screens. */
export function mayOpen(
  record: Pick<SessionUser, 'role' | 'waliKelas' | 'wali_kelas'>,
  allowedRoles: readonly string[] = [],
): boolean {
  const roles = normalizeRoles(record.role);
  if (roles.includes('nonaktif')) return false;
  if (allowedRoles.length === 0 || OWNER_ROLES.some(role => roles.includes(role))) return true;
  return allowedRoles.some(role => {
    if (role === 'wali_kelas') return isWaliKelasUser(roles, homeroomClass(record));
    if (role === 'staf') return isStaff(roles);
    return roles.includes(role);
  });
}

/** Whether a page is for a user: what every menu and link asks. */
export function mayOpenPath(record: Parameters<typeof mayOpen>[0], path: string): boolean {
  const rule = pageAt(path);
  return rule !== undefined && mayOpen(record, rule.keeps ?? rule.roles);
}

/** Roles that were given or taken meanwhile open and close the page as soon as the record has them. */
export function RoleGuard({
  allowedRoles,
  children,
}: {
  allowedRoles?: readonly string[];
  children: ReactNode;
}) {
  const record = useSession();
  if (!record) return null;
  return mayOpen(record, allowedRoles) ? children : <AccessDeniedScreen allowedRoles={allowedRoles} />;
}
