import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { changedRows, chunked } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import { groupBy } from '@/core/lib/groupBy';
import type { RowOf } from '@/core/offline/naturalKeyWriter';
import { deleteNilaiRowsByIds, SAVED_EVALUATIONS } from '@/grades/shared/gradeRows';

/** An emptied cell holds an empty text. */
export type ScoreEdit = number | '';

export interface ScoreChanges {
  /** Ids of the scores that were emptied. */
  removed: string[];
  /** Scores where there were none. */
  added: RowOf<'nilai'>[];
  changed: { id: string; skor: number }[];
}

/** Somebody else has filled one of the empty cells since they were read. */
export class FilledMeanwhile extends Error {
  override message =
    'Sebagian sel baru saja diisi dari perangkat lain. Data dimuat ulang; periksa lalu simpan lagi.';
}

const MISSING = 'Sebagian data sudah dihapus atau tidak boleh diubah oleh akun Anda.';

/** Rows with the same new value change together; each must come back, or it isn't there any more. */
export async function updateInGroups<Value>(
  changes: readonly { id: string; value: Value }[],
  update: (value: Value, ids: string[]) => PromiseLike<Parameters<typeof changedRows>[0]>,
): Promise<void> {
  const groups = [...groupBy(changes, ({ value }) => value)].flatMap(([value, rows]) =>
    chunked(rows.map(({ id }) => id)).map(ids => ({ value, ids })),
  );
  for (const some of chunked(groups, 15)) {
    const replies = await Promise.all(some.map(({ value, ids }) => update(value, ids)));
    for (const [at, reply] of replies.entries())
      if (changedRows(reply, MISSING).length < some[at]!.ids.length) throw new Error(MISSING);
  }
}

/** Adds rows that must not be there yet. */
export function addedRows(reply: Parameters<typeof changedRows>[0]): void {
  if (reply.error?.code === '23505') throw new FilledMeanwhile();
  changedRows(reply, MISSING);
}

/** Writes the edits of a table of scores: what was emptied first, then what is new, then what was corrected. */
export async function saveScores(
  idSekolah: string,
  { removed, added, changed }: ScoreChanges,
  auditSummary: string,
): Promise<void> {
  try {
    await deleteNilaiRowsByIds(idSekolah, removed, auditSummary);
    if (added.length > 0) addedRows(await supabase.from('nilai').insert(added).select('id'));
    await updateInGroups(
      changed.map(({ id, skor }) => ({ id, value: skor })),
      (skor, ids) =>
        supabase.from('nilai').update({ skor }).eq('id_sekolah', idSekolah).in('id', ids).select('id'),
    );
  } finally {
    void queryClient.invalidateQueries({ queryKey: [SAVED_EVALUATIONS, idSekolah] });
  }
}

/** Asks before emptied cells delete what is stored. */
export async function confirmRemoval(count: number, confirm: string, advice = ''): Promise<boolean> {
  if (count === 0) return true;
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Hapus Nilai Dikosongkan?',
    html: (
      <p>
        Terdapat <b>{count}</b> sel nilai yang dikosongkan dan akan <b>dihapus permanen</b> dari database.
        {advice}
      </p>
    ),
    danger: true,
    confirmButtonText: confirm,
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

/** Tells why a table could not be saved; what was typed stays in it. */
export function reportUnsaved(error: unknown, failure: string): void {
  console.error(failure, error);
  const isTaken = error instanceof FilledMeanwhile;
  void dialogService.fire(
    isTaken ? 'Data Berubah' : 'Error',
    isTaken ? error.message : failure,
    isTaken ? 'warning' : 'error',
  );
}
