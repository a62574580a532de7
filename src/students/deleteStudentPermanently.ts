import { deleteRow } from '@/core/backend/writes';
import { refreshStudents } from './refreshStudents';

interface ShownStudent {
  id: string;
  kelas: string | null;
  status: string;
}

/** Only as he was shown: whoever has come back meanwhile, or sits in another class, stays. */
export async function deleteStudentPermanently(
  id_sekolah: string,
  { id, kelas, status }: ShownStudent,
): Promise<void> {
  await deleteRow('siswa', { id_sekolah, id }, { kelas, status }, 'Data siswa tidak dapat dihapus.');
  refreshStudents();
}
