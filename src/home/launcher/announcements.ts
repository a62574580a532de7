import { normalizeRoles } from '@/core/session/roles';

interface Audience {
  is_for_guru: boolean;
  is_for_siswa: boolean;
  is_for_ortu: boolean;
}

/** Leaders and administrators see every announcement, everybody else what is meant for staff or for them. */
export function announcementsFor<Row extends Audience>(roleText: string, rows: readonly Row[]): Row[] {
  const role = normalizeRoles(roleText).join();
  if (/admin|kepala_sekolah|system_owner/.test(role)) return [...rows];
  return rows.filter(
    row =>
      row.is_for_guru ||
      (row.is_for_siswa && role.includes('siswa')) ||
      (row.is_for_ortu && role.includes('ortu')),
  );
}
