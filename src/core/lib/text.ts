const natural = new Intl.Collator('id', { numeric: true, sensitivity: 'base' });

/** "X-2" before "X-10", letters without regard to case or accents. */
export const compareNatural = (a: string, b: string): number => natural.compare(a, b);

/** The distinct non-empty texts, trimmed, in natural order. */
export function uniqueSorted(values: Iterable<string | null | undefined>): string[] {
  const seen = new Set<string>();
  for (const value of values) if (value?.trim()) seen.add(value.trim());
  return [...seen].sort(compareNatural);
}
