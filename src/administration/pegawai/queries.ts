/*
 * Reads the staff register of one school. A single builder turns a filter into a query, and both
 * the paged list and the complete read for paper and files go through it, so they agree on rows
 * and order. A separate read checks which staff numbers are already taken.
 */
import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { readPage, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { STAFF_COLUMNS, type StaffMember } from './staffMember';

export const PAGE_SIZE = 10;

export interface StaffFilter {
  /**
   * Starts at 1. The query builder ignores it, so readAllStaff covers every page whatever this
   * says.
   */
  page: number;
  search: string;
  status: 'all' | 'aktif' | 'nonaktif';
  gender: 'all' | 'L' | 'P';
  sort: 'abjad_asc' | 'abjad_desc' | 'tgl_lama' | 'tgl_baru';
}

export const ALL_STAFF: StaffFilter = {
  page: 1,
  search: '',
  status: 'all',
  gender: 'all',
  sort: 'abjad_asc',
};

function filteredStaff(idSekolah: string, { search, status, gender, sort }: StaffFilter) {
  let query = supabase.from('pegawai').select(STAFF_COLUMNS, { count: 'exact' }).eq('id_sekolah', idSekolah);
  if (search.trim()) {
    // Typing ' budi ' searches for %budi%, which matches anywhere in one of the three columns,
    // upper or lower case.
    const pattern = `%${escapePattern(search.trim())}%`;
    const columns = ['nama', 'nip_nik', 'jabatan_struktural'];
    query = query.or(anyOf(columns.map(column => [column, 'ilike', pattern] as const)));
  }
  if (status !== 'all') query = query.eq('status_aktif', status === 'aktif');
  // A prefix match that ignores case, so 'L' finds 'L' as well as 'Laki-laki'.
  if (gender !== 'all') query = query.ilike('jk', `${gender}%`);
  // Set before the other orders, so pinning outranks the chosen sort.
  query = query.order('is_pinned', { ascending: false });
  if (sort.startsWith('tgl'))
    query = query.order('tanggal_masuk', { ascending: sort === 'tgl_lama', nullsFirst: false });
  // Names break ties between equal dates, and the id breaks ties between equal names. Without a
  // unique last key, rows could repeat or go missing from one page to the next.
  return query.order('nama', { ascending: sort !== 'abjad_desc' }).order('id');
}

/** All that a filter finds, for lists on paper and in files. */
export const readAllStaff = async (idSekolah: string, filter: StaffFilter) =>
  rowsOf<StaffMember>(await supabaseFetchAll(filteredStaff(idSekolah, filter)));

/** One page of the register; what is shown stays until the next one is there. */
export const loadStaffPage = (idSekolah: string, filter: StaffFilter) =>
  queryOptions({
    queryKey: ['pegawai', idSekolah, filter],
    // The filter is part of the key, page included, so each combination is cached on its own.
    queryFn: () => readPage<StaffMember>(filteredStaff(idSekolah, filter), filter.page, PAGE_SIZE),
    staleTime: 0,
    placeholderData: keepPreviousData,
  });

/** Which of these numbers the register has already. */
export async function readKnownNumbers(idSekolah: string, numbers: string[]): Promise<Set<string | null>> {
  const known = supabase.from('pegawai').select('nip_nik').eq('id_sekolah', idSekolah).in('nip_nik', numbers);
  return new Set(rowsOf(await known).map(({ nip_nik }) => nip_nik));
}
