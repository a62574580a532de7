import { classesBySubject, joinedNames, parseAssignmentList } from '@/core/lib/assignments';
import { subjectKey, subjectNamer } from '@/core/lib/subjects';
import { comparePlain, uniqueSorted } from '@/core/lib/text';

/** A subject and the classes that the user may take attendance of in it. */
export interface LessonChoice {
  mapel: string;
  kelas: string[];
}

export const classesIn = (lessons: readonly LessonChoice[], mapel: string | undefined): string[] =>
  lessons.find(lesson => subjectKey(lesson.mapel) === subjectKey(mapel))?.kelas ?? [];

/** What the timetable and the account say that somebody teaches. */
export interface Teaching {
  /** The user's own periods in the timetable. */
  timetable: readonly { mapel: string | null; kelas: string | null }[];
  /** What the account says: its classes in any stored form, and its subjects. */
  assignment: unknown;
  subjects: readonly string[];
  /** One class or several, joined by commas. */
  homeroom: string | null;
}

/** The user's own lessons; the homeroom classes belong to each of the subjects. */
export function ownLessons({ timetable, assignment, subjects, homeroom }: Teaching): LessonChoice[] {
  const named = subjectNamer();
  const found = new Map<string, string[]>();
  const add = (mapel: string, classes: readonly string[]) =>
    found.set(named(mapel), [...(found.get(named(mapel)) ?? []), ...classes]);
  for (const [mapel, classes] of classesBySubject(assignment, subjects)) add(mapel, classes);
  for (const { mapel, kelas } of timetable) if (mapel && kelas) add(mapel, [kelas]);
  return [...found]
    .map(([mapel, classes]) => ({
      mapel,
      kelas: joinedNames([...classes, ...parseAssignmentList(homeroom)]),
    }))
    .sort((a, b) => comparePlain(a.mapel, b.mapel));
}

/** For those who see every class: each subject in each of them, and lessons without a subject of their own. */
export function lessonsOfSchool(
  subjects: readonly (string | null)[],
  classes: readonly string[],
): LessonChoice[] {
  const kelas = joinedNames(classes);
  return uniqueSorted([...subjects, 'Umum'].map(subjectNamer()), comparePlain).map(mapel => ({
    mapel,
    kelas,
  }));
}

interface SubjectSources {
  /** What the user teaches the class. */
  own: readonly string[];
  /** What the class is taught or has marks in, whoever teaches it. */
  found: readonly string[];
  /** What the user has to do with in any class. */
  usual: readonly string[];
  seesAll: boolean;
}

/** The subjects of a class that a user may look into; somebody without lessons there finds the own subjects again. */
export function offeredSubjects({ own, found, usual, seesAll }: SubjectSources): string[] {
  const known = new Set(usual.map(subjectKey));
  const familiar = found.filter(name => known.has(subjectKey(name)));
  const elsewhere = familiar.length > 0 ? familiar : found;
  const subjects = seesAll ? [...own, ...found] : own.length > 0 ? own : elsewhere;
  const offered = uniqueSorted((subjects.length > 0 ? subjects : usual).map(subjectNamer()), comparePlain);
  return offered.length > 0 ? offered : ['Umum'];
}
