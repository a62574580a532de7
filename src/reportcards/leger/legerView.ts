/*
 * Narrows and orders ledger rows for the preview, and words that order in Indonesian. The chosen
 * mode drives all of it: it sets the last place still shown, the direction of the sort and the
 * description. Filtering comes before sorting, and neither changes the array passed in.
 */
import { plain } from '@/core/lib/text';
import type { LegerRow } from '../rules/leger';

/** Which students the preview shows, and in which order. */
export const SORT_MODES = [
  { value: 'default', label: 'Semua Rank (Urut Nama)' },
  { value: 'rank_asc', label: 'Urut Rank: 1 → Terakhir' },
  { value: 'rank_desc', label: 'Urut Rank: Terakhir → 1' },
  { value: 'top3', label: 'Top 3 (Rank 1–3)' },
  { value: 'top5', label: 'Top 5 (Rank 1–5)' },
  { value: 'top10', label: 'Top 10 (Rank 1–10)' },
] as const;

export type SortMode = (typeof SORT_MODES)[number]['value'];

/**
 * The limit is read out of the mode's own name: top10 gives 10. The other modes give Infinity,
 * which drops nobody.
 */
const lastPlace = (mode: SortMode) => (mode.startsWith('top') ? Number(mode.slice(3)) : Infinity);

/** Students who share a place keep the order of the ledger. */
export function sortLeger(rows: readonly LegerRow[], mode: SortMode): readonly LegerRow[] {
  if (mode === 'default') return rows;
  const way = mode === 'rank_desc' ? -1 : 1;
  return rows.toSorted((a, b) => way * (a.peringkat - b.peringkat));
}

/**
 * A limit counts places, not students: with places 1, 2, 2 and 3, top3 keeps four rows.
 */
export function shownRows(
  rows: readonly LegerRow[],
  { search, onlyGaps, mode }: { search: string; onlyGaps: boolean; mode: SortMode },
): readonly LegerRow[] {
  const text = plain(search);
  const kept = rows.filter(
    ({ nama, nis, missingMapels, belowKkmMapels, peringkat }) =>
      ((nama ?? '').toLowerCase().includes(text) || nis.toLowerCase().includes(text)) &&
      (!onlyGaps || missingMapels.length > 0 || belowKkmMapels.length > 0) &&
      peringkat <= lastPlace(mode),
  );
  return sortLeger(kept, mode);
}

export function describeOrder(mode: SortMode): string {
  if (mode === 'default') return 'urutan abjad';
  return mode === 'rank_desc' ? 'urutan Rank Terakhir → 1' : 'urutan Rank 1 → Terakhir';
}
