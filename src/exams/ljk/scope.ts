import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { coversAllClasses, parseAssignmentList } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/classes';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import { homeroomClass, isDemoAccount, type SessionUser } from '@/core/session/sessionRecord';
import { parseJsonOr } from '@/grades/shared/eraportUtils';
import { uniqueNames } from './exam';

/** What a teacher may choose for an exam. */
export interface LjkScope {
  classes: string[];
  mapels: string[];
  /** The names that the school gives its evaluations; possibly none. */
  masterEval: string[];
}

const NONE = /^(-|\[\]|\{\}|null|undefined|)$/;
/** Words in place of a list, which stand for all classes. */
const NO_CLASS = /^(semua|umum|belum ada kelas)$/i;

const named = (names: readonly (string | null)[]): string[] =>
  names.flatMap(name => (name && !NONE.test(name.trim()) ? [name] : []));

interface Sources {
  account?: { kelas?: string | null; mapel?: string | null; role?: string | null } | null;
  session: SessionUser;
  timetable?: readonly { kelas: string | null; mapel: string | null }[];
  /** Those of the whole school, for whoever may choose them. */
  schoolClasses?: readonly string[];
}

const isBlank = (value: string | null | undefined) => NONE.test((value ?? '').trim());

/** The classes and subjects that the account, else the session, and the timetable name. */
export function scopeOf({ account, session, timetable = [], schoolClasses = [] }: Sources) {
  const pick = (field: 'kelas' | 'mapel') =>
    parseAssignmentList(isBlank(account?.[field]) ? session[field] : account![field], field);
  const own = named([...pick('kelas'), homeroomClass(session), ...timetable.map(({ kelas }) => kelas)]);
  const classes = uniqueSorted([...own, ...schoolClasses]).filter(name => !NO_CLASS.test(name));
  const subjects = named([...pick('mapel'), ...timetable.map(({ mapel }) => mapel)]);
  const mapels = uniqueSorted(subjects, comparePlain).filter(name => !/^semua$/i.test(name));
  return {
    classes: classes.length === 0 && isDemoAccount(session.username, session.id_sekolah) ? ['X-1'] : classes,
    mapels: mapels.length > 0 ? mapels : ['Umum'],
    seesAll: isUserGlobalAdmin(account?.role || session.role) || coversAllClasses(own),
  };
}

function schoolNames(stored: unknown): string[] {
  const names = parseJsonOr<unknown>(stored, null);
  if (Array.isArray(names)) return uniqueNames(names);
  return typeof stored === 'string' ? uniqueNames(stored.split(',')) : [];
}

export const ljkScope = (teacher: SessionUser) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['ljk_scope_meta', teacher.id_sekolah, teacher.username, teacher.role],
    queryFn: async (): Promise<LjkScope> => {
      const { id_sekolah, username } = teacher;
      const [account, timetable, config] = await Promise.all([
        // The session has a copy from sign-in.
        fetchOwnAccount(username).catch(() => null),
        supabaseFetchAll(
          supabase
            .from('jadwal_master')
            .select('kelas,mapel')
            .eq('id_sekolah', id_sekolah)
            .eq('username_guru', username)
            .order('id'),
        ),
        supabase.from('config').select('master_evaluasi').eq('id_sekolah', id_sekolah),
      ]);
      const sources = { account, session: teacher, timetable: rowsOf(timetable) };
      const own = scopeOf(sources);
      const scope = own.seesAll
        ? scopeOf({ ...sources, schoolClasses: await fetchGlobalClasses(id_sekolah) })
        : own;
      return { ...scope, masterEval: schoolNames(rowsOf(config)[0]?.master_evaluasi) };
    },
  });
