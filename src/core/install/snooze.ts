const HOUR = 3_600_000;

/** Whether an offer was put off until a moment that is still ahead. */
export const isSnoozed = (key: string): boolean => Number(localStorage.getItem(key) ?? 0) > Date.now();

export const snooze = (key: string, hours: number): void =>
  localStorage.setItem(key, String(Date.now() + hours * HOUR));
