import { supabase } from '@/core/backend/client';
import { serverTime } from '@/core/backend/clock';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteWithContents } from '@/core/backend/writes';
import { settingChanges } from '@/core/lib/changes';
import { groupBy } from '@/core/lib/groupBy';
import { payloadRows } from '@/core/offline/flushRules';
import type { SeenMarks } from '@/core/offline/naturalKeys';
import { decideMarks, enqueueOfflineWrite, type OfflineWrite, sendWrite } from '@/core/offline/queue';
import { changeQueue, type OfflineQueueItem, readOfflineQueue } from '@/core/offline/queueStore';
import { isDemoSession } from '@/core/session/sessionRecord';
import { gradeStamp, saveGradeRows } from '@/grades/shared/gradeRows';
import { examCopies, resultCopies, sentCopies, setLastTemplateMode } from './deviceCopies';
import {
  type AnswerSheetExam,
  type AnswerSheetResult,
  type ExamChange,
  isTrial,
  templateModeOf,
  withChange,
} from './exam';
import { ljkExams, ljkResults } from './queries';
import { resultsByNis } from './roster';
import { belongsTo, mustQueue } from './waiting';

/** An exam as the dialog hands it over. */
export type ExamDraft = Omit<AnswerSheetExam, 'id' | 'created_at' | 'updated_at'>;

export type ResultDraft = Omit<AnswerSheetResult, 'id' | 'created_at' | 'updated_at'>;

export const EXAM_GONE = 'Paket ujian tidak ditemukan atau tidak boleh diubah oleh akun Anda.';

/** Sends what is said of an exam; behind others of it, or without a connection, it waits on the device: the answer is null. */
async function sendInOrder<Row>(
  write: OfflineWrite<'ljk_ujian'>,
  examId: string,
  send: () => Promise<Row>,
): Promise<Row | null> {
  if (!(await mustQueue(write.table, examId))) return sendWrite(write, send, { waits: 'lost' });
  await enqueueOfflineWrite(write);
  return null;
}

const examCopy = ({ id_sekolah, pembuat_username }: AnswerSheetExam) =>
  examCopies(id_sekolah, pembuat_username);

/** Stores a new exam; without a connection it waits on the device, under the id that its sheets already carry. */
export async function createLjkUjian(draft: ExamDraft): Promise<AnswerSheetExam> {
  const now = new Date().toISOString();
  const id = `${navigator.onLine && !isDemoSession() ? '' : 'local-'}${crypto.randomUUID()}`;
  const exam: AnswerSheetExam = { ...draft, id, created_at: now, updated_at: now };
  // Nobody can have scanned it yet: its results are known, also without a connection.
  resultCopies(draft.pembuat_username, id).write([]);
  if (isDemoSession()) return examCopy(exam).put(exam);
  const insert = supabase.from('ljk_ujian').insert(exam).select();
  const write = { module: 'ljk', table: 'ljk_ujian', action: 'insert', payload: exam } as const;
  const stored = await sendInOrder(write, id, async () => changedRows(await insert, EXAM_GONE)[0]!);
  return examCopy(exam).put(stored ?? exam);
}

const changeOf = ({ id, id_sekolah }: AnswerSheetExam, change: ExamChange) =>
  ({
    module: 'ljk',
    table: 'ljk_ujian',
    action: 'update',
    payload: { ...change, id, id_sekolah },
  }) satisfies OfflineWrite;

/** Stores what a form says otherwise than the exam that it was filled from. */
export async function saveLjkUjian(before: AnswerSheetExam, draft: ExamDraft): Promise<AnswerSheetExam> {
  const { id, id_sekolah, pembuat_username } = before;
  const change: ExamChange = { ...settingChanges(before, draft)[0], updated_at: new Date().toISOString() };
  const exam = withChange(before, change);
  if (isDemoSession()) return examCopy(before).put(exam);
  const update = supabase
    .from('ljk_ujian')
    .update(change)
    .match({ id, id_sekolah, pembuat_username })
    .select();
  const write = changeOf(before, change);
  const stored = await sendInOrder(write, id, async () => changedRows(await update, EXAM_GONE)[0]!);
  return examCopy(before).put(stored ?? exam);
}

/**
 * Changes an exam on the screen at once. The change lies on the device before it is sent: the phone may go back into the
 * pocket with the next tap. Its kind of sheet is remembered for the next exam.
 */
