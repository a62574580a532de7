import { useEffect, useState } from 'react';

const TICK_MS = 30_000;

/** The time of day, for what changes while a screen stands open. */
export function useClock(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return now;
}
