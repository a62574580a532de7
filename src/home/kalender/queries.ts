/*
 * Builds the query that fetches a school's calendar rows in full, sorted by date; the second sort,
 * by id, settles the order of events that share a date.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import type { CalendarEvent } from './agenda';

/** The school's whole calendar, by date; read afresh at every opening. */
export const loadKalender = (idSekolah: string) =>
  queryOptions({
    queryKey: ['kalender', idSekolah],
    staleTime: 0,
    queryFn: async (): Promise<CalendarEvent[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase.from('kalender').select('*').eq('id_sekolah', idSekolah).order('tanggal').order('id'),
        ),
      ),
  });
