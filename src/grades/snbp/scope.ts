import { sortedClasses } from '@/core/lib/classNames';
import { isUserGlobalAdmin, isUserReadOnly } from '@/core/session/roles';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { ALL_CLASSES } from './cohort';
import type { SnbpBaseStudent } from './queries';
import { effectiveClass } from './ranking';

/** Whom a user may see: leaders the whole school, homeroom teachers their classes. */
export interface SnbpScope {
  isLeader: boolean;
  mayImport: boolean;
  /** Of a homeroom teacher; empty for leaders without a class. */
  classes: readonly string[];
}

export function readScope(user: SessionUser): SnbpScope {
  const isLeader = isUserGlobalAdmin(user.role);
  const classes = (homeroomClass(user) ?? '')
    .split(',')
    .map(kelas => kelas.trim())
    .filter(Boolean);
  return { isLeader, mayImport: isLeader && !isUserReadOnly(user.role), classes };
}

/** The classes to choose from; a teacher with a single class has no choice. */
export function classOptions(
  students: readonly SnbpBaseStudent[],
  { isLeader, classes }: SnbpScope,
): string[] {
  if (!isLeader) return classes.length > 1 ? [ALL_CLASSES, ...classes] : [...classes];
  const names = students
    .map(student => effectiveClass(student, student.archived))
    .filter(kelas => kelas !== '-');
  return [ALL_CLASSES, ...sortedClasses(names)];
}
