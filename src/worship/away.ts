import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import type { Away } from './prayers';

/** Whom a leave or the lessons of the day know to be away. */
export const awayToday = (idSekolah: string, today: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['binaibadah_tidak_masuk', idSekolah, today],
    staleTime: 60_000,
    queryFn: async (): Promise<Away> => {
      const day = { p_id_sekolah: idSekolah, p_tanggal: today };
      const away = rowsOf(await supabaseFetchAll(supabase.rpc('tidak_masuk', day, READING).order('nis')));
      return Object.fromEntries(away.map(({ nis, status }) => [nis, status])) as Away;
    },
  });
