import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { isNetworkError } from '@/core/backend/filters';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { findStudents } from '@/core/backend/personSearch';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { currentNis, learnNumbers } from '@/core/lib/studentNumbers';
import { isEnrolled } from '@/core/lib/students';
import { compareNatural } from '@/core/lib/text';
import { cardKey, studentOfCard } from '@/core/scanner/studentCard';

export interface RollStudent {
  nis: string;
  nama: string;
  kelas: string | null;
  status?: string;
}

/** Every student of the school, whoever has left included: the gate and the counsellor know them without a connection. */
export const schoolRoll = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['bk_siswa', idSekolah],
    queryFn: async (): Promise<RollStudent[]> => {
      const students = supabase.from('siswa').select('nis,nama,kelas,status').eq('id_sekolah', idSekolah);
      const [reply] = await Promise.all([supabaseFetchAll(students.order('nis')), learnNumbers(idSekolah)]);
      return rowsOf(reply);
    },
  });

/** The child stands there, and a dead line, or a session that has to be renewed on it, takes half a minute. */
const PATIENCE_MS = 1000;

/** As the school knows them. Without a connection, or on a slow line for whom the device has found, as the device does. */
async function find<Student extends RollStudent>(
  idSekolah: string,
  ask: () => Promise<Student[]>,
  look: (roll: readonly RollStudent[]) => RollStudent[],
): Promise<RollStudent[]> {
  const roll = queryClient.getQueryData(schoolRoll(idSekolah).queryKey);
  if (!roll) return ask();
  const known = look(roll);
  if (!navigator.onLine) return known;
  const asked = ask().catch(error => {
    if (isNetworkError(error)) return known;
    throw error;
  });
  if (known.length === 0) return asked;
  return Promise.race([
    asked,
    new Promise<RollStudent[]>(resolve => setTimeout(resolve, PATIENCE_MS, known)),
  ]);
}

/** Students by a part of the name or number; whoever has left the school comes last. */
export function searchStudents(idSekolah: string, text: string, limit: number, signal: AbortSignal) {
  const part = text.toLowerCase();
  const hasLeft = ({ status }: RollStudent) => Number(!isEnrolled(status));
  return find(
    idSekolah,
    () => findStudents(idSekolah, text, { signal, limit, withLeavers: true }),
    roll =>
      roll
        .filter(({ nis, nama }) => nama.toLowerCase().includes(part) || nis.toLowerCase().includes(part))
        .sort((a, b) => hasLeft(a) - hasLeft(b) || compareNatural(a.nama, b.nama))
        .slice(0, limit),
  );
}

/** The student whose card was read; null when there is none. Throws when neither school nor device can tell. */
export async function studentByCard(id_sekolah: string, text: string): Promise<RollStudent | null> {
  const ask = async () => {
    await learnNumbers(id_sekolah);
    const match = { id_sekolah, nis: currentNis(id_sekolah, cardKey(text)) };
    return rowsOf(await supabase.from('siswa').select('nis,nama,kelas').match(match));
  };
  const [student] = await find(id_sekolah, ask, roll => {
    const holder = studentOfCard(id_sekolah, text, roll);
    return holder ? [holder] : [];
  });
  return student ?? null;
}
