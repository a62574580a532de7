import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import type { Away } from './prayers';

const PATIENCE_MS = 5000;

/** Whom a leave or the lessons of the day know to be away. */
export const awayToday = (idSekolah: string, today: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['binaibadah_tidak_masuk', idSekolah, today],
    staleTime: 60_000,
    // The class is standing there.
    retry: false,
    queryFn: async (): Promise<Away> => {
      const day = { p_id_sekolah: idSekolah, p_tanggal: today };
      const away = supabase.rpc('tidak_masuk', day, READING).order('nis');
      const rows = rowsOf(await supabaseFetchAll(away.abortSignal(AbortSignal.timeout(PATIENCE_MS))));
      return Object.fromEntries(rows.map(({ nis, status }) => [nis, status])) as Away;
    },
  });
