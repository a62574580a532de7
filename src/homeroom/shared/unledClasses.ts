/*
 * Finds the classes that have requests waiting but no account that leads them, by reading both
 * lists at once and taking the led classes out. Its key starts like that of the class's own permit
 * list, so invalidating `[PERMITS]` after a decision refreshes this answer too.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { sortedClasses } from '@/core/lib/classNames';
import { leadersOf } from '@/core/lib/homeroom';

/** Whatever is read of parents' requests begins with this key. */
export const PERMITS = 'izin_siswa_wali';

/**
 * Compared literally with the `status` column, here and in the class's own list.
 */
export const WAITING = 'Diajukan Ortu';

/** The classes whose requests nobody would answer, since they have no homeroom teacher. */
export const unledClasses = (idSekolah: string) =>
  queryOptions({
    queryKey: [PERMITS, idSekolah, 'tanpa wali kelas'],
    staleTime: 0,
    queryFn: async () => {
      const [requests, accounts] = await Promise.all([
        supabaseFetchAll(
          supabase
            .from('izin_siswa')
            .select('kelas')
            .match({ id_sekolah: idSekolah, status: WAITING })
            .order('id'),
        ),
        supabaseFetchAll(
          supabase
            .from('akun')
            .select('role,wali_kelas')
            .eq('id_sekolah', idSekolah)
            .not('wali_kelas', 'is', null)
            .order('username'),
        ),
      ]);
      const staff = rowsOf(accounts);
      const classes = sortedClasses(rowsOf(requests).map(({ kelas }) => kelas));
      // One leader is enough to take a class out.
      return classes.filter(kelas => leadersOf(staff, kelas).length === 0);
    },
  });
