import { queryOptions } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { READING, rowsOf, supabaseFetchAll } from '../backend/paged';
import { NEEDED_OFFLINE, queryClient } from '../backend/queryClient';

/** What students' former numbers have become: cards, printed sheets and waiting work go on naming them. */
const renumbered = (idSekolah: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['nis_berganti', idSekolah],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase.rpc('nis_berganti', { p_id_sekolah: idSekolah }, READING).select('lama,baru'),
        ),
      ),
    networkMode: 'always',
    retry: false,
    // A batch asks once.
    staleTime: 5000,
  });

export const readRenumbered = (idSekolah: string) => queryClient.fetchQuery(renumbered(idSekolah));

/** To be read with every list of students in which `currentNis` looks for cards: a device keeps both. */
export const learnNumbers = (idSekolah: string): Promise<void> =>
  queryClient.prefetchQuery(renumbered(idSekolah));

/** The number that a student has now, as far as this device knows. */
export const currentNis = (idSekolah: string, nis: string): string =>
  queryClient.getQueryData(renumbered(idSekolah).queryKey)?.find(({ lama }) => lama === nis)?.baru ?? nis;

/** The columns by which tables name a student. */
const COLUMNS = ['nis', 'nis_siswa', 'siswa_nis', 'siswa_id'];

/** Rows of one school under the numbers that its students have now. Throws where nobody can tell. */
export async function withCurrentNis<Row extends Record<string, unknown>>(
  idSekolah: unknown,
  rows: readonly Row[],
): Promise<Row[]> {
  if (!idSekolah || !rows.some(row => COLUMNS.some(column => row[column]))) return [...rows];
  const numbers = new Map<unknown, string>();
  for (const { lama, baru } of await readRenumbered(String(idSekolah))) numbers.set(lama, baru);
  return rows.map(row => {
    const named = COLUMNS.filter(column => numbers.has(row[column]));
    return { ...row, ...Object.fromEntries(named.map(column => [column, numbers.get(row[column])])) };
  });
}
