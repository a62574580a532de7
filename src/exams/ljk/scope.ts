/*
 * Builds the query for the classes, subjects and evaluation names that a teacher may pick for an
 * exam. It reads the account, the timetable and the school's settings together, works out the
 * teacher's reach from the first two, and only then fetches the school-wide lists which that reach
 * calls for. A second pass over the same sources merges those lists in.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { ownRows } from '@/core/lib/ownRows';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import type { SessionUser } from '@/core/session/sessionRecord';
import { readSchoolNames } from '@/grades/shared/schoolEvaluations';
import { readSchoolSubjects } from '@/lessons/shared/taughtLessons';
import { scopeOf } from './scopeRules';

/** What a teacher may choose for an exam. */
export interface LjkScope {
  classes: string[];
  mapels: string[];
  /** The names that the school gives its evaluations; possibly none. */
  masterEval: string[];
}

export const loadLjkScopeMeta = (teacher: SessionUser) =>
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
            .or(ownRows(teacher))
            .order('id'),
        ),
        supabase.from('config').select('master_evaluasi').eq('id_sekolah', id_sekolah),
      ]);
      const sources = { account, session: teacher, timetable: rowsOf(timetable) };
      // This pass serves only to decide what to fetch. The school lists don't enter into either
      // flag, so the second pass comes to the same ones.
      const { seesAll, leads } = scopeOf(sources);
      // The flags differ for a teacher who covers all classes without leading: the school's
      // classes are fetched, but its subjects are not.
      const [schoolClasses, schoolSubjects] = await Promise.all([
        seesAll ? fetchGlobalClasses(id_sekolah) : [],
        leads ? readSchoolSubjects(id_sekolah) : [],
      ]);
      const scope = scopeOf({ ...sources, schoolClasses, schoolSubjects });
      // Only the first settings row is read; without one, readSchoolNames gets undefined.
      return { ...scope, masterEval: readSchoolNames(rowsOf(config)[0]?.master_evaluasi) };
    },
  });
