export interface CallCounts {
  /** How often this came within its span so far. */
  of(key: string): number;
  /** Counts it once more. The span begins with the first time. */
  add(key: string, seconds: number): number;
}

/** Counts what must not come too often. Old counts are dropped when a new span begins, so the list stays short. */
export function callCounts(): CallCounts {
  const counts = new Map<string, { times: number; until: number }>();
  const current = (key: string, now: number) => {
    const found = counts.get(key);
    return found && found.until > now ? found : undefined;
  };
  return {
    of: key => current(key, Date.now())?.times ?? 0,
    add(key, seconds) {
      const now = Date.now();
      let found = current(key, now);
      if (!found) {
        for (const [other, { until }] of counts) if (until <= now) counts.delete(other);
        found = { times: 0, until: now + seconds * 1000 };
        counts.set(key, found);
      }
      return ++found.times;
    },
  };
}
