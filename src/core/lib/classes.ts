import { queryOptions } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { READING, rowsOf, supabaseFetchAll } from '../backend/paged';
import { queryClient } from '../backend/queryClient';
import { uniqueSorted } from './text';

const FRESH_MS = 5 * 60_000;

/** The distinct classes of the school's enrolled students, in natural order: one list for all screens. */
export const schoolClasses = (idSekolah: string) =>
  queryOptions({
    queryKey: ['kelas_sekolah', idSekolah],
    queryFn: async () => {
      const classes = supabase.rpc('kelas_sekolah', { p_id_sekolah: idSekolah }, READING).select('kelas');
      return uniqueSorted(rowsOf(await supabaseFetchAll(classes)).map(({ kelas }) => kelas));
    },
    // A new school gets its first classes while others are already looking.
    staleTime: ({ state }) => (state.data?.length ? FRESH_MS : 0),
    // Without a connection the read must fail, not keep its readers waiting.
    networkMode: 'always',
  });

/** The same for other reads that need it. Throws when the classes cannot be read. */
export const fetchGlobalClasses = (idSekolah: string): Promise<string[]> =>
  queryClient.fetchQuery(schoolClasses(idSekolah));
