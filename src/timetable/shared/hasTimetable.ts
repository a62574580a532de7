import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { activePeriod, type PeriodSource } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { isUnread } from '@/ui/isUnread';

/**
 * Whether anybody has planned lessons for the running semester. Until then a day without lessons is no free day, and no
 * class is known to have its teacher.
 */
export function hasTimetable(user: { id_sekolah: string } & PeriodSource) {
  const scope = { id_sekolah: user.id_sekolah, ...activePeriod(user) };
  return queryOptions({
    queryKey: ['jadwal_ada', scope],
    // It is planned on the very morning on which everybody looks for it.
    staleTime: 0,
    queryFn: async () =>
      rowsOf(await supabase.from('jadwal_master').select('id').match(scope).limit(1)).length > 0,
  });
}

/**
 * Whether the semester still has no timetable; undefined while that is being asked, which happens only where no
 * `lessons` were found.
 */
export function useIsUnplanned(
  user: SessionUser,
  lessons: readonly unknown[] | undefined,
): boolean | undefined {
  const isEmpty = lessons?.length === 0;
  const found = useQuery({ ...hasTimetable(user), enabled: isEmpty });
  if (!isEmpty) return false;
  if (isUnread(found)) return false;
  return found.data === undefined ? undefined : !found.data;
}
