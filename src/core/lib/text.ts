const natural = new Intl.Collator('id', { numeric: true, sensitivity: 'base' });

/** "X-2" before "X-10", letters without regard to case or accents. */
export const compareNatural = (a: string, b: string): number => natural.compare(a, b);

/** By character codes, whatever the device's language: "X-10" before "X-2", capitals before small letters. */
export const comparePlain = (a: string, b: string): number => (a < b ? -1 : Number(a > b));

/** The distinct non-empty texts, trimmed, in natural order unless told otherwise. */
export function uniqueSorted(
  values: Iterable<string | null | undefined>,
  compare: (a: string, b: string) => number = compareNatural,
): string[] {
  const seen = new Set<string>();
  for (const value of values) if (value?.trim()) seen.add(value.trim());
  return [...seen].sort(compare);
}

/** What browsers say, each in its own English, when a request got no answer. */
const NO_ANSWER =
  /^(TypeError: )?(Failed to fetch|Load failed|NetworkError when attempting to fetch resource\.?)$/;

/** What a caught failure says. */
export function messageOf(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return NO_ANSWER.test(text) ? 'Koneksi internet terputus.' : text;
}
