import { useQuery } from '@tanstack/react-query';
import { supabase } from '../backend/client';
import { queryClient } from '../backend/queryClient';
import { getActiveTahunAjaran } from './period';

const SCHOOL_YEAR = /^\d{4}\/\d{4}$/;

/** Few rows of each table tell the years in use; nobody waits here for all grades of a school. */
const SOURCES = [
  ['jadwal_master', 200],
  ['nilai', 200],
  ['absensi', 100],
  ['config', 10],
] as const;

async function readSchoolYears(idSekolah: string): Promise<string[]> {
  const replies = await Promise.all(
    SOURCES.map(([table, limit]) =>
      supabase.from(table).select('tahun_ajaran').eq('id_sekolah', idSekolah).limit(limit),
    ),
  );
  if (replies.every(reply => reply.error)) {
    console.warn('Gagal memuat tahun ajaran dinamis dari DB:', replies[0]?.error);
    throw replies[0]?.error;
  }
  const values = replies.flatMap(reply => (reply.data ?? []) as { tahun_ajaran: string | null }[]);
  return [...new Set(values.map(row => row.tahun_ajaran?.trim() ?? ''))].filter(year =>
    SCHOOL_YEAR.test(year),
  );
}

/** Newest first, with the current year even where the school has no row of it yet. */
export function yearChoices(stored: readonly string[], currentYear: string): string[] {
  const years = new Set(SCHOOL_YEAR.test(currentYear) ? [...stored, currentYear] : stored);
  return years.size > 0 ? [...years].sort().reverse() : [currentYear];
}

const schoolYears = (idSekolah: string | null | undefined) => ({
  queryKey: ['tahun_ajaran_options', idSekolah ?? 'global'],
  queryFn: () => (idSekolah ? readSchoolYears(idSekolah) : []),
  staleTime: 60_000,
  // Without a connection the read must fail and the current year stand, not wait.
  networkMode: 'always' as const,
});

export async function loadTahunAjaranOptions(
  idSekolah: string | null | undefined,
  currentYear = getActiveTahunAjaran(),
): Promise<string[]> {
  const stored = await queryClient.fetchQuery(schoolYears(idSekolah)).catch(() => []);
  return yearChoices(stored, currentYear);
}

/** The school years to offer in a filter: the current one at once, the others when they are read. */
export function useTahunAjaranOptions(
  idSekolah: string | null | undefined,
  currentYear = getActiveTahunAjaran(),
): string[] {
  const { data = [] } = useQuery(schoolYears(idSekolah), queryClient);
  return yearChoices(data, currentYear);
}
