import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { changedRows, chunked } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { payloadRows } from '@/core/offline/flushRules';
import { enqueueOfflineWrite } from '@/core/offline/queue';
import { changeQueue, type OfflineQueueItem, readOfflineQueue } from '@/core/offline/queueStore';
import { isDemoSession } from '@/core/session/sessionRecord';
import { gradeStamp, saveGradeRows } from '@/grades/shared/gradeRows';
import { examCopies, resultCopies, setLastTemplateMode } from './deviceCopies';
import { type AnswerSheetExam, type AnswerSheetResult, isTrial, templateModeOf } from './exam';
import { ljkExams, ljkResults } from './queries';
import { changeExam } from './unsaved';
import { belongsTo, mustQueue } from './waiting';

/** An exam as the dialog hands it over; a new one has no id yet. */
export type ExamDraft = Omit<AnswerSheetExam, 'id' | 'created_at' | 'updated_at'> &
  Partial<Pick<AnswerSheetExam, 'id' | 'created_at'>>;

export type ResultDraft = Omit<AnswerSheetResult, 'id' | 'created_at' | 'updated_at'>;

const EXAM_GONE = 'Paket ujian tidak ditemukan atau tidak boleh diubah oleh akun Anda.';

/** Sends a write, unless others of the exam wait or the connection fails: then it answers null, and belongs in the queue. */
async function sendNow<Row>(examId: string, send: () => Promise<Row>): Promise<Row | null> {
  if (await mustQueue(examId)) return null;
  try {
    return await send();
  } catch (error) {
    if (isNetworkError(error)) return null;
    throw error;
  }
}

/** Stores an exam; without a connection it waits on the device, under the id that its sheets already carry. */
export async function saveLjkUjian(draft: ExamDraft): Promise<AnswerSheetExam> {
  const now = new Date().toISOString();
  const isNew = !draft.id;
  const exam: AnswerSheetExam = {
    ...draft,
    id: draft.id ?? `${navigator.onLine && !isDemoSession() ? '' : 'local-'}${crypto.randomUUID()}`,
    created_at: draft.created_at ?? now,
    updated_at: now,
  };
  const { id, created_at: _, ...values } = exam;
  const copy = examCopies(exam.id_sekolah, exam.pembuat_username);
  if (isDemoSession()) return copy.put(exam);

  const table = supabase.from('ljk_ujian');
  const { id_sekolah, pembuat_username } = exam;
  const stored = await sendNow(id, async () =>
    isNew
      ? changedRows(await table.insert(exam).select(), EXAM_GONE)[0]!
      : changedRows(
          await table.update(values).match({ id, id_sekolah, pembuat_username }).select(),
          EXAM_GONE,
        )[0]!,
  );
  if (stored) return copy.put(stored);
  await enqueueOfflineWrite({
    module: 'ljk',
    table: 'ljk_ujian',
    action: isNew ? 'insert' : 'update',
    payload: exam,
  });
  return copy.put(exam);
}

/** Changes an exam on the screen at once and stores it behind; its kind of sheet is remembered for the next exam. */
export function patchLjkUjian(exam: AnswerSheetExam, patch: Partial<AnswerSheetExam>): void {
  const { queryKey } = ljkExams(exam.id_sekolah, exam.pembuat_username);
  setLastTemplateMode(templateModeOf({ ...exam, ...patch }), exam.pembuat_username);
  void changeExam(exam, patch, {
    save: saveLjkUjian,
    show: newest =>
      queryClient.setQueryData(queryKey, exams =>
        exams?.map(other => (other.id === newest.id ? newest : other)),
      ),
  });
}

/** Deletes an exam with all its results, also those that still wait on this device. */
export async function deleteLjkUjian({ id, id_sekolah, pembuat_username }: AnswerSheetExam): Promise<void> {
  if (!isDemoSession()) {
    const queue = await readOfflineQueue();
    const isHereOnly = queue.some(
      item => item.table === 'ljk_ujian' && item.action === 'insert' && belongsTo(id)(item),
    );
    if (!isHereOnly) {
      if (!navigator.onLine) throw new Error('Paket ini baru dapat dihapus saat ada koneksi internet.');
      const gone = supabase.from('ljk_ujian').delete().match({ id, id_sekolah, pembuat_username });
      changedRows(await gone.select('id'), EXAM_GONE);
    }
    if (queue.some(belongsTo(id))) await changeQueue(items => items.filter(item => !belongsTo(id)(item)));
    // Its way to the school may have been open for a moment meanwhile.
    if (isHereOnly && navigator.onLine) await supabase.from('ljk_ujian').delete().match({ id, id_sekolah });
  }
  const copy = examCopies(id_sekolah, pembuat_username);
  copy.write((copy.read() ?? []).filter(exam => exam.id !== id));
  resultCopies(pembuat_username, id).remove();
}