export async function applyUjianPatch(exam: AnswerSheetExam, patch: ExamChange): Promise<void> {
  const { queryKey } = ljkExams(exam.id_sekolah, exam.pembuat_username);
  setLastTemplateMode(templateModeOf({ ...exam, ...patch }), exam.pembuat_username);
  // An answer that is still on its way doesn't know the change.
  void queryClient.cancelQueries({ queryKey });
  queryClient.setQueryData(queryKey, exams =>
    exams?.map(other => (other.id === exam.id ? withChange(other, patch) : other)),
  );
  if (isDemoSession()) {
    examCopy(exam).put(withChange(exam, patch));
    return;
  }
  const change = changeOf(exam, { ...patch, updated_at: new Date().toISOString() });
  await enqueueOfflineWrite(change).catch(error =>
    console.warn('Pengaturan paket LJK belum tersimpan:', error),
  );
}

/** Deletes an exam with the results that its teacher saw, also those that still wait on this device. */
export async function deleteLjkUjian(
  { id, id_sekolah, pembuat_username }: AnswerSheetExam,
  results: number,
): Promise<void> {
  if (!isDemoSession()) {
    const queue = await readOfflineQueue();
    const isHereOnly = queue.some(
      item => item.table === 'ljk_ujian' && item.action === 'insert' && belongsTo(id)(item),
    );
    if (!isHereOnly) {
      if (!navigator.onLine) throw new Error('Paket ini baru dapat dihapus saat ada koneksi internet.');
      await deleteWithContents('ljk_ujian', { id, id_sekolah }, results, EXAM_GONE);
    }
    // Scores that wait for the book of grades belong there all the same.
    const withoutReceipt = ({ receipt, ...item }: OfflineQueueItem): OfflineQueueItem =>
      receipt?.payload.some(row => row.ujian_id === id) ? item : { ...item, ...(receipt && { receipt }) };
    if (queue.length > 0)
      await changeQueue(items => items.filter(item => !belongsTo(id)(item)).map(withoutReceipt));
    // Its way to the school may have been open for a moment meanwhile.
    if (isHereOnly && navigator.onLine) await supabase.from('ljk_ujian').delete().match({ id, id_sekolah });
  }
  const copy = examCopies(id_sekolah, pembuat_username);
  copy.write((copy.read() ?? []).filter(exam => exam.id !== id));
  resultCopies(pembuat_username, id).remove();
  sentCopies(pembuat_username, id).remove();
}

const resultsWrite = (payload: ResultDraft[]) =>
  ({ module: 'akademik', table: 'ljk_hasil', action: 'insert', payload }) satisfies OfflineWrite;

async function queueResults(results: ResultDraft[]): Promise<void> {
  const queued = await enqueueOfflineWrite(resultsWrite(results));
  if (navigator.onLine) return;
  // Older forms of the same results, none of which is on its way yet, needn't travel.
  const isOutdated = (item: OfflineQueueItem) =>
    item.table === 'ljk_hasil' &&
    item.id !== queued.id &&
    payloadRows(item).every(row =>
      results.some(({ ujian_id, nis }) => ujian_id === row.ujian_id && nis === row.nis),
    );
  await changeQueue(items => items.filter(item => !isOutdated(item)));
}

/** Stores what a sheet says, over what the same student had in the exam before. */
export async function saveLjkHasil(username: string, result: ResultDraft): Promise<AnswerSheetResult> {
  const copy = resultCopies(username, result.ujian_id);
  // A list that was never read isn't begun here: with one result it would pass for the whole.
  const kept = (stored: AnswerSheetResult) => (copy.read() ? copy.put(stored) : stored);
  const row = { ...result, updated_at: new Date().toISOString() };
  if (!isDemoSession()) {
    const send = async () =>
      changedRows(
        await supabase
          .from('ljk_hasil')
          .upsert(
            { ...row, updated_at: serverTime(row.updated_at).toISOString() },
            { onConflict: 'ujian_id,nis' },
          )
          .select(),
        'Tidak dapat menyimpan hasil LJK.',
      );
    if (await mustQueue('ljk_hasil', result.ujian_id)) await queueResults([row]);
    else {
      const stored = await sendWrite(resultsWrite([row]), send, { waits: 'lost' });
      if (stored) return kept(stored[0]!);
    }
  }
  const before = copy.read()?.find(({ nis }) => nis === result.nis);
  return kept({
    ...row,
    id: before?.id ?? `local-res-${crypto.randomUUID()}`,
    created_at: before?.created_at ?? row.updated_at,
  });
}

