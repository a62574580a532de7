import { getValidAccessToken } from '@/core/backend/authToken';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { callFunction, notifyParents, type ParentNoticeEvent } from '@/core/backend/functions';
import { rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { sendWrite } from '@/core/offline/queue';
import { classSummary } from '../shared/classSummary';
import type { AttendanceRow } from './attendanceRows';
import { rowsForParents } from './notices';
import { readPresentRows, readSavedRows, savedLesson } from './queries';

type Students = ReadonlySet<string | null>;

/** Who had been there on this day before: marked "Hadir", or also late. */
interface Before {
  globalHadirSet: Students;
  seen: Students;
}

/** Whether the rows wait on this device, else who of the students had been there before. */
export type SaveResult = { offline: true } | ({ offline: false; rows: AttendanceRow[] } & Before);

/** Nobody knows whether the rows have arrived. */
export class AnswerLost extends Error {
  override message = 'Koneksi terganggu. Periksa presensi yang tersimpan sebelum mencoba lagi.';
}

const PATIENCE_MS = 20_000;
const TAKEN = 'Presensi kelas dan mapel ini sudah tersimpan hari ini. Muat ulang sebelum mencatat lagi.';

/** `formerIds` are those of earlier attempts: whether they have arrived nobody knows. */
async function insertLesson(
  rows: AttendanceRow[],
  formerIds: readonly string[],
  signal: AbortSignal,
): Promise<Before> {
  const lesson = rows[0]!;
  const ownIds = new Set([...formerIds, ...rows.map(({ id }) => id)]);
  const students = rows.map(({ nis }) => nis);
  const [saved, present] = await Promise.all([
    readSavedRows(lesson, signal),
    readPresentRows(lesson, students, signal),
  ]);
  if (saved.some(({ id }) => !ownIds.has(id))) throw new Error(TAKEN);
  const reply = await supabase
    .from('absensi')
    .upsert(rows, { ignoreDuplicates: formerIds.length === 0 })
    .abortSignal(signal);
  // Another device has saved the lesson since it was looked for.
  if (reply.error?.code === '23505') throw new Error(TAKEN);
  rowsOf(reply);
  const before = present.filter(({ id }) => !ownIds.has(id));
  return {
    globalHadirSet: new Set(before.filter(({ status }) => status === 'Hadir').map(({ nis }) => nis)),
    seen: new Set(before.map(({ nis }) => nis)),
  };
}

/** Stores the attendance of one lesson, once a day; without a connection it waits on the device. */
export async function savePresensiRows(marked: AttendanceRow[]): Promise<SaveResult> {
  const write = { module: 'akademik', table: 'absensi', action: 'insert', payload: marked } as const;
  const patience = AbortSignal.timeout(PATIENCE_MS);
  try {
    const saved = await sendWrite(write, async (sent, { formerIds = [] }) => {
      const rows = sent as AttendanceRow[];
      return { rows, ...(await insertLesson(rows, formerIds, patience)) };
    });
    if (!saved) return { offline: true };
    // Together with the page's own answer: before it, the marks on screen would seem to be somebody else's.
    queryClient.setQueryData(savedLesson(saved.rows[0]!).queryKey, saved.rows);
    return { offline: false, ...saved };
  } catch (error) {
    throw patience.aborted || isNetworkError(error) ? new AnswerLost() : error;
  } finally {
    void queryClient.invalidateQueries({ queryKey: ['check_presensi'] });
  }
}

/** Tells parents and the homeroom teacher. Waits for the parents' notices only; a failure undoes nothing. */
export async function sendPresensiNotices(
  rows: AttendanceRow[],
  { globalHadirSet, seen }: Before,
  unmarked: number,
): Promise<void> {
  if (!(await getValidAccessToken())) {
    console.warn(
      '[Presensi] Sesi autentikasi aktif tidak ditemukan atau tidak memiliki klaim pengguna. Melewati push notifikasi.',
    );
    return;
  }
  await notifyParents('absensi', rowsForParents(rows, globalHadirSet));
  const { id_sekolah } = rows[0]!;
  void callFunction('notify-ortu', { type: 'PROCESS_PENDING_NOTIFICATIONS', id_sekolah });
  const record = classSummary(rows, unmarked, seen);
  const summary: ParentNoticeEvent = { type: 'INSERT', table: 'absensi', record };
  void callFunction('kirim-notif-wali', summary);
}

/**
 * Notes that a student has been told to come to the duty desk, and by whom. Two teachers may be asked at once: the
 * first answer holds, and the second changes nothing. A call that could not be marked comes up again by itself.
 */
export async function deliverCall(call: { id: number; id_sekolah: string }, teacher: string): Promise<void> {
  rowsOf(
    await supabase
      .from('panggilan_siswa')
      .update({ status: 'Tersampaikan', guru_target: teacher })
      .match({ id: call.id, id_sekolah: call.id_sekolah, status: 'Menunggu' })
      .select('id'),
  );
}
