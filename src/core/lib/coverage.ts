declare const MADE: unique symbol;

/** How much of what is to be praised has been recorded at all. `coverageOf` alone makes one. */
export interface Coverage {
  /** What there is to say until everything is recorded; null from then on. */
  readonly gap: string | null;
  readonly [MADE]: true;
}

export const NO_RECORDS = 'Belum ada catatan';

interface Part {
  recorded: number;
  expected: number;
  /** Says what is missing. */
  gap: (missing: number) => string;
}

/** Of several parts the first one with a gap speaks. Where nothing was recorded nothing is known, expected or not. */
export function coverageOf(...parts: [Part, ...Part[]]): Coverage {
  const [open] = parts.flatMap(({ recorded, expected, gap }) => {
    if (recorded <= 0) return NO_RECORDS;
    return recorded < expected ? gap(expected - recorded) : [];
  });
  return { gap: open ?? null } as Coverage;
}

/** Complete when all of them are. */
export const together = (first: Coverage, ...others: Coverage[]): Coverage =>
  [first, ...others].find(({ gap }) => gap !== null) ?? first;

/** Praise, or why it is too early for it. */
export const ifRecorded = ({ gap }: Coverage, praise: string, otherwise = gap): string =>
  gap === null ? praise : otherwise!;
