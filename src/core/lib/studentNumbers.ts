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

export const namesStudent = (row: Record<string, unknown> | undefined): boolean =>
  row !== undefined && COLUMNS.some(column => row[column]);

/** Puts the numbers that a school's students have now into a row. Throws where nobody can tell them. */
export async function numbering(idSekolah: string): Promise<<Row extends object>(row: Row) => Row> {
  const numbers = new Map<unknown, string>();
  for (const { lama, baru } of await readRenumbered(idSekolah)) numbers.set(lama, baru);
  return row => {
    const current = Object.entries(row).map(([column, value]) => [
      column,
      (COLUMNS.includes(column) && numbers.get(value)) || value,
    ]);
    return Object.fromEntries(current);
  };
}
