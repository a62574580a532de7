import type { ScoredRow } from '@/grades/shared/bobotUtils';
import { canonicalMapelName, hasMeaningfulText } from '@/grades/shared/eraportUtils';
import { getMapelOrder, isMapelPilihan } from './mapelRapor';

const RELIGION = 10;

/** Of these not every student of a class takes each: he has his own religion and his own choice. */
const isTakenBySome = (mapel: string) => isMapelPilihan(mapel) || getMapelOrder(mapel).order === RELIGION;

/**
 * The subjects in which a class has marks, and those of them that a student needs: all that everybody takes, and of the
 * others those of most classmates who also take what he takes.
 */
export function dueSubjects(scores: ReadonlyMap<string, readonly ScoredRow[]>) {
  const taken = new Map(
    [...scores].map(([nis, rows]) => {
      const names = rows.filter(({ mapel }) => hasMeaningfulText(mapel));
      return [nis, new Set(names.map(({ mapel }) => canonicalMapelName(mapel)))] as const;
    }),
  );
  const subjects = [...new Set([...taken.values()].flatMap(names => [...names]))];
  const some = subjects.filter(isTakenBySome);
  const of = (nis: string): string[] => {
    const own = taken.get(nis);
    const chosen = some.filter(mapel => own?.has(mapel));
    const group = [...taken].filter(
      ([other, names]) => other !== nis && chosen.every(mapel => names.has(mapel)),
    );
    const isOfGroup = (mapel: string) =>
      group.filter(([, names]) => names.has(mapel)).length > group.length / 2;
    return subjects.filter(mapel => !some.includes(mapel) || own?.has(mapel) || isOfGroup(mapel));
  };
  return { subjects, of };
}
