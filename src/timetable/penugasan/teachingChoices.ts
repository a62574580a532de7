import { classesBySubject, parseAssignmentList, subjectsInAssignment } from '@/core/lib/assignments';
import { sortedClasses } from '@/core/lib/classNames';
import { subjectKey, subjectNamer } from '@/core/lib/subjects';
import { compareNatural, uniqueSorted } from '@/core/lib/text';

export interface TaughtLesson {
  kelas: string | null;
  mapel: string | null;
}

/** The classes and subjects that a user may choose among, and which go together. */
export interface TeachingChoices {
  classes: string[];
  mapels: string[];
  lessons: readonly TaughtLesson[];
}

export const NO_CHOICES: TeachingChoices = { classes: [], mapels: [], lessons: [] };

export const choicesOf = (
  lessons: readonly TaughtLesson[],
  compare: (a: string, b: string) => number = compareNatural,
): TeachingChoices => ({
  classes: sortedClasses(lessons.map(({ kelas }) => kelas)),
  mapels: uniqueSorted(lessons.map(({ mapel }) => mapel).map(subjectNamer()), compare),
  lessons,
});

/** What the account says, for teachers whom the timetable doesn't know yet. */
export function assignedChoices(kelas: unknown, mapel: unknown): TeachingChoices {
  const names = [...parseAssignmentList(mapel, 'mapel'), ...subjectsInAssignment(kelas)];
  const subjects = uniqueSorted(names.map(subjectNamer()));
  const lessons = [...classesBySubject(kelas, subjects)].flatMap(([subject, classes]) =>
    classes.map(name => ({ mapel: subject, kelas: name })),
  );
  return {
    classes: sortedClasses(parseAssignmentList(kelas)),
    mapels: subjects,
    lessons,
  };
}

/** The classes that go with a subject; all of them where nothing is known. */
export function classesFor({ classes, lessons }: TeachingChoices, mapel: string | null): string[] {
  const own = sortedClasses(
    lessons.flatMap(lesson => (mapel && subjectKey(lesson.mapel) === subjectKey(mapel) ? lesson.kelas : [])),
  );
  return own.length > 0 ? own : sortedClasses(classes);
}

export function mapelsFor({ mapels, lessons }: TeachingChoices, kelas: string | null): string[] {
  const own = uniqueSorted(
    lessons.flatMap(lesson => (kelas && lesson.kelas === kelas ? lesson.mapel : [])).map(subjectNamer()),
  );
  return own.length > 0 ? own : uniqueSorted(mapels);
}
