import type { Database } from '@/core/backend/database.types';
import { plain } from '@/core/lib/text';

/** One member of staff on one day. */
export type TeacherAttendance = Pick<
  Database['public']['Tables']['absensi_guru']['Row'],
  | 'id'
  | 'username'
  | 'nama_guru'
  | 'status'
  | 'keterangan'
  | 'jam_masuk'
  | 'jam_pulang'
  | 'foto_bukti'
  | 'data_inval'
  | 'created_at'
>;

const isSameName = (a: string, b: string) => Boolean(a && b) && (a.includes(b) || b.includes(a));

/**
 * Finds the row of a teacher. Imported rows and timetables may hold a name in place of a login: a row whose login
 * belongs to somebody is never taken for that of a colleague with a similar name.
 */
export function rowFinder<Row extends Pick<TeacherAttendance, 'username' | 'nama_guru'>>(
  rows: readonly Row[],
  logins: Iterable<string | null>,
) {
  const byLogin = new Map(rows.toReversed().map(row => [plain(row.username), row]));
  const known = new Set(Array.from(logins, plain));
  const nameless = rows.filter(({ username, nama_guru }) => nama_guru && !known.has(plain(username)));
  return ({ username, nama }: { username: string | null; nama: string | null }): Row | undefined =>
    byLogin.get(plain(username)) ??
    nameless.find(({ nama_guru }) => isSameName(plain(nama_guru), plain(nama)));
}
