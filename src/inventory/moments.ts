/*
 * Formats moments for Indonesian readers, in the zone of the device, as one text or as a separate
 * day and time.
 */
import { formatMoment } from '@/core/lib/dates';

/** "4 Jan 2027, 09.15" */
export const momentText = (stored: string): string => formatMoment(new Date(stored));

const parted = new Intl.DateTimeFormat('id', {
  day: '2-digit',
  month: 'short',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** "04 Jan 2027" and "09:15", for columns of moments and for paper. */
export function dayAndTime(moment: Date): [day: string, time: string] {
  // Separators share the key "literal" and overwrite one another, which is harmless as only named
  // parts are read.
  const part = Object.fromEntries(parted.formatToParts(moment).map(({ type, value }) => [type, value]));
  return [`${part.day} ${part.month} ${part.year}`, `${part.hour}:${part.minute}`];
}
