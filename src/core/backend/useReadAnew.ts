import type { UseQueryResult } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';

/**
 * For what leaves the school: a screen may have been open since before the last entry. `ask` has the queries read anew, and
 * `goOn` is called once the screen shows their answers, or that there are none.
 */
export function useReadAnew<Wish>(
  queries: readonly UseQueryResult<unknown>[],
  goOn: (wish: Wish, isFailed: boolean) => void,
) {
  const [asked, setAsked] = useState<{ wish: Wish; at: number } | null>(null);
  const isPaused = queries.some(query => query.isPaused);
  const isAnswered =
    asked !== null &&
    (isPaused ||
      queries.every(
        ({ dataUpdatedAt, errorUpdatedAt }) => Math.max(dataUpdatedAt, errorUpdatedAt) >= asked.at,
      ));
  const answer = useEffectEvent(() => {
    setAsked(null);
    goOn(asked!.wish, isPaused || queries.some(({ isError }) => isError));
  });
  useEffect(() => {
    if (isAnswered) answer();
  }, [isAnswered]);
  return {
    isAsking: asked !== null,
    ask: (wish: Wish) => {
      setAsked({ wish, at: Date.now() });
      for (const query of queries) void query.refetch();
    },
  };
}
