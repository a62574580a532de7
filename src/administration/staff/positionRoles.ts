import { normalizeRoles } from '@/core/session/roles';
import { isBlocked, isSameRole, roleKeys, roleText } from './roleText';

/** The one among these two that a position gives; both open more than a school's teachers may see. */
const LEADING = ['kepsek', 'admin_akademik'];

const HEAD_OF_SCHOOL = /kepala\s+(sekolah|madrasah)|\b(kepsek|kamad)\b/i;
const DEPUTY = /\b(wakil|waka)/i;

/** The roles that a structural position brings along. A head of a laboratory or of the office leads no school. */
export function rolesOfPosition(position: string | null | undefined): string[] {
  const text = position ?? '';
  const roles: string[] = [];
  if (DEPUTY.test(text)) roles.push('admin_akademik');
  else if (HEAD_OF_SCHOOL.test(text)) roles.push('kepsek');
  if (/sarpras/i.test(text)) roles.push('sarpras');
  return roles;
}

/** An account's roles after its owner's position has changed; all that the position doesn't decide stays. */
export function deriveSyncedRole(
  role: string | null | undefined,
  position: string | null | undefined,
): string {
  const wanted = rolesOfPosition(position);
  const isIn = (keys: readonly string[], key: string) => keys.some(one => isSameRole(one, key));
  const next = roleKeys(role).filter(
    key => key.toLowerCase() !== 'nonaktif' && (!isIn(LEADING, key) || isIn(wanted, key)),
  );
  next.push(...wanted.filter(key => !isIn(next, key)));
  if (next.length === 0) next.push('guru');
  if (isBlocked(role)) next.push('nonaktif');
  return roleText(next);
}

const MANAGEMENT = ['system_owner', 'super_admin', 'admin_akademik', 'kepala_sekolah', 'admin_tu'];

/**
 * What a new account of a member of staff may get from this user, and what somebody else has to add: a refusal after
 * the login was made would use its name up.
 */
export function rolesToGive(position: string | null | undefined, giver: string | null | undefined) {
  const wanted = ['guru', ...rolesOfPosition(position)];
  const mayGiveAll = normalizeRoles(giver).some(role => MANAGEMENT.includes(role));
  const isOpen = (role: string) => mayGiveAll || !LEADING.includes(role);
  return { given: wanted.filter(isOpen), missing: wanted.filter(role => !isOpen(role)) };
}
