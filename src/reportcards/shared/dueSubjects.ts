import { canonicalMapelName } from '@/core/lib/subjects';
import type { ScoredRow } from '@/grades/shared/bobotUtils';
import { hasMeaningfulText } from '@/grades/shared/eraportUtils';
import { getMapelOrder, isMapelPilihan } from './mapelRapor';

const isReligion = (mapel: string) => getMapelOrder(mapel).order === 10;

/** Of these not every student of a class takes each: he has his own religion and his own choice. */
const isTakenBySome = (mapel: string) => isMapelPilihan(mapel) || isReligion(mapel);

/**
 * The subjects in which a class has marks, and those of them that a student needs:
 * - all that everybody takes
 * - what he alone has brought: those whom he joined need none of it
 * - his own choice
 * - of the others each that he has nothing in place of: where a teacher has marked half a class, the rest have nothing
 */
export function dueSubjects(
  scores: ReadonlyMap<string, readonly ScoredRow[]>,
  /** Who came into the class after the others. */
  joined: ReadonlySet<string>,
) {
  const taken = new Map(
    [...scores].map(([nis, rows]) => {
      const names = rows.filter(({ mapel }) => hasMeaningfulText(mapel));
      return [nis, new Set(names.map(({ mapel }) => canonicalMapelName(mapel)))] as const;
    }),
  );
  const subjects = [...new Set([...taken.values()].flatMap(names => [...names]))];
  const ofClass = new Set([...taken].flatMap(([nis, names]) => (joined.has(nis) ? [] : [...names])));
  const takers = (...wanted: string[]) =>
    [...taken.values()].filter(names => wanted.every(mapel => names.has(mapel))).length;
  const some = subjects.filter(isTakenBySome).sort((a, b) => takers(b) - takers(a));
  /** Whoever changed his choice has marks in both: one such student doesn't make them go together. */
  const isInPlaceOf = (other: string, mapel: string) =>
    (isReligion(other) && isReligion(mapel)) ||
    takers(other, mapel) * 2 < Math.min(takers(other), takers(mapel));
  const of = (nis: string): string[] => {
    const own = taken.get(nis);
    const chosen = some.filter(mapel => own?.has(mapel));
    for (const mapel of some)
      if (
        !chosen.includes(mapel) &&
        ofClass.has(mapel) &&
        takers(...chosen, mapel) > 0 &&
        !chosen.some(other => isInPlaceOf(other, mapel))
      )
        chosen.push(mapel);
    return subjects.filter(mapel =>
      some.includes(mapel) ? chosen.includes(mapel) : ofClass.has(mapel) || own?.has(mapel),
    );
  };
  return { subjects, of };
}
