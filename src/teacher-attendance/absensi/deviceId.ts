import { randomUuid } from '@/core/lib/uuid';

const KEY = 'TaviNeloDeviceID';

/** The name by which an account is bound to this device; made on first need and never changed. */
export function deviceId(): string {
  const known = localStorage.getItem(KEY);
  if (known) return known;
  const made = randomUuid();
  localStorage.setItem(KEY, made);
  return made;
}
