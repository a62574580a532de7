import type { Database } from '@/core/backend/database.types';
import { groupBy } from '@/core/lib/groupBy';
import { normalizeNamaPegawai, plain } from '@/core/lib/text';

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

/** As accounts and timetables name somebody. */
interface Person {
  username: string | null;
  nama: string | null;
}

const nameOf = (nama: string | null) => normalizeNamaPegawai(nama ?? '');

/**
 * Finds the row of a teacher by the login. Imported rows and timetables may hold a name in its place: it counts where only
 * one row and one of these people can be meant.
 */
export function rowFinder<Row extends Pick<TeacherAttendance, 'username' | 'nama_guru'>>(
  rows: readonly Row[],
  people: readonly Person[],
) {
  const byLogin = new Map(rows.toReversed().map(row => [plain(row.username), row]));
  const logins = new Set(people.map(({ username }) => plain(username)));
  for (const known of [byLogin, logins]) known.delete('');
  const nameless = groupBy(
    rows.filter(({ username }) => !logins.has(plain(username))),
    ({ nama_guru }) => nameOf(nama_guru),
  );
  const bearers = groupBy(people, ({ nama }) => nameOf(nama));
  return ({ username, nama }: Person): Row | undefined => {
    const name = nameOf(nama);
    const found = name ? (nameless.get(name) ?? []) : [];
    const meant = new Set(bearers.get(name)?.map(person => plain(person.username)));
    return byLogin.get(plain(username)) ?? (found.length === 1 && meant.size === 1 ? found[0] : undefined);
  };
}
