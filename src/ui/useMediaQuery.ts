import { useCallback, useSyncExternalStore } from 'react';

export function useMediaQuery(query: string): boolean {
  const subscribe = useCallback(
    (changed: () => void) => {
      const list = matchMedia(query);
      list.addEventListener('change', changed);
      return () => list.removeEventListener('change', changed);
    },
    [query],
  );
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}

/** True on screens as narrow as a phone's; for what style classes alone can't change. */
export function useIsPhone(): boolean {
  return useMediaQuery('(width < 40rem)');
}

/** True where two columns of work fit beside each other. */
export function useIsDesktop(): boolean {
  return useMediaQuery('(width >= 64rem)');
}
