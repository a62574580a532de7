/*
 * Describes the reads behind a teacher's timetable page: the lessons, the notes and the classes a
 * note can be pinned to. Each function returns query options, so screens that pass the same
 * teacher and scope share one cache entry. School, username and, for lessons and notes, the period
 * are part of the key, which keeps the data of different users and semesters apart.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { coversAllClasses, parseAssignmentList } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/kelasUtils';
import { ownRows } from '@/core/lib/ownRows';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { TimetableScope } from '../slots';

/**
 * Guards the queries: without a school or a username the filters would have nothing to match, so
 * the query stays idle.
 */
const isKnown = ({ id_sekolah, username }: SessionUser) => Boolean(id_sekolah && username);

/** The teacher's own lessons of the whole week. */
export const ownLessons = (teacher: SessionUser, { id_sekolah, tahun_ajaran, semester }: TimetableScope) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    // The office changes it on another device.
    staleTime: 0,
    queryKey: ['jadwal', id_sekolah, teacher.username, tahun_ajaran, semester],
    enabled: isKnown(teacher),
    // Ordering by id after the period gives lessons in the same period a fixed order from one load
    // to the next.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('jadwal_master')
          .select('id,hari,jam_ke,kelas,mapel,ruang,jam_mulai,jam_selesai')
          .match({ id_sekolah, tahun_ajaran, semester })
          .or(ownRows(teacher))
          .order('jam_ke')
          .order('id'),
      ),
  });

/**
 * Shared with the mutations, which invalidate by this first part of the key alone.
 */
export const REMINDERS = 'pengingat';

/** The teacher's notes for classes, newest first. */
export const ownReminders = (teacher: SessionUser, { id_sekolah, tahun_ajaran, semester }: TimetableScope) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    // What was noted without a connection arrives later by itself.
    staleTime: 0,
    queryKey: [REMINDERS, id_sekolah, teacher.username, tahun_ajaran, semester],
    enabled: isKnown(teacher),
    // The order follows created_at, not the tanggal that is selected; id settles ties.
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('catatan_guru')
          .select('id,kelas,teks,tanggal')
          .match({ id_sekolah, username_guru: teacher.username, tahun_ajaran, semester })
          .order('created_at', { ascending: false })
          .order('id'),
      ),
  });

/** Classes beyond the teacher's lessons: those of the account, or all of them for whoever leads the school. */
export const reminderClasses = (teacher: SessionUser) =>
  queryOptions({
    queryKey: ['guru_global_classes', teacher.id_sekolah, teacher.username],
    enabled: isKnown(teacher),
    // Global admins get the school's classes at once, without a look at their account. For others
    // the stored account goes first, and an empty or absent kelas there falls back to the one in
    // the session. If the resulting list stands for all classes, the school's classes are fetched;
    // otherwise the list itself is the answer.
    queryFn: async () => {
      if (isUserGlobalAdmin(teacher.role)) return fetchGlobalClasses(teacher.id_sekolah);
      const account = await fetchOwnAccount(teacher.username);
      const classes = parseAssignmentList(account?.kelas || teacher.kelas);
      return coversAllClasses(classes) ? fetchGlobalClasses(teacher.id_sekolah) : classes;
    },
  });
