import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { rowsOf } from '@/core/backend/paged';
import { askBeforeReplacing, deleteRow } from '@/core/backend/writes';
import { changedFields } from '@/core/lib/changes';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import { type EditorLine, editorLine } from './editor';
import type { BudgetLine } from './realisation';

/** What was changed in the lines, on top of what they say `now`: somebody else may have changed another part of them. */
export async function ontoNewest(
  lines: readonly EditorLine[],
  now: readonly BudgetLine[],
): Promise<EditorLine[]> {
  const newest = new Map(now.map(line => [line.id, line]));
  const merged: EditorLine[] = [];
  for (const { before, ...line } of lines) {
    const stored = newest.get(line.id);
    const change = before ? changedFields(before, line) : line;
    if (stored && before) await askBeforeReplacing(stored, before, change);
    merged.push(stored ? { ...editorLine(stored), ...change } : { ...line, before });
  }
  return merged;
}

/**
 * Stores lines and, for each new or changed amount, a revision: all of it or nothing. Lines that nobody has touched stay
 * out: they would undo what somebody else has changed meanwhile.
 */
export async function saveBudget(
  idSekolah: string,
  lines: readonly EditorLine[],
  alasan: string,
): Promise<void> {
  const baris = lines.map(({ isTouched: _, before, ...line }) => ({ ...line, baru: !before }));
  rowsOf(
    await supabase.rpc('simpan_rapbs', {
      p_id_sekolah: idSekolah,
      p_tahun_ajaran: getActiveKodeTahunAjaran(),
      p_baris: baris as Json,
      p_alasan: alasan,
    }),
  );
}

/** Only as it was shown: the ceiling may have been raised since. */
export async function deleteBudgetLine(
  id_sekolah: string,
  { id, anggaran }: Pick<BudgetLine, 'id' | 'anggaran'>,
): Promise<void> {
  const gone = 'Item anggaran tidak ditemukan. Mungkin sudah dihapus.';
  await deleteRow('rapbs', { id, id_sekolah }, { anggaran }, gone);
}
