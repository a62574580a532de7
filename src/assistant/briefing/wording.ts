import { toTitleCase } from '../shared/neloText';
import type { BriefingMood } from './briefing';

/** The texts whose condition holds; a condition that doesn't leaves `false` in their place. */
export const told = (...texts: readonly (string | false)[]): string[] => texts.filter(text => text !== false);

/** The same, with a text for the day on which there is nothing to tell. */
export function toldOr(nothing: string, ...texts: readonly (string | false)[]): string[] {
  const found = told(...texts);
  return found.length > 0 ? found : [nothing];
}

export const UNPLANNED = 'Jadwal pelajaran semester ini belum disusun';

export const moodOf = (needsAttention: boolean): BriefingMood => (needsAttention ? 'perhatian' : 'aman');

/** Whole percent; of nothing it is 0. */
export const percentOf = (part: number, whole: number): number =>
  whole > 0 ? Math.round((part * 100) / whole) : 0;

const MOST_NAMES = 5;

/** "Ani Putri, Budi (+3 lainnya)", or "Nihil". */
export function shortList<Item extends { nama: string | null }>(
  people: readonly Item[],
  say: (name: string, person: Item) => string = name => name,
): string {
  if (people.length === 0) return 'Nihil';
  const rest = people.length - MOST_NAMES;
  const names = people.slice(0, MOST_NAMES).map(person => say(toTitleCase(person.nama), person));
  return names.join(', ') + (rest > 0 ? ` (+${rest} lainnya)` : '');
}
