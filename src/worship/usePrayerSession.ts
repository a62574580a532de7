import { useEffect, useRef, useState } from 'react';
import { useClock } from '@/core/lib/useClock';
import { useFeed } from './deviceLists';
import { type PrayerSession, sessionAt } from './prayers';

const IDLE_MS = 3_600_000;

/**
 * A scan that takes half an hour belongs to the prayer it was begun for. Whoever takes the phone up again after an hour has
 * come for another: the book often stays open from the morning on.
 */
export function usePrayerSession(): PrayerSession {
  const now = useClock();
  const scanned = useFeed()[0]?.id ?? 0;
  const touched = useRef(now.getTime());
  const [begun, setBegun] = useState(now);
  useEffect(() => {
    const touch = () => {
      touched.current = Date.now();
    };
    const kinds = ['pointerdown', 'keydown'];
    for (const kind of kinds) document.addEventListener(kind, touch);
    return () => {
      for (const kind of kinds) document.removeEventListener(kind, touch);
    };
  }, []);
  useEffect(() => {
    if (now.getTime() - Math.max(touched.current, scanned) > IDLE_MS) setBegun(now);
  }, [now, scanned]);
  return sessionAt(begun);
}
