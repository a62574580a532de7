import { logActivity } from '@/core/audit/logger';
import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import type { P5Period } from './rules/capaian';
import type { ProjectDraft } from './rules/projectDraft';

const MISSING = 'Projek tidak ditemukan atau tidak boleh diubah oleh akun Anda. Muat ulang lalu coba lagi.';

const refresh = () => queryClient.invalidateQueries({ queryKey: ['p5_projek'] });

export async function saveProject(period: P5Period, draft: ProjectDraft, id: string | null): Promise<void> {
  const row = {
    ...period,
    ...draft,
    nama_projek: draft.nama_projek.trim(),
    deskripsi: draft.deskripsi.trim(),
    updated_at: new Date().toISOString(),
  };
  const table = supabase.from('p5_projek');
  const request = id
    ? table.update(row).eq('id', id).eq('id_sekolah', period.id_sekolah)
    : table.insert([row]);
  changedRows(await request.select('id'), MISSING);
  await refresh();
}

/** Its marks go with it. */
export async function deleteProject(idSekolah: string, id: string): Promise<void> {
  const gone = supabase.from('p5_projek').delete().eq('id', id).eq('id_sekolah', idSekolah).select('id');
  changedRows(await gone, MISSING);
  void logActivity('DELETE', 'Rapor P5', `Menghapus projek P5 ID ${id}`);
  await refresh();
}
