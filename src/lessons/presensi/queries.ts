import { queryOptions, useQuery } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { quoted } from '@/core/backend/filters';
import { rowsOf } from '@/core/backend/paged';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { dayKey } from '@/core/lib/dates';
import { subjectKey } from '@/core/lib/subjects';
import { payloadRows } from '@/core/offline/flushRules';
import type { AnyRow } from '@/core/offline/naturalKeys';
import { forgetLeft } from '@/core/offline/queue';
import { type OfflineQueueItem, useLeftWrites, useOfflineQueue } from '@/core/offline/queueStore';
import { permitOnRoll, ROLL_STATUSES } from '@/duty-desk/shared/permits';
import { isOfWholeClass } from '../shared/formerScores';
import type { Permit } from '../shared/permits';
import { classRoll } from '../shared/taughtLessons';
import type { Lesson } from './attendanceRows';
import { type Marks, marksOf } from './marks';

const WEEK_MS = 7 * 86_400_000;

/** Who has left the class in the last seven days, so that nobody looks for them. */
export const recentDepartures = (idSekolah: string, kelas: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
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

const PERMITS_PATIENCE_MS = 5000;
const onRoll = (permits: Permit[]) => permits.filter(permitOnRoll);

export const todaysPermits = (idSekolah: string, kelas: string, today: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['activeLeaves', idSekolah, kelas, today],
    // One that was approved five minutes ago must not be stored as an absence.
    staleTime: 0,
    refetchInterval: 60_000,
    // The roll waits for them, and the class doesn't.
    retry: false,
    select: onRoll,
    queryFn: async () =>
      rowsOf(
        await supabase
          .from('izin_siswa')
          .select('nis,kategori_izin,waktu_keluar,status,alasan')
          .eq('id_sekolah', idSekolah)
          .eq('kelas', kelas)
          .eq('tanggal', today)
          .in('status', ROLL_STATUSES)
          .order('created_at')
          .order('id')
          .abortSignal(AbortSignal.timeout(PERMITS_PATIENCE_MS)),
      ),
  });

/**
 * The lesson's attendance, if somebody has saved it already: perhaps in the morning, before the class got another name. A mark
 * that was corrected on the recap names the day otherwise, and makes no lesson.
 */
export async function readSavedRows({ id_sekolah, kelas, mapel, tanggal }: Lesson, signal: AbortSignal) {
  const roll = await queryClient.ensureQueryData(classRoll(id_sekolah, kelas));
  const students = roll.map(({ nis }) => quoted(nis));
  const saved = supabase
    .from('absensi')
    .select('id,nis,kelas,status')
    .match({ id_sekolah, kunci_mapel: subjectKey(mapel), hari: dayKey(tanggal), tanggal })
    .or(`kelas.eq.${quoted(kelas)},nis.in.(${students})`);
  const rows = rowsOf(await saved.order('id').abortSignal(signal));
  const own = rows.filter(row => row.kelas === kelas);
  return own.length === 0 && isOfWholeClass(rows, roll.length) ? rows : own;
}

/** What the school has of the lesson; nothing as long as nobody has saved it. */
export const savedLesson = (lesson: Lesson) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    // A colleague may have saved it a minute ago.
    staleTime: 0,
    queryKey: ['check_presensi', lesson.id_sekolah, lesson.kelas, lesson.mapel, lesson.tanggal],
    queryFn: async ({ signal }) =>
      (await readSavedRows(lesson, signal)).map(({ nis, status }) => ({ nis, status })),
  });

/** Where these students have been on the lesson's day, at the gate or in any lesson. */
export async function readPresentRows(
  { id_sekolah, tanggal }: Lesson,
  students: readonly string[],
  signal: AbortSignal,
) {
  const present = supabase
    .from('absensi')
    .select('id,nis,status')
    .match({ id_sekolah, hari: dayKey(tanggal) })
    .in('status', ['Hadir', 'Terlambat']);
  return rowsOf(await present.in('nis', students).abortSignal(signal));
}

const isSameLesson = (row: AnyRow, lesson: Lesson) =>
  (['id_sekolah', 'kelas', 'tanggal'] as const).every(column => row[column] === lesson[column]) &&
  subjectKey(String(row.mapel)) === subjectKey(lesson.mapel);

/** Attendance of this lesson in the queue. */
const isOfLesson =
  (lesson: Lesson) =>
  ({ table, payload }: OfflineQueueItem): boolean =>
    table === 'absensi' && payloadRows({ payload }).some(row => isSameLesson(row, lesson));

/** Whatever was sent of the lesson and not answered: the school's rows are known now, or the marks given up. */
export const forgetUnanswered = (lesson: Lesson): Promise<void> => forgetLeft(isOfLesson(lesson));

/** Where the lesson's attendance is: with the school, on this device until there is a connection, or nowhere yet. */
export interface LessonState {
  place: 'saved' | 'queued' | 'open';
  /** What was recorded there. */
  marks: Marks;
}

export function useLessonState(lesson: Lesson): LessonState {
  const isUnanswered = useLeftWrites().some(isOfLesson(lesson));
  // One that can't be looked up is open: it has to be recorded in rooms without signal, too.
  const saved = useQuery(savedLesson(lesson)).data ?? [];
  const queued = useOfflineQueue()
    .filter(({ table }) => table === 'absensi')
    .flatMap(payloadRows)
    .filter(row => isSameLesson(row, lesson));
  // One's own, but for the last word on it: that comes with the next press.
  if (saved.length > 0 && !isUnanswered) return { place: 'saved', marks: marksOf(saved) };
  return { place: queued.length > 0 ? 'queued' : 'open', marks: marksOf(queued) };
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
