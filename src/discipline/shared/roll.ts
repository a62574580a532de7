import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { findStudents } from '@/core/backend/personSearch';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { currentNis, learnNumbers } from '@/core/lib/studentNumbers';
import { cardKey, studentOfCard } from '@/core/scanner/studentCard';

export interface RollStudent {
  nis: string;
  nama: string;
  kelas: string | null;
}

/** Every student of the school, whoever has left included: the gate and the counsellor know them without a connection. */
export const schoolRoll = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['bk_siswa', idSekolah],
    queryFn: async (): Promise<RollStudent[]> => {
      const students = supabase.from('siswa').select('nis,nama,kelas').eq('id_sekolah', idSekolah);
      const [reply] = await Promise.all([supabaseFetchAll(students.order('nis')), learnNumbers(idSekolah)]);
      return rowsOf(reply);
    },
  });

const rollOnDevice = (idSekolah: string) => queryClient.getQueryData(schoolRoll(idSekolah).queryKey);

/** Students by a part of the name or number; without a connection those that the device knows. */
export async function searchStudents(idSekolah: string, text: string, limit: number, signal: AbortSignal) {
  try {
    return await findStudents(idSekolah, text, { signal, limit, withLeavers: true });
  } catch (error) {
    const roll = isNetworkError(error) && rollOnDevice(idSekolah);
    if (!roll) throw error;
    const part = text.toLowerCase();
    return roll
      .filter(({ nis, nama }) => nama.toLowerCase().includes(part) || nis.toLowerCase().includes(part))
      .slice(0, limit);
  }
}

/** The student whose card was read; null when there is none. Throws when neither school nor device can tell. */
export async function studentByCard(id_sekolah: string, text: string): Promise<RollStudent | null> {
  await learnNumbers(id_sekolah);
  const match = { id_sekolah, nis: currentNis(id_sekolah, cardKey(text)) };
  const reply = await supabase.from('siswa').select('nis,nama,kelas').match(match);
  const roll = reply.error && isNetworkError(reply.error) && rollOnDevice(id_sekolah);
  return (roll ? studentOfCard(id_sekolah, text, roll) : rowsOf(reply)[0]) ?? null;
}
