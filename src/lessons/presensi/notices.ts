import type { AttendanceRow } from './attendanceRows';

/** Parents hear of a present child once a day, of a late, excused or sick one always, and of "Alpha" never. */
export function rowsForParents(
  rows: readonly AttendanceRow[],
  presentBefore: ReadonlySet<string | null>,
): AttendanceRow[] {
  return rows.filter(({ nis, status }) =>
    status === 'Hadir' ? !presentBefore.has(nis) : status !== 'Alpha',
  );
}
