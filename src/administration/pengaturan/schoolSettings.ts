import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';

const DEFAULT_MASTER_EVALUASI = ['Formatif', 'Sumatif', 'PTS', 'PAS'];

/** The school's evaluation names: a JSON list, or comma text from earlier years. */
export function readEvaluations(stored: string | null): string[] {
  if (!stored) return DEFAULT_MASTER_EVALUASI;
  try {
    const names: unknown = JSON.parse(stored);
    return Array.isArray(names) ? names.map(String) : DEFAULT_MASTER_EVALUASI;
  } catch {
    return stored.split(',').map(name => name.trim());
  }
}

/** Six school years around this one, and the stored one if it is another. */
export function schoolYears(thisYear: number, stored: string): string[] {
  const years = Array.from({ length: 6 }, (_, index) => `${thisYear - 2 + index}/${thisYear - 1 + index}`);
  return stored && !years.includes(stored) ? [stored, ...years] : years;
}

/** Pass marks by level; null where the field was emptied. */
export type KkmDraft = Record<string, number | null>;

/** What a save changes among the stored pass marks. An emptied level follows the school's mark again. */
export const kkmChanges = (draft: KkmDraft): KkmDraft =>
  'default' in draft ? { ...draft, default: draft.default || DEFAULT_KKM } : draft;

/**
 * What a save confirms. A school that has hardly set any mark stores all that it was shown: with the same mark for every
 * level it would be reminded of missing ones for ever.
 */
export function confirmedKkm(stored: KkmMap, levels: readonly string[], draft: KkmDraft): KkmDraft {
  if (Object.keys(stored).length > 1) return draft;
  const usual = draft.default || stored.default || DEFAULT_KKM;
  const shown = levels.map(level => [level, kkmForClass(level, { ...stored, default: usual })]);
  return { default: usual, ...Object.fromEntries(shown), ...draft };
}

/** Names that were added and taken away on the page: they hold whatever a colleague makes of the list meanwhile. */
export interface EvaluationChanges {
  added: string[];
  removed: string[];
}

export const changedEvaluations = (
  names: readonly string[],
  { added, removed }: EvaluationChanges,
): string[] => [...new Set([...names.filter(name => !removed.includes(name)), ...added])];
