/*
 * Works out which lessons a user may open and reads the rolls of their classes. The account, the
 * timetable and the homeroom class are joined into own lessons, which widen to the whole school
 * for leaders and for those whose classes cover all. Rolls are cached class by class, and
 * useRollsAhead fills that cache early from the lessons found.
 */
import { queryOptions, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { supabase } from '@/core/backend/client';
import { READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { coversAllClasses, parseAssignmentList } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { ownRows } from '@/core/lib/ownRows';
import { ENROLLED_FILTER } from '@/core/lib/students';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { afterFirstPage } from '@/ui/latePart';
import { type LessonChoice, lessonsOfSchool, ownLessons, type Teaching } from './lessonChoice';

/** Over all school years: a timetable to look at is one period's. */
export const timetabledLessons = (teacher: SessionUser) =>
  queryOptions({
    queryKey: ['jadwal-pelajaran', teacher.id_sekolah, teacher.username],
    staleTime: 10_000,
    // The order by id keeps rows from being skipped or doubled when they arrive in several pages.
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('jadwal_master')
            .select('kelas,mapel')
            .eq('id_sekolah', teacher.id_sekolah)
            .or(ownRows(teacher))
            .order('id'),
        ),
      ),
  });

/**
 * A failed account read falls back to the session, but a failed timetable read rejects the whole
 * call. Network mode "always" lets that read fail without a connection instead of waiting for one.
 */
export async function readTeaching(teacher: SessionUser): Promise<Teaching> {
  const [account, timetable] = await Promise.all([
    // The session has a copy from sign-in.
    fetchOwnAccount(teacher.username).catch(() => null),
    queryClient.fetchQuery({ ...timetabledLessons(teacher), networkMode: 'always' }),
  ]);
  // An empty account field falls back to the session's copy just as a missing account does.
  return {
    timetable,
    assignment: account?.kelas || teacher.kelas,
    subjects: parseAssignmentList(account?.mapel || teacher.mapel, 'mapel'),
    homeroom: homeroomClass(teacher),
  };
}

/**
 * Repeats and nulls may be among the names; lessonsOfSchool takes both.
 */
export async function readSchoolSubjects(idSekolah: string): Promise<(string | null)[]> {
  const lessons = supabase.rpc('mapel_kelas', { p_id_sekolah: idSekolah }, READING).select('mapel');
  return rowsOf(await supabaseFetchAll(lessons)).map(({ mapel }) => mapel);
}

async function loadTaughtLessons(teacher: SessionUser): Promise<LessonChoice[]> {
  const { id_sekolah, role } = teacher;
  const lessons = ownLessons(await readTeaching(teacher));
  const leads = isUserGlobalAdmin(role);
  // Most of the work ends here for an ordinary teacher: no school-wide read is needed.
  if (!leads && !coversAllClasses(lessons.flatMap(({ kelas }) => kelas))) return lessons;

  // Somebody who covers all classes without leading keeps to the own subjects, so the school's
  // subjects are read for leaders only.
  const [classes, subjects] = await Promise.all([
    fetchGlobalClasses(id_sekolah),
    leads ? readSchoolSubjects(id_sekolah) : [],
  ]);
  // Pairs each subject with every class; the class lists within lessons no longer matter.
  return lessonsOfSchool([...lessons.map(({ mapel }) => mapel), ...subjects], classes);
}

/** The subjects that the user teaches, or may look into, each with its classes. */
export const taughtLessons = (teacher: SessionUser) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['presensi_config', teacher.id_sekolah, teacher.username],
    queryFn: () => loadTaughtLessons(teacher),
  });

/** The students of a class in the order of the roll. */
export const classRoll = (idSekolah: string, kelas: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['students', idSekolah, kelas],
    // Leaves out the statuses that ENROLLED_FILTER lists. The nis settles the order of students
    // with the same name.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('siswa')
          .select('nis,nama,kelas,tgl_masuk,sekolah_asal')
          .eq('id_sekolah', idSekolah)
          .eq('kelas', kelas)
          .not('status', 'in', ENROLLED_FILTER)
          .order('nama')
          .order('nis'),
      ),
  });

/**
 * The most classes for which rolls are fetched ahead: with 12 all are, with 13 none.
 */
const OWN_CLASSES = 12;
const DAY_MS = 86_400_000;

/** The next classroom may have no connection: the rolls of a teacher's own classes are fetched ahead. */
export function useRollsAhead(idSekolah: string, lessons: readonly LessonChoice[] | undefined): void {
  const client = useQueryClient();
  useEffect(() => {
    // Lessons that aren't known yet give an empty set and so no fetch. A class taught in two
    // subjects counts once.
    const classes = new Set(lessons?.flatMap(({ kelas }) => kelas));
    if (classes.size > OWN_CLASSES) return;
    void afterFirstPage.then(() => {
      // A roll cached less than a day ago isn't fetched again, and prefetchQuery swallows errors,
      // so one failure doesn't disturb the others.
      for (const kelas of classes)
        void client.prefetchQuery({ ...classRoll(idSekolah, kelas), staleTime: DAY_MS });
    });
  }, [client, idSekolah, lessons]);
}
