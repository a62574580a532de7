import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { refreshStudents } from './refreshStudents';

export async function deleteStudentPermanently(idSekolah: string, id: string): Promise<void> {
  const reply = await supabase.from('siswa').delete().match({ id_sekolah: idSekolah, id }).select('id');
  changedRows(reply, 'Data siswa tidak dapat dihapus.');
  refreshStudents();
}
