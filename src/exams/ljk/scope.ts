import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { fetchGlobalClasses } from '@/core/lib/classes';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import type { SessionUser } from '@/core/session/sessionRecord';
import { parseJsonOr } from '@/grades/shared/eraportUtils';
import { uniqueNames } from './exam';
import { scopeOf } from './scopeRules';

/** What a teacher may choose for an exam. */
export interface LjkScope {
  classes: string[];
  mapels: string[];
  /** The names that the school gives its evaluations; possibly none. */
  masterEval: string[];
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
