import type { Database } from '@/core/backend/database.types';
import { quoted } from '@/core/backend/filters';
import { subjectKey } from '@/core/lib/subjects';
import { plain } from '@/core/lib/text';
import { normalizeRoles } from '@/core/session/roles';
import type { SessionUser } from '@/core/session/sessionRecord';

type Tables = Database['public']['Tables'];

/** One piece of homework in the pupils' own books, for one class. */
export type HomeworkTask = Tables['tugas_pr']['Row'];

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** The author's login, where the session knows it: not while an administrator acts as the teacher. */
export const authorId = ({ auth_id }: Pick<SessionUser, 'auth_id'>): string | null =>
  auth_id && UUID.test(auth_id) ? auth_id : null;

/** Administrators and the principal follow the homework of the whole school. */
export const followsAllHomework = (role: string | null | undefined): boolean =>
  normalizeRoles(role).some(name => name.includes('admin') || name === 'kepala_sekolah');

type Author = Pick<SessionUser, 'auth_id' | 'nama' | 'username'>;

/** The names under which a teacher's homework may stand. */
export const authorNames = ({ nama, username }: Author): string[] => [
  ...new Set([nama, username].filter(Boolean)),
];

/** For `.or()`: the homework that a teacher has given. What an administrator made for somebody carries only the name. */
export function ownHomework(user: Author): string {
  const id = authorId(user);
  const named = `guru_nama.in.(${authorNames(user).map(quoted).join()})`;
  return id ? `guru_id.eq.${id},and(guru_id.is.null,${named})` : named;
}

export type DatedTask = Pick<HomeworkTask, 'id' | 'judul' | 'kelas_id' | 'mapel' | 'deadline'>;

interface NearTask {
  id: string;
  judul: string;
  kelas: string;
  mapel: string;
  deadline: string;
}

export interface TugasCount {
  total: number;
  /** Not due yet. */
  aktif: number;
  /** Items with sign-offs that wait for the teacher. */
  butuhVerif: number;
  totalSiswaBelumVerif: number;
  /** Due within a day. */
  mendekatiTenggat: number;
  tugasMendekatiList: NearTask[];
  tugasHariIniList: NearTask[];
}

const DAY_MS = 86_400_000;

const nearTask = ({ id, judul, kelas_id, mapel, deadline }: DatedTask): NearTask => ({
  id,
  judul: judul ?? '',
  kelas: kelas_id,
  mapel: mapel ?? '',
  deadline: deadline ?? '',
});

/** The moment at which the lists begin: days change at 07:00 in Jakarta. */
export const startOfDay = (now: Date): string => `${now.toISOString().slice(0, 10)}T00:00:00Z`;

/** `tasks` need to hold no more than what is due today or later. */
export function countHomework(
  tasks: readonly DatedTask[],
  rest: Pick<TugasCount, 'total' | 'butuhVerif' | 'totalSiswaBelumVerif'>,
  now: Date,
): TugasCount {
  const dueIn = ({ deadline }: DatedTask) => (deadline ? Date.parse(deadline) - now.getTime() : Number.NaN);
  const near = tasks.filter(task => dueIn(task) >= 0 && dueIn(task) <= DAY_MS);
  const today = Date.parse(startOfDay(now));
  return {
    ...rest,
    aktif: tasks.filter(task => dueIn(task) >= 0).length,
    mendekatiTenggat: near.length,
    tugasMendekatiList: near.map(nearTask),
    tugasHariIniList: tasks
      .filter(({ deadline }) => {
        const due = Date.parse(deadline ?? '') - today;
        return due >= 0 && due < DAY_MS;
      })
      .map(nearTask),
  };
}

const isAlike = (a: string, b: string | null) => {
  const [x, y] = [subjectKey(a), subjectKey(b)];
  return !x || !y || x === y;
};

/** The homework that is due around a lesson: today's first, then that of the coming day. */
export const homeworkFor = (
  { kelas, mapel }: { kelas: string; mapel: string | null },
  { tugasHariIniList, tugasMendekatiList }: TugasCount,
): NearTask | undefined =>
  [...tugasHariIniList, ...tugasMendekatiList].find(
    task => plain(task.kelas) === plain(kelas) && isAlike(task.mapel, mapel),
  );
