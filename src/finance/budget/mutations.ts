import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { changedRows, rowsOf } from '@/core/backend/paged';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import type { EditorLine } from './editor';

/**
 * Stores lines and, for each new or changed amount, a revision: all of it or nothing. Lines that nobody has touched stay
 * out: they would undo what somebody else has changed meanwhile.
 */
export async function saveBudget(
  idSekolah: string,
  lines: readonly EditorLine[],
  alasan: string,
): Promise<void> {
  const baris = lines.map(({ key: _, isTouched: __, ...line }) => line);
  rowsOf(
    await supabase.rpc('simpan_rapbs', {
      p_id_sekolah: idSekolah,
      p_tahun_ajaran: getActiveKodeTahunAjaran(),
      p_baris: baris as Json,
      p_alasan: alasan,
    }),
  );
}

export async function deleteBudgetLine(idSekolah: string, id: string): Promise<void> {
  changedRows(
    await supabase.from('rapbs').delete().match({ id, id_sekolah: idSekolah }).select('id'),
    'Item anggaran tidak ditemukan. Mungkin sudah dihapus.',
  );
}
