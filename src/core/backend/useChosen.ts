import { type QueryKey, useQuery } from '@tanstack/react-query';
import type { RestsOn } from './readAnew';

/**
 * A record that was chosen from a list, which may be minutes old. It shows at once as it was listed, is read when it is
 * opened, and again before anything that `restsOn` it leaves the screen. Null once it is gone.
 */
export function useChosen<Row extends object>(
  key: QueryKey,
  listed: Row | null,
  read: (listed: Row) => Promise<Partial<Row> | null | undefined>,
): { row: Row | null; restsOn: RestsOn } {
  const queryKey = ['terpilih', ...key];
  const { data } = useQuery<Row | null>({
    queryKey: queryKey,
    queryFn: async () => {
      const now = listed && (await read(listed));
      // Lists know more of a record than its table does, such as a running balance.
      return now ? { ...listed, ...now } : null;
    },
    enabled: listed !== null,
    initialData: listed,
    staleTime: 0,
    gcTime: 0,
  });
  return { row: listed && data, restsOn: [queryKey] };
}
