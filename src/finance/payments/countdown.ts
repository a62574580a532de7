const two = (value: number) => String(Math.floor(value)).padStart(2, '0');

/** What is left until a moment, as "01:59:07"; days count as hours. */
export function countdown(expiresAt: string, now: number): string {
  const seconds = Math.max(0, (new Date(expiresAt).getTime() - now) / 1000) || 0;
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(two).join(':');
}
