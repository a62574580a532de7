/*
 * Finds out which classes a user may choose and which subjects to offer in the chosen one.
 * classChoices reads what the user teaches and derives classes, subjects and lessons from it; the
 * result is handed to useClassSubjects, which narrows the subjects to one class. That hook asks
 * the database about the class only where the lessons at hand can't settle the matter, and
 * offeredSubjects makes the final list.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { coversAllClasses, joinedNames, parseAssignmentList } from '@/core/lib/assignments';
import { compareKelasOrder } from '@/core/lib/classNames';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { comparePlain, uniqueSorted } from '@/core/lib/text';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { unreadChoices } from '@/ui/unreadChoices';
import { type LessonChoice, offeredSubjects, ownLessons } from './shared/lessonChoice';
import { readSchoolSubjects, readTeaching } from './shared/taughtLessons';

interface ClassChoices {
  classes: string[];
  /** What the user teaches, or for leaders the school, in whatever class. */
  subjects: string[];
  lessons: LessonChoice[];
}

async function loadClassChoices(teacher: SessionUser): Promise<ClassChoices> {
  const { id_sekolah, role } = teacher;
  const teaching = await readTeaching(teacher);
  const { timetable, assignment, subjects, homeroom } = teaching;
  const leads = isUserGlobalAdmin(role);
  // Three sources are joined, so a class named only in the timetable, or only as the homeroom
  // class, is offered too.
  const own = joinedNames([
    ...parseAssignmentList(assignment),
    ...timetable.map(({ kelas }) => kelas),
    ...parseAssignmentList(homeroom),
  ]);
  // This has to wait for the teaching, as own decides whether the school's whole class list is
  // needed. Leaders and those assigned to all classes get that list; the others get their own,
  // sorted into a new array.
  const [classes, schoolSubjects] = await Promise.all([
    leads || coversAllClasses(own) ? fetchGlobalClasses(id_sekolah) : own.toSorted(compareKelasOrder),
    leads ? readSchoolSubjects(id_sekolah) : [],
  ]);
  const taught = joinedNames([...subjects, ...timetable.map(({ mapel }) => mapel)]);
  // schoolSubjects is empty for everybody but leaders, so the others get what they teach. A leader
  // falls back to that as well when the school lists no subjects.
  return {
    classes,
    subjects: schoolSubjects.length > 0 ? uniqueSorted(schoolSubjects, comparePlain) : taught,
    lessons: ownLessons(teaching),
  };
}

/** The classes that the user may look into. */
export const classChoices = (teacher: SessionUser) =>
  queryOptions({
    queryKey: ['pilihan_kelas', teacher.id_sekolah, teacher.username],
    queryFn: () => loadClassChoices(teacher),
  });

/** What a class is taught, or has marks in. */
const loadClassSubjects = (idSekolah: string, kelas: string) =>
  queryOptions({
    queryKey: ['mapel_kelas', idSekolah, kelas],
    queryFn: async () => {
      const subjects = supabase
        .rpc('mapel_kelas', { p_id_sekolah: idSekolah, p_kelas: kelas }, READING)
        .select('mapel');
      return rowsOf(await supabaseFetchAll(subjects)).map(({ mapel }) => mapel);
    },
  });

/** Leaders, and the homeroom teacher in the own classes, see every subject. */
export const seesAllSubjects = (teacher: SessionUser, kelas: string | null): boolean =>
  isUserGlobalAdmin(teacher.role) ||
  (kelas !== null && parseAssignmentList(homeroomClass(teacher)).includes(kelas));

/** The subjects to choose from in a class; while they are looked up, those of any class. */
export function useClassSubjects(
  teacher: SessionUser,
  choices: ClassChoices | undefined,
  kelas: string | null,
) {
  const seesAll = seesAllSubjects(teacher, kelas);
  // Without a chosen class nothing passes the filter and own stays empty.
  const own = (choices?.lessons ?? [])
    .filter(lesson => kelas !== null && lesson.kelas.includes(kelas))
    .map(({ mapel }) => mapel);
  // A teacher whose lessons name the class needs no lookup. It runs for those who see all subjects
  // and for those without a lesson there, and waits for choices, since an empty own proves nothing
  // before they have come.
  const isNeeded = kelas !== null && choices !== undefined && (seesAll || own.length === 0);
  const found = useQuery({
    ...loadClassSubjects(teacher.id_sekolah, kelas ?? ''),
    enabled: isNeeded,
  });
  const subjects = offeredSubjects({ own, found: found.data ?? [], usual: choices?.subjects ?? [], seesAll });
  return { subjects, isLoading: found.isLoading, error: unreadChoices(found) };
}
