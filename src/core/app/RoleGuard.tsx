import type { ReactNode } from 'react';
import { Navigate } from 'react-router';
import { isWaliKelasUser, normalizeRoles, OWNER_ROLES } from '../session/roles';
import { homeroomClass, readSession, type SessionUser } from '../session/sessionRecord';
import { AccessDeniedScreen } from './AccessDeniedScreen';

/** Whether a user may open a page for these roles. The database decides about the data; this decides about screens. */
export function mayOpen(
  record: Pick<SessionUser, 'role' | 'waliKelas' | 'wali_kelas'>,
  allowedRoles: readonly string[] = [],
): boolean {
  const roles = normalizeRoles(record.role);
  if (roles.includes('nonaktif')) return false;
  if (allowedRoles.length === 0 || OWNER_ROLES.some(role => roles.includes(role))) return true;
  return allowedRoles.some(role =>
    role === 'wali_kelas' ? isWaliKelasUser(roles, homeroomClass(record)) : roles.includes(role),
  );
}

export function RoleGuard({
  allowedRoles,
  children,
}: {
  allowedRoles?: readonly string[];
  children: ReactNode;
}) {
  const record = readSession();
  if (!record) return <Navigate to="/login" replace />;
  return mayOpen(record, allowedRoles) ? children : <AccessDeniedScreen allowedRoles={allowedRoles} />;
}
