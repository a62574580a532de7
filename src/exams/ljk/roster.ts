/*
 * Turns an exam's students and results into what one class view shows. buildRoster narrows both
 * lists to a class, rosterFigures sums up a list of results, and visibleRows narrows a finished
 * roster by search text and status. The functions meet in the nis, which ties a student to a
 * result.
 */
import { plain } from '@/core/lib/text';
import type { SheetStudent } from '../engine/attribution';
import { type AnswerSheetResult, isTrial } from './exam';
import { summarize } from './itemAnalysis';

export type StatusFilter = 'all' | 'scanned' | 'pending';

export const ALL_CLASSES = 'all';

/**
 * Of two results with the same nis the later one in the list wins, since a Map keeps the last
 * value set for a key.
 */
export const resultsByNis = (results: readonly AnswerSheetResult[]) =>
  new Map(results.map(result => [result.nis, result]));

/** The students of the chosen class, then those whom only a result names: a student who has changed class. */
export function buildRoster(
  students: readonly SheetStudent[],
  results: readonly AnswerSheetResult[],
  kelas: string,
) {
  const isHere = (row: { kelas: string | null }) => kelas === ALL_CLASSES || row.kelas === kelas;
  const members = students.filter(isHere);
  const resultsInView = results.filter(isHere);
  const known = new Set(members.map(({ nis }) => nis));
  // With kelas 'X-2', a student listed in X-1 whose result names X-2 is missing from members, so
  // the result supplies the row.
  const others = resultsInView.filter(({ nis }) => !known.has(nis));
  const roster: SheetStudent[] = [
    ...members,
    ...others.map(({ nis, nama_siswa, kelas: from }) => ({ nis, nama: nama_siswa ?? '', kelas: from ?? '' })),
  ];
  return { roster, resultsInView };
}

export function rosterFigures(results: readonly AnswerSheetResult[], kkm: number) {
  const { average, passed } = summarize(results, kkm);
  return {
    scannedCount: results.length,
    avg: average,
    tuntasCount: passed,
    unsyncedCount: results.filter(result => !result.is_synced_nilai && !isTrial(result)).length,
  };
}

export function visibleRows(
  roster: readonly SheetStudent[],
  results: ReadonlyMap<string, AnswerSheetResult>,
  search: string,
  status: StatusFilter,
): SheetStudent[] {
  const text = plain(search);
  // For 'pending' the left side of the comparison is false, so a row passes only when the map
  // holds no result for its nis.
  return roster.filter(
    ({ nis, nama }) =>
      (nama.toLowerCase().includes(text) || nis.toLowerCase().includes(text)) &&
      (status === 'all' || (status === 'scanned') === results.has(nis)),
  );
}
