/*
 * Reads a school's announcements for the page that manages them, under a key that the mutations
 * invalidate by its first part.
 */
import { useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import type { Announcement } from './announcement';

/** Everything the school has announced, archived or not, newest first. */
export function useAllAnnouncements(idSekolah: string) {
  return useQuery({
    queryKey: ['pengumuman', idSekolah],
    staleTime: 0,
    // Ordering by id as well settles ties in created_at, so rows don't shift between pages of the
    // fetch.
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
}
