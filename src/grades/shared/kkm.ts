import { settingNames } from '@/core/lib/classNames';
import { subjectKey } from '@/core/lib/subjects';
import { DEFAULT_KKM } from '@/core/session/kkm';
import type { KkmMap } from '@/core/session/sessionRecord';

type PassMarks = KkmMap | null | undefined;

const markUnder = (kkmMap: PassMarks, names: readonly string[]) =>
  names.map(name => Number(kkmMap?.[name])).find(mark => mark > 0);

/** What a subject has for itself, under any of its names; undefined where its class or the school decides. */
export const kkmForSubject = (kkmMap: PassMarks, mapel: string): number | undefined =>
  markUnder(kkmMap, [
    mapel,
    ...Object.keys(kkmMap ?? {}).filter(name => subjectKey(name) === subjectKey(mapel)),
  ]);

/** The pass mark of a class, in a subject if one is given: the subject's own, the class's, its level's, the school's. */
export const kkmForClass = (
  kelas: string | null | undefined,
  kkmMap: PassMarks,
  mapel?: string | null,
): number =>
  kkmForSubject(kkmMap, mapel ?? '') ?? markUnder(kkmMap, [...settingNames(kelas), 'default']) ?? DEFAULT_KKM;
