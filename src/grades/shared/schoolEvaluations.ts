import { parseJsonOr } from './eraportUtils';

const cleaned = (names: readonly unknown[]) => [
  ...new Set(names.flatMap(name => (typeof name === 'string' && name.trim() ? [name.trim()] : []))),
];

/** The names that a school gives its evaluations, as its settings hold them: a list, its JSON, or text with commas. */
export function readSchoolNames(stored: unknown): string[] {
  const names = parseJsonOr<unknown>(stored, null);
  if (Array.isArray(names)) return cleaned(names);
  return typeof stored === 'string' ? cleaned(stored.split(',')) : [];
}
