import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import type { Loadable } from '@/ui/AsyncView';

/**
 * For work that waits a moment for this answer, and then begins without it: null when the answer has failed, or waits for a
 * connection. What has begun isn't taken away again while the next try is on its way.
 */
export function useIfThere<Data>(query: UseQueryResult<Data>): Loadable<Data | null> {
  const { data, isError, isFetched, isFetching, isPaused, refetch } = query;
  const [isLate, setLate] = useState(false);
  if (!isLate && (isFetched || isPaused)) setLate(true);
  return {
    data: data ?? (isLate ? null : undefined),
    isError: isError && data !== undefined,
    isFetching,
    refetch,
  };
}
