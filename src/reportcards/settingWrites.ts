import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import type { Json } from '@/core/backend/database.types';
import { messageOf } from '@/core/lib/text';

/**
 * Changes the school's academic settings and resolves to the changed ones as they are stored. Of those named in
 * `merged` only the given entries change, and null removes one. Throws when nothing was stored.
 */
export async function changeAcademicSettings(
  idSekolah: string,
  change: object,
  merged: string[] = [],
): Promise<Record<string, unknown>> {
  const { data, error } = await supabase.rpc('simpan_pengaturan', {
    p_id_sekolah: idSekolah,
    p_kolom: 'pengaturan_akademik',
    p_ubah: change as Json,
    p_gabung: merged,
  });
  if (error) throw new Error(error.message);
  if (!data) throw new Error('Sekolah ini belum memiliki data pengaturan.');
  return data as Record<string, unknown>;
}

/** For settings of which this device keeps a copy: whoever sees them saved here must know that the school hasn't got them. */
export async function storeForSchool(
  ...change: Parameters<typeof changeAcademicSettings>
): Promise<Record<string, unknown> | null> {
  try {
    return await changeAcademicSettings(...change);
  } catch (error) {
    console.error('Gagal menyimpan pengaturan rapor:', error);
    void dialogService.fire({
      icon: 'warning',
      title: 'Baru Tersimpan di Perangkat Ini',
      text: `Pengaturan belum sampai ke sekolah, jadi belum berlaku bagi pengguna lain. Buka dan simpan lagi nanti. (${messageOf(error)})`,
      confirmButtonText: 'Mengerti',
    });
    return null;
  }
}

/** A report that needs no answer, and stands in nobody's way. */
export const tellSaved = (title: string, text: string, timer = 2000) =>
  void dialogService.fire({ icon: 'success', title, text, toast: true, position: 'top-end', timer });