async function queueResults(results: ResultDraft[]): Promise<void> {
  const queued = await enqueueOfflineWrite({
    module: 'akademik',
    table: 'ljk_hasil',
    action: 'insert',
    payload: results,
  });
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
  const row = { ...result, updated_at: new Date().toISOString() };
  if (!isDemoSession()) {
    const stored = await sendNow(result.ujian_id, async () =>
      changedRows(
        await supabase.from('ljk_hasil').upsert(row, { onConflict: 'ujian_id,nis' }).select(),
        'Tidak dapat menyimpan hasil LJK.',
      ),
    );
    if (stored) return copy.put(stored[0]!);
    await queueResults([row]);
  }
  const before = copy.read()?.find(({ nis }) => nis === result.nis);
  return copy.put({
    ...row,
    id: before?.id ?? `local-res-${crypto.randomUUID()}`,
    created_at: before?.created_at ?? row.updated_at,
  });
}

/** Notes which results have reached the book of grades. The grades are safe already: a failure changes nothing. */
async function noteHandedOver(exam: AnswerSheetExam, results: readonly AnswerSheetResult[]): Promise<void> {
  const fresh = results.filter(result => !result.is_synced_nilai);
  if (fresh.length === 0) return;
  const updated_at = new Date().toISOString();
  if (await mustQueue(exam.id)) {
    await queueResults(
      fresh.map(({ id: _, created_at: __, ...result }) => ({ ...result, is_synced_nilai: true, updated_at })),
    );
    return;
  }
  for (const nis of chunked(fresh.map(result => result.nis))) {
    const { error } = await supabase
      .from('ljk_hasil')
      .update({ is_synced_nilai: true, updated_at })
      .match({ ujian_id: exam.id, id_sekolah: exam.id_sekolah })
      .in('nis', nis);
    if (error) console.warn('Tanda "Masuk Nilai" belum tersimpan:', error);
  }
}

interface HandOver {
  ujian: AnswerSheetExam;
  hasilList: readonly AnswerSheetResult[];
  namaGuru: string;
}

/** Writes scores into the book of grades, each in its student's own class. Sheets that were only tried out stay here. */
export async function syncHasilToNilai({ ujian, hasilList, namaGuru }: HandOver) {
  const results = hasilList.filter(result => !isTrial(result));
  if (results.length === 0) return { syncedCount: 0, offline: !navigator.onLine };
  const stamp = gradeStamp({ id_sekolah: ujian.id_sekolah, nama: namaGuru || ujian.nama_guru || '' });
  let offline = !navigator.onLine;
  if (!isDemoSession()) {
    const place = await saveGradeRows(
      results.map(({ nis, nama_siswa, kelas, skor_akhir }) => ({
        ...stamp,
        nis,
        nama: nama_siswa,
        kelas: kelas || ujian.kelas,
        mapel: ujian.mapel,
        jenis: ujian.jenis_evaluasi,
        skor: Number(skor_akhir),
        tahun_ajaran: ujian.tahun_ajaran,
        semester: ujian.semester,
      })),
    );
    offline = place === 'queued';
    await noteHandedOver(ujian, results);
  }
  const copy = resultCopies(ujian.pembuat_username, ujian.id);
  const handedOver = new Set(results.map(({ nis }) => nis));
  copy.write(
    (copy.read() ?? []).map(row => (handedOver.has(row.nis) ? { ...row, is_synced_nilai: true } : row)),
  );
  return { syncedCount: results.length, offline };
}

export const refreshExams = (idSekolah: string, username: string) =>
  queryClient.invalidateQueries(ljkExams(idSekolah, username));

export const refreshResults = ({ id, id_sekolah, pembuat_username }: AnswerSheetExam) =>
  queryClient.invalidateQueries(ljkResults(id, id_sekolah, pembuat_username));
