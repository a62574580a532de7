import { clockWithColon } from '@/core/lib/dates';

/** The usual day of 45-minute periods, with two breaks. */
const LESSON_PERIOD_CLOCK: readonly { jam: number; from: string; until: string }[] = [
  { jam: 1, from: '07:00', until: '07:45' },
  { jam: 2, from: '07:45', until: '08:30' },
  { jam: 3, from: '08:30', until: '09:15' },
  { jam: 4, from: '09:30', until: '10:15' },
  { jam: 5, from: '10:15', until: '11:00' },
  { jam: 6, from: '11:00', until: '11:45' },
  { jam: 7, from: '12:15', until: '13:00' },
  { jam: 8, from: '13:00', until: '13:45' },
  { jam: 9, from: '13:45', until: '14:30' },
  { jam: 10, from: '14:30', until: '15:15' },
];

export const LAST_PERIOD = 10;

/** The period that runs now; null before school, in breaks and after it. */
export function lessonPeriodAt(now: Date): number | null {
  const clock = clockWithColon(now);
  return LESSON_PERIOD_CLOCK.find(({ from, until }) => from <= clock && clock < until)?.jam ?? null;
}

/** The same, but outside the lessons the one that comes, and after school the last. */
export function nearestPeriod(now: Date): number {
  const clock = clockWithColon(now);
  return LESSON_PERIOD_CLOCK.find(({ until }) => clock < until)?.jam ?? LAST_PERIOD;
}

export const isAfterSchool = (now: Date): boolean => clockWithColon(now) >= LESSON_PERIOD_CLOCK.at(-1)!.until;
