import { queryOptions, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useOfflineStore } from '@/core/app/stores';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { coversAllClasses, parseAssignmentList } from '@/core/lib/assignments';
import { fetchGlobalClasses } from '@/core/lib/classes';
import { ENROLLED_FILTER } from '@/core/lib/students';
import type { AnyRow } from '@/core/offline/naturalKeys';
import { readOfflineQueue } from '@/core/offline/queueStore';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { fetchOwnAccount } from '@/core/session/schoolBoot';
import { homeroomClass, type SessionUser } from '@/core/session/sessionRecord';
import { journalDay } from '../jurnal/journalBody';
import type { AttendanceRow } from './attendanceRows';
import { type LessonChoice, lessonsOfSchool, ownLessons } from './lessonChoice';

const timetable = (idSekolah: string) =>
  supabase.from('jadwal_master').select('kelas,mapel').eq('id_sekolah', idSekolah);

async function loadPresensiOptions(teacher: SessionUser): Promise<LessonChoice[]> {
  const { id_sekolah, username, role } = teacher;
  const [account, slots] = await Promise.all([
    // The session has a copy from sign-in.
    fetchOwnAccount(username).catch(() => null),
    supabaseFetchAll(timetable(id_sekolah).eq('username_guru', username).order('id')),
  ]);
  const lessons = ownLessons({
    timetable: rowsOf(slots),
    assignment: account?.kelas || teacher.kelas,
    subjects: parseAssignmentList(account?.mapel || teacher.mapel, 'mapel'),
    homeroom: homeroomClass(teacher),
  });
  const leads = isUserGlobalAdmin(role);
  if (!leads && !coversAllClasses(lessons.flatMap(({ kelas }) => kelas))) return lessons;

  const [classes, schoolSlots] = await Promise.all([
    fetchGlobalClasses(id_sekolah),
    leads ? supabaseFetchAll(timetable(id_sekolah).order('id')) : null,
  ]);
  const subjects = schoolSlots ? rowsOf(schoolSlots).map(({ mapel }) => mapel) : [];
  return lessonsOfSchool([...lessons.map(({ mapel }) => mapel), ...subjects], classes);
}

export const presensiOptions = (teacher: SessionUser) =>
  queryOptions({
    queryKey: ['presensi_config', teacher.id_sekolah, teacher.username],
    queryFn: () => loadPresensiOptions(teacher),
  });

/** The students of a class in the order of the roll. */
export const classRoll = (idSekolah: string, kelas: string) =>
  queryOptions({
    queryKey: ['students', idSekolah, kelas],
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

const WEEK_MS = 7 * 86_400_000;

/** Who has left the class in the last seven days, so that nobody looks for them. */
export const recentDepartures = (idSekolah: string, kelas: string) =>
  queryOptions({
    queryKey: ['mutasiKeluar', idSekolah, kelas],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('siswa')
          .select('nis,nama,tgl_mutasi,sekolah_tujuan,alasan_mutasi')
          .eq('id_sekolah', idSekolah)
          .eq('kelas', kelas)
          .eq('status', 'Mutasi Keluar')
          .gte('tgl_mutasi', new Date(Date.now() - WEEK_MS).toISOString().slice(0, 10))
          .order('tgl_mutasi', { ascending: false })
          .order('nis'),
      ),
  });

const SHOWN_PERMITS = ['Belum Kembali', 'Pulang', 'Diajukan Ortu', 'Disetujui', 'Izin', 'Sakit'];

export const todaysPermits = (idSekolah: string, kelas: string, today: string) =>
  queryOptions({
    queryKey: ['activeLeaves', idSekolah, kelas, today],
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('izin_siswa')
          .select('nis,kategori_izin,waktu_keluar,status,alasan')
          .eq('id_sekolah', idSekolah)
          .eq('kelas', kelas)
          .eq('tanggal', today)
          .in('status', SHOWN_PERMITS)
          .order('created_at')
          .order('id'),
      ),
  });

/** One lesson of one day, with the day as the lesson's rows hold it. */
type HeldLesson = Pick<AttendanceRow, 'id_sekolah' | 'kelas' | 'mapel' | 'tanggal'>;

/** Whether somebody has saved the attendance of the lesson already. */
export async function isLessonSaved(lesson: HeldLesson, signal: AbortSignal): Promise<boolean> {
  const { id_sekolah, kelas, mapel, tanggal } = lesson;
  const saved = supabase.from('absensi').select('id').match({ id_sekolah, kelas, mapel, tanggal });
  return rowsOf(await saved.limit(1).abortSignal(signal)).length > 0;
}

export const savedLesson = (lesson: HeldLesson) =>
  queryOptions({
    queryKey: ['check_presensi', lesson.id_sekolah, lesson.kelas, lesson.mapel, lesson.tanggal],
    queryFn: ({ signal }) => isLessonSaved(lesson, signal),
  });

const isSameLesson = (row: AnyRow, lesson: HeldLesson) =>
  (['id_sekolah', 'kelas', 'mapel', 'tanggal'] as const).every(column => row[column] === lesson[column]);

const queuedLesson = (lesson: HeldLesson, queueCount: number) =>
  queryOptions({
    queryKey: ['presensi_antrean', lesson.id_sekolah, lesson.kelas, lesson.mapel, lesson.tanggal, queueCount],
    networkMode: 'always',
    staleTime: 0,
    gcTime: 0,
    queryFn: async () =>
      (await readOfflineQueue()).some(
        ({ table, payload }) =>
          table === 'absensi' && [payload].flat().some(row => isSameLesson(row, lesson)),
      ),
  });

/** Where the lesson's attendance is: with the school, on this device until there is a connection, or nowhere yet. */
export type LessonState = 'saved' | 'queued' | 'open';

export function useLessonState(lesson: HeldLesson): LessonState {
  const queueCount = useOfflineStore(state => state.queueCount);
  const { data: isSaved, refetch } = useQuery(savedLesson(lesson));
  const { data: isQueued } = useQuery(queuedLesson(lesson, queueCount));
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has left the queue stands with the school now
  useEffect(() => {
    void refetch({ cancelRefetch: false });
  }, [refetch, queueCount]);
  if (isSaved) return 'saved';
  return isQueued ? 'queued' : 'open';
}

/** Calls of the duty desk for students of this class that nobody has passed on yet. */
export async function readWaitingCalls(idSekolah: string, kelas: string, today: string) {
  return rowsOf(
    await supabase
      .from('panggilan_siswa')
      .select('id,id_sekolah,nama_siswa,alasan_panggilan')
      .match({ id_sekolah: idSekolah, kelas, tanggal: today, status: 'Menunggu' })
      .order('id'),
  );
}

const JOURNAL_PATIENCE_MS = 5000;

/** Whether the teacher has written today's journal of the lesson; no answer counts as no. */
export async function hasJournal(
  { id_sekolah, username }: SessionUser,
  { kelas, mapel }: Pick<HeldLesson, 'kelas' | 'mapel'>,
): Promise<boolean> {
  if (!navigator.onLine) return false;
  const { data } = await supabase
    .from('jurnal_akademik')
    .select('id_jurnal')
    .match({ id_sekolah, username_guru: username, kelas, mata_pelajaran: mapel, tanggal: journalDay() })
    .abortSignal(AbortSignal.timeout(JOURNAL_PATIENCE_MS))
    .maybeSingle();
  return data !== null;
}
