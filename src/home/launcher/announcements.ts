import { isStaff, normalizeRoles } from '@/core/session/roles';

interface Audience {
  is_for_guru: boolean;
  is_for_siswa: boolean;
  is_for_ortu: boolean;
}

/** Leaders and administrators see every announcement, everybody else what is addressed to them. */
export function announcementsFor<Row extends Audience>(roleText: string, rows: readonly Row[]): Row[] {
  const roles = normalizeRoles(roleText);
  if (roles.some(role => /admin|kepala_sekolah|system_owner/.test(role))) return [...rows];
  return rows.filter(
    row =>
      (row.is_for_guru && isStaff(roles)) ||
      (row.is_for_siswa && roles.includes('siswa')) ||
      (row.is_for_ortu && roles.includes('ortu')),
  );
}
