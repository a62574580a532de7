import { useQuery } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { READING } from '../backend/paged';
import { queryClient } from '../backend/queryClient';
import { getActiveTahunAjaran } from './period';

export const isSchoolYear = (text: string): boolean => /^\d{4}\/\d{4}$/.test(text);

async function loadTahunAjaranOptions(idSekolah: string): Promise<string[]> {
  const { data, error } = await supabase.rpc('tahun_ajaran_sekolah', { p_id_sekolah: idSekolah }, READING);
  if (!error) return data;
  console.warn('Gagal memuat tahun ajaran dinamis dari DB:', error);
  throw error;
}

/** Newest first, with the current year even where the school has no row of it yet. */
export function yearChoices(stored: readonly string[], currentYear: string): string[] {
  const years = new Set(isSchoolYear(currentYear) ? [...stored, currentYear] : stored);
  return years.size > 0 ? [...years].sort().reverse() : [currentYear];
}

const schoolYears = (idSekolah: string | null | undefined) => ({
  queryKey: ['tahun_ajaran_options', idSekolah ?? 'global'],
  queryFn: () => (idSekolah ? loadTahunAjaranOptions(idSekolah) : []),
  staleTime: 60_000,
  // Without a connection the read must fail and the current year stand, not wait.
  networkMode: 'always' as const,
});

/** The school years to offer in a filter: the current one at once, the others when they are read. */
export function useTahunAjaranOptions(
  idSekolah: string | null | undefined,
  currentYear = getActiveTahunAjaran(),
): string[] {
  const years = useQuery(schoolYears(idSekolah), queryClient);
  return yearChoices(years.data ?? [], currentYear);
}
