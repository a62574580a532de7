import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useOfflineStore } from '@/core/app/stores';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import type { Announcement } from './announcement';

/** Everything the school has announced, archived or not, newest first. */
export function useAllAnnouncements(idSekolah: string) {
  const query = useQuery({
    queryKey: ['pengumuman', idSekolah],
    staleTime: 0,
    queryFn: async (): Promise<Announcement[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('pengumuman')
            .select('*')
            .eq('id_sekolah', idSekolah)
            .order('created_at', { ascending: false })
            .order('id'),
        ),
      ),
  });

  const { refetch } = query;
  const waiting = useOfflineStore(state => state.queueCount);
  useEffect(() => {
    // What was written without a connection has reached the school.
    if (waiting === 0) void refetch({ cancelRefetch: false });
  }, [waiting, refetch]);
  return query;
}
