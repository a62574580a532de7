import type { UseQueryResult } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { dialogService } from '../app/dialogService';

/**
 * For what leaves the school: a screen may have been open since before the last entry. `ask` has the queries read anew, and
 * `goOn` is called once the screen shows their answers. Without them nothing goes out.
 */
export function useReadAnew<Wish>(
  queries: readonly UseQueryResult<unknown>[],
  goOn: (wish: Wish) => void,
): { isAsking: boolean; ask: (wish: Wish) => void } {
  const [asked, setAsked] = useState<{ wish: Wish; at: number } | null>(null);
  const isPaused = queries.some(query => query.isPaused);
  const isAnswered = queries.every(
    ({ dataUpdatedAt, errorUpdatedAt }) => Math.max(dataUpdatedAt, errorUpdatedAt) >= (asked?.at ?? 0),
  );
  const isDone = asked !== null && (isPaused || isAnswered);
  const finish = useEffectEvent(() => {
    setAsked(null);
    if (!isPaused && !queries.some(({ isError }) => isError)) return goOn(asked!.wish);
    const text = 'Data terbaru belum bisa dimuat. Periksa koneksi, lalu coba lagi.';
    void dialogService.fire('Laporan Belum Siap', text, 'warning');
  });
  useEffect(() => {
    if (isDone) finish();
  }, [isDone]);
  return {
    isAsking: asked !== null,
    ask: wish => {
      setAsked({ wish, at: Date.now() });
      for (const query of queries) void query.refetch();
    },
  };
}
