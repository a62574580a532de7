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

/** A school's name in capitals, where an apostrophe belongs to its word: "Ma'arif" holds no "MA". */
export const plainSchoolName = (name: string | null | undefined): string =>
  (name ?? '').toUpperCase().replace(/['’‘ʼ`]/g, '');

/** Each browser words a lost connection in an English of its own. */
const CONNECTION_LOST = /failed to fetch|load failed|networkerror|fetch failed/i;

/** What a caught failure says. */
export function messageOf(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return CONNECTION_LOST.test(text) ? 'Koneksi internet terputus. Periksa koneksi, lalu coba lagi.' : text;
}

/** A person's name without degrees and honorific: staff lists, accounts and letterheads write it differently. */
export function normalizeNamaPegawai(nama: string): string {
  return nama
    .toLowerCase()
    .replace(/,.*$/s, '')
    .trim()
    .replace(/^(drs\.|dr\.|hj\.|h\.|kh\.|ust\.|ustadz|ustadzah)\s+/, '')
    .replace(/\s+/g, ' ')
    .trim();
}
