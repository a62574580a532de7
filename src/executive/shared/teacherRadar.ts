import { plain } from '@/core/lib/text';
import { storedRoleWords } from '@/core/session/roles';
import { countedAs, formatJamRekap } from '@/teacher-attendance/shared/recapRules';
import { rowFinder, type TeacherAttendance } from '@/teacher-attendance/shared/staffRows';

export interface Teacher {
  username: string;
  nama: string;
}

/** Whether an account is a teacher's who still works here. */
export function isTeacher({ role }: { role: string | null }): boolean {
  const words = storedRoleWords(role);
  return words.some(word => word.includes('guru')) && !words.includes('nonaktif');
}

export interface GuruPresensiItem extends Teacher {
  /** "07:05", or "-". */
  jam: string;
  jamPulang: string;
}

/** Everybody stands in one of the first four; `pulang` holds those among them who have gone home. */
export type GuruGroup = 'hadir' | 'terlambat' | 'sakit' | 'belumAbsen' | 'pulang';

export type AbsensiGuruGroups = Record<GuruGroup, GuruPresensiItem[]>;

/** Where a status puts somebody: here in time, here late, or away. Official duty is work. */
export function groupOf(status: string | null): Exclude<GuruGroup, 'belumAbsen' | 'pulang'> {
  if (plain(status).includes('cuti')) return 'sakit';
  const counted = countedAs(status);
  if (counted === 'hadirTepat') return 'hadir';
  return counted === 'telat' ? 'terlambat' : 'sakit';
}

/** Whoever has no time comes last. */
const minutes = (time: string, none: number) => (time === '-' ? none : Number(time.replace(':', '')));

/** Who has come, who is late, away or missing, and who has gone home. */
export function classifyTeacherAttendance(
  rows: readonly Pick<
    TeacherAttendance,
    'username' | 'nama_guru' | 'status' | 'jam_masuk' | 'jam_pulang' | 'created_at'
  >[],
  teachers: readonly Teacher[],
): AbsensiGuruGroups {
  const groups: AbsensiGuruGroups = { hadir: [], terlambat: [], sakit: [], belumAbsen: [], pulang: [] };
  const find = rowFinder(rows, teachers);
  for (const { username, nama } of teachers) {
    const row = find({ username, nama });
    const group = row ? groupOf(row.status) : 'belumAbsen';
    // Older rows have no time of their own but that of checking in; one that asks for leave was no check-in.
    const arrival = row?.jam_masuk ?? (group === 'sakit' ? null : row?.created_at);
    const item = { username, nama, jam: formatJamRekap(arrival), jamPulang: formatJamRekap(row?.jam_pulang) };
    groups[group].push(item);
    if (item.jamPulang !== '-') groups.pulang.push(item);
  }
  for (const group of [groups.hadir, groups.terlambat])
    group.sort((a, b) => minutes(a.jam, 9999) - minutes(b.jam, 9999));
  groups.pulang.sort((a, b) => minutes(b.jamPulang, 0) - minutes(a.jamPulang, 0));
  return groups;
}

export const isPending = ({ status }: Pick<TeacherAttendance, 'status'>): boolean =>
  status?.startsWith('Pending') ?? false;

/** What a decision makes of a request's status. */
export const decidedStatus = (status: string, decision: 'Setujui' | 'Tolak'): string =>
  decision === 'Setujui' ? status.replace('Pending - ', '') : 'Alpha';

export interface DisciplinePoint {
  name: string;
  hadir: number;
  terlambat: number;
  alpha: number;
}

const shortDay = new Intl.DateTimeFormat('id-ID', { weekday: 'short' });

/** How many teachers came, came late or were away on a day; whoever has no row counts nowhere. */
export function disciplineOn(
  day: Date,
  rows: readonly Pick<TeacherAttendance, 'username' | 'status'>[],
  teachers: readonly Teacher[],
): DisciplinePoint {
  const point = { name: shortDay.format(day), hadir: 0, terlambat: 0, alpha: 0 };
  const logins = new Set(teachers.map(({ username }) => username));
  for (const { username, status } of rows) {
    if (!logins.has(username)) continue;
    const group = groupOf(status);
    point[group === 'sakit' ? 'alpha' : group]++;
  }
  return point;
}
