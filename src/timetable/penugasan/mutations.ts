import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { callFunction, notifyParents } from '@/core/backend/functions';
import { changedRows, countOf, rowsOf } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { deleteWithContents, updateRow } from '@/core/backend/writes';
import { groupBy } from '@/core/lib/groupBy';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { sendWrite } from '@/core/offline/queue';
import { sendRows } from '@/core/offline/sendRows';
import type { GradeEntry } from '@/grades/shared/gradeRows';
import type { HomeworkTask } from '../shared/homework';
import { HOMEWORK, type HomeworkSignOff, SIGN_OFF_STATS, SIGN_OFFS, signOffsOf } from './queries';
import { UNCHECKED, type Verdict } from './signOffs';

const refresh = (...queryKeys: string[][]) =>
  Promise.all(queryKeys.map(queryKey => queryClient.invalidateQueries({ queryKey })));

/** Stores a new item and tells the parents of the class. */
export async function publishHomework(id: string, item: RowOf<'tugas_pr'>): Promise<void> {
  // Also where this page is closed before it can: the families are to sign it.
  await sendRows('penugasan', 'tugas_pr', [{ ...item, id }], { waits: 'never', tells: 'tugas_pr' });
  const rows = rowsOf(await supabase.from('tugas_pr').select().eq('id', id));
  await notifyParents('tugas_pr', rows);
  void refresh([HOMEWORK], [SIGN_OFF_STATS]);
}

/** How many parents have signed an item. */
export async function countSignatures({ id }: HomeworkTask): Promise<number> {
  const signOffs = supabase.from('tugas_konfirmasi_ortu').select('id', { count: 'exact', head: true });
  return countOf(await signOffs.match({ tugas_id: id, is_confirmed: true }));
}

const NOT_DELETED = 'Tugas ini sudah dihapus, atau hanya dapat dihapus oleh guru yang menerbitkannya.';

/** Deletes an item with all that parents and teacher have noted for it. */
export async function deleteHomework({ id, id_sekolah }: HomeworkTask, signatures: number): Promise<void> {
  const removal = deleteWithContents('tugas_pr', { id, id_sekolah }, signatures, NOT_DELETED);
  await removal.finally(() => void refresh([HOMEWORK], [SIGN_OFF_STATS]));
  void logActivity('DELETE', 'Penugasan', `Menghapus tugas ID ${id}`);
}

/** The same teacher may have deleted it on another device. */
const GONE = 'Tugas ini sudah dihapus, atau tidak dapat diperiksa oleh akun Anda. Kembali ke daftar tugas.';

/** What isn't given stays as it is stored: the verdict may come from the phone, the note from the laptop. */
export interface Finding {
  status?: Verdict;
  catatan?: string;
  /** What the note's field said when somebody began to type. */
  filledFrom?: Pick<HomeworkSignOff, 'catatan_guru'>;
}

async function storeCheck(
  { id_sekolah, judul }: HomeworkTask,
  seen: HomeworkSignOff,
  { status, catatan, filledFrom }: Finding,
): Promise<HomeworkSignOff> {
  const change = {
    ...(status && { status_guru: status }),
    ...(catatan !== undefined && { catatan_guru: catatan.trim() }),
  };
  const onlyIf = status && { status_guru: seen.status_guru };
  const table = 'tugas_konfirmasi_ortu';
  const matchQuery = { id: seen.id, id_sekolah };
  const payload = { ...change, verified_at: new Date().toISOString() };
  const about = `${judul} · ${seen.siswa?.nama ?? seen.siswa_nis}`;
  await sendWrite(
    { module: 'penugasan', table, action: 'update', payload, matchQuery, about },
    async () => updateRow(table, matchQuery, payload, { onlyIf, filledFrom, gone: GONE }),
    { waits: 'never' },
  );
  return { ...seen, ...change };
}

/** What is being stored for each book: a second press waits for the first, and builds on it. */
const underWay = new Map<string, Promise<HomeworkSignOff>>();

/** Stores what the teacher found in one book, as it was `shown`; the parents hear of a verdict. */
export async function saveVerifikasi(
  task: HomeworkTask,
  shown: HomeworkSignOff,
  check: Finding,
): Promise<void> {
  const { id } = shown;
  const saving = (underWay.get(id) ?? Promise.resolve(shown)).then(seen => storeCheck(task, seen, check));
  underWay.set(id, saving);
  const stored = await saving.finally(() => underWay.get(id) === saving && underWay.delete(id));
  // The answer is at hand: the next book need not wait for the whole list.
  const { status_guru, catatan_guru } = stored;
  queryClient.setQueryData(signOffsOf(task).queryKey, (all: HomeworkSignOff[] | undefined) =>
    all?.map(signOff => (signOff.id === id ? { ...signOff, status_guru, catatan_guru } : signOff)),
  );
  if (status_guru !== UNCHECKED) {
    const { siswa: _, ...row } = stored;
    void notifyParents('tugas_konfirmasi_ortu', [row], 'UPDATE');
  }
  void refresh([SIGN_OFF_STATS]);
}

/** Complete books are no news, but a family that was told otherwise learns of it. */
export async function markAllComplete(task: HomeworkTask, ids: readonly string[]): Promise<void> {
  const change = supabase
    .from('tugas_konfirmasi_ortu')
    .update({ status_guru: 'lengkap', verified_at: new Date().toISOString() })
    .in('id', ids)
    .eq('id_sekolah', task.id_sekolah);
  try {
    changedRows(await change.select('id'), GONE);
    const { id, id_sekolah } = task;
    void notifyParents('tugas_pr', [{ id, id_sekolah }], 'UPDATE');
  } finally {
    await refresh([SIGN_OFFS, task.id], [SIGN_OFF_STATS], [HOMEWORK]);
  }
}

/** Notes which marks came from this homework. They are safe already: without the note the next ones are asked about. */
export async function noteSent(task: HomeworkTask, rows: readonly GradeEntry[]): Promise<void> {
  const alike = [...groupBy(rows, ({ skor }) => skor ?? null)];
  const replies = await Promise.all(
    alike.map(([skor_nilai, some]) =>
      supabase
        .from('tugas_konfirmasi_ortu')
        .update({ jenis_nilai: some[0]!.jenis, skor_nilai })
        .match({ tugas_id: task.id, id_sekolah: task.id_sekolah })
        .in(
          'siswa_nis',
          some.flatMap(({ nis }) => nis ?? []),
        ),
    ),
  );
  for (const { error } of replies) if (error) console.warn('Asal nilai tugas belum tercatat:', error);
}

/** Reminds all parents who have not signed, or those of one pupil. Resolves to what the server says about it. */
export async function remindParents(task: HomeworkTask, nis?: string): Promise<string | undefined> {
  const { ok, data, error } = await callFunction<{ message?: string }>('notify-ortu', {
    type: 'PENGINGAT_PR_MALAM',
    id_sekolah: task.id_sekolah,
    tugas_id: task.id,
    ...(nis && { target_nis: nis }),
  });
  if (!ok) throw new Error(error ?? '');
  return data?.message;
}
