/*
 * Keeps the current time as React state, renewed every 30 seconds, and picks a greeting by the
 * hour.
 */
import { useEffect, useState } from 'react';

const TICK_MS = 30_000;

export function useClock(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return now;
}

/**
 * Latest start first, because find takes the first one reached: 16:00 fails 18, then matches 15.
 */
const PERIODS: [from: number, greeting: string][] = [
  [18, 'Selamat Malam'],
  [15, 'Selamat Sore'],
  [11, 'Selamat Siang'],
  [5, 'Selamat Pagi'],
  [0, 'Selamat Malam'],
];

export const greetingAt = (time: Date): string => PERIODS.find(([from]) => time.getHours() >= from)![1];