/** What the book of grades has of a result; its answers may be corrected on another device meanwhile. */
const handedOver = ({ jumlah_benar, jumlah_salah, jumlah_kosong, skor_akhir }: AnswerSheetResult) => ({
  jumlah_benar,
  jumlah_salah,
  jumlah_kosong,
  skor_akhir,
  is_synced_nilai: true,
});

const receiptFor = (results: readonly AnswerSheetResult[]) => {
  const updated_at = new Date().toISOString();
  return results.map(({ id: _, created_at: __, ...result }) => ({
    ...result,
    is_synced_nilai: true,
    updated_at,
  }));
};

/** Notes which results the book of grades knows. The grades are safe already: a failure changes nothing. */
async function noteHandedOver(
  { id: ujian_id, id_sekolah }: AnswerSheetExam,
  results: readonly AnswerSheetResult[],
): Promise<void> {
  const fresh = results.filter(result => !result.is_synced_nilai);
  if (fresh.length === 0) return;
  if (await mustQueue('ljk_hasil', ujian_id)) {
    await queueResults(receiptFor(fresh));
    return;
  }
  const sent_at = serverTime().toISOString();
  const { error } = await supabase.from('ljk_hasil').upsert(
    fresh.map(result => ({
      ujian_id,
      id_sekolah,
      nis: result.nis,
      ...handedOver(result),
      updated_at: sent_at,
    })),
    { onConflict: 'ujian_id,nis' },
  );
  if (error) console.warn('Tanda "Masuk Nilai" belum tersimpan:', error);
}

interface HandOver {
  ujian: AnswerSheetExam;
  hasilList: readonly AnswerSheetResult[];
  namaGuru: string;
  /** Results whose marks in the book of grades stay as somebody has changed them. */
  kept?: readonly AnswerSheetResult[];
  /** What the book was known to say before. */
  seen?: SeenMarks;
}

/**
 * Writes scores into the book of grades, each in its student's own class. Sheets that were only tried out stay here. What
 * waits on the device counts as handed over once it has arrived: the book may have other marks by then.
 */
export async function syncHasilToNilai({ ujian, hasilList, namaGuru, kept = [], seen = {} }: HandOver) {
  const results = hasilList.filter(result => !isTrial(result));
  let done: readonly AnswerSheetResult[] = [...results, ...kept];
  if (done.length === 0) return { syncedCount: 0, offline: !navigator.onLine };
  const stamp = gradeStamp({ id_sekolah: ujian.id_sekolah, nama: namaGuru || ujian.nama_guru || '' });
  let offline = !navigator.onLine;
  if (!isDemoSession()) {
    const markOf = ({ nis, nama_siswa, kelas, skor_akhir }: AnswerSheetResult) => ({
      ...stamp,
      nis,
      nama: nama_siswa,
      kelas: kelas || ujian.kelas,
      mapel: ujian.mapel,
      jenis: ujian.jenis_evaluasi,
      skor: Number(skor_akhir),
      tahun_ajaran: ujian.tahun_ajaran,
      semester: ujian.semester,
    });
    const rows = results.map(markOf);
    if (rows.length > 0) {
      const sent = sentCopies(ujian.pembuat_username, ujian.id);
      const own = groupBy(sent.read() ?? [], ({ nis }) => nis);
      const known = rows.map(({ nis }) => [
        nis,
        [...(seen[nis] ?? []), ...(own.get(nis) ?? []).map(({ skor }) => skor)],
      ]);
      const receipt = { table: 'ljk_hasil', payload: receiptFor(results) };
      offline = (await saveGradeRows(rows, { seen: Object.fromEntries(known), receipt })) === 'queued';
      for (const { nis, skor } of rows) sent.put({ nis, skor });
    }
    if (offline) done = kept;
    else await decideMarks('nilai', [...rows, ...kept.map(markOf)]);
    await noteHandedOver(ujian, done);
  }
  const copy = resultCopies(ujian.pembuat_username, ujian.id);
  const byNis = resultsByNis(done);
  const rows = copy.read()?.map(row => {
    const result = byNis.get(row.nis);
    return result ? { ...row, ...handedOver(result) } : row;
  });
  if (rows) copy.write(rows);
  return { syncedCount: results.length, offline };
}

export const refreshExams = (idSekolah: string, username: string) =>
  queryClient.invalidateQueries(ljkExams(idSekolah, username));

export const refreshResults = ({ id, id_sekolah, pembuat_username }: AnswerSheetExam) =>
  queryClient.invalidateQueries(ljkResults(id, id_sekolah, pembuat_username));
