/** Scores as they stand in the fields: NIS → text. */
export type Scores = Readonly<Record<string, string>>;

/** The whole-number part of what is typed; null when there is none. */
export function wholeScore(text: string | undefined): number | null {
  const score = Number.parseInt(text ?? '', 10);
  return Number.isNaN(score) ? null : score;
}

/** Puts right what lies outside 0 to 100, and leaves the rest as it is typed. */
export function keepInRange(text: string): string {
  const score = wholeScore(text) ?? 0;
  if (score > 100) return '100';
  return score < 0 || text.trim().startsWith('-') ? '0' : text;
}

/** The scores that differ from what is stored. An emptied field is no change: it deletes nothing. */
export function changedScores(typed: Scores, stored: ReadonlyMap<string, number>): Map<string, number> {
  const changed = new Map<string, number>();
  for (const [nis, text] of Object.entries(typed)) {
    const score = wholeScore(text);
    if (score !== null && score !== stored.get(nis)) changed.set(nis, score);
  }
  return changed;
}
