import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { Loadable } from '@/ui/AsyncView';
import { conductToday, type FeedKind, feedOf, lateToday, type TodayFeedItem } from './feed';

interface TodayFeed extends Loadable<TodayFeedItem[]> {
  /** False while a part of the day is missing: then nothing is concluded from the list, and nothing printed. */
  isComplete: boolean;
  /** How many there are of a kind; null where they could not be read. */
  count: (kind: FeedKind) => number | null;
}

/** Today's late arrivals and conduct records. What could be read shows, also when the other half is missing. */
export function useTodayFeed(idSekolah: string, today: string): TodayFeed {
  const late = useQuery(lateToday(idSekolah, today));
  const conduct = useQuery(conductToday(idSekolah, today));
  const both = [late, conduct];
  const isFailed = (query: (typeof both)[number]) => query.isError || query.isPaused;
  const isSettled = both.every(query => query.data || isFailed(query));
  const hasAny = both.some(query => query.data);
  const isComplete = both.every(query => query.data);
  const data = useMemo(
    () => (isSettled && hasAny ? feedOf(late.data ?? [], conduct.data ?? []) : undefined),
    [isSettled, hasAny, late.data, conduct.data],
  );
  return {
    data,
    // With a part missing, the rest is no older list.
    isError: (isComplete || !hasAny) && both.some(query => query.isError),
    isPaused: both.some(query => query.isPaused),
    isFetching: both.some(query => query.isFetching),
    refetch: () => Promise.all(both.map(query => query.refetch())),
    isComplete,
    count: kind =>
      (kind === 'Keterlambatan' ? late : conduct).data
        ? (data ?? []).filter(({ tipe }) => tipe === kind).length
        : null,
  };
}
