import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { queryClient } from '@/core/backend/queryClient';
import type { Holder } from './queries';

export interface PositionDraft {
  jabatan_struktural: string;
  mata_pelajaran: string;
}

export async function savePosition({ id, id_sekolah }: Holder, draft: PositionDraft): Promise<void> {
  const update = supabase.from('pegawai').update(draft).match({ id, id_sekolah });
  changedRows(
    await update.select('id'),
    'Data pegawai tidak ditemukan lagi, atau tidak dapat diubah oleh akun Anda.',
  );
  void queryClient.invalidateQueries({ queryKey: ['pegawai'] });
}
