import { useSyncExternalStore } from 'react';
import { localDate } from './dates';

function subscribe(changed: () => void) {
  const timer = setInterval(changed, 60_000);
  document.addEventListener('visibilitychange', changed);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', changed);
  };
}

const today = () => localDate();

/** The device's day as YYYY-MM-DD, also on a screen that was left open overnight. */
export function useToday(): string {
  return useSyncExternalStore(subscribe, today);
}
