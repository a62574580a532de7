import { useState } from 'react';
import { plain } from '@/core/lib/text';
import { parseJsonOr } from '@/grades/shared/eraportUtils';
import { uniqueNames } from './exam';

export const DEFAULT_EVALUASI_LJK: readonly string[] = [
  'Ulangan Harian (UH)',
  'Kuis / Latihan',
  'PTS (Tengah Semester)',
  'PAS (Akhir Semester)',
  'Ujian Sekolah',
  'Tryout',
  'Tugas Harian',
  'Sumatif Harian',
  'Remedial',
];

export const findName = (names: readonly string[], name: string) =>
  names.find(other => other.toLowerCase() === plain(name));

/** The names in their order; of those that differ only in capitals the first. */
export const evaluationList = (...lists: readonly (readonly (string | null)[])[]): string[] =>
  uniqueNames(lists.flat()).filter((name, at, all) => all.indexOf(findName(all, name)!) === at);

/** Grade entry and the students' pages read the same key. */
const ownKey = (username: string) => `custom_eval_${username}`;

export function readCustomEvaluasi(username: string): string[] {
  try {
    const names = username ? parseJsonOr<unknown>(localStorage.getItem(ownKey(username)), []) : [];
    return Array.isArray(names) ? uniqueNames(names) : [];
  } catch {
    return [];
  }
}

/** The evaluation names to offer, and a way to add one's own. */
export function useEvaluasi(
  username: string,
  masterEval: readonly string[],
  used: readonly (string | null)[],
) {
  const [own, setOwn] = useState(() => readCustomEvaluasi(username));
  const base = masterEval.length > 0 ? masterEval : DEFAULT_EVALUASI_LJK;
  function addCustomEvaluasi(name: string): string {
    const trimmed = name.trim();
    if (!trimmed || findName([...base, ...own], trimmed)) return trimmed;
    const next = [...own, trimmed];
    setOwn(next);
    try {
      if (username) localStorage.setItem(ownKey(username), JSON.stringify(next));
    } catch {
      // It holds until the page closes.
    }
    return trimmed;
  }
  return { evaluasiList: evaluationList(base, own, used), addCustomEvaluasi };
}
