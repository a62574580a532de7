import { keepPreviousData, queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf, escapePattern } from '@/core/backend/filters';
import { READING, readPage, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { sortedClasses } from '@/core/lib/classNames';
import { ARCHIVE, type ArchiveTab } from './archive';

export const PAGE_SIZE = 25;

export interface ArchiveFilter {
  tab: ArchiveTab;
  /** Null for all classes. */
  kelas: string | null;
  search: string;
}

function found(idSekolah: string, { tab, kelas, search }: ArchiveFilter) {
  let students = supabase
    .from('siswa')
    // The last five are for the certificate, whose window must open with the tap.
    .select('id,nis,nama,kelas,status,no_hp,alamat,nisn,jk,alasan_mutasi,sekolah_tujuan,tgl_mutasi', {
      count: 'exact',
    })
    .eq('id_sekolah', idSekolah)
    .in('status', ARCHIVE[tab].statuses);
  if (kelas) students = students.eq('kelas', kelas);
  if (search.trim()) {
    const pattern = `%${escapePattern(search.trim())}%`;
    students = students.or(
      anyOf(['nama', 'nis', 'kelas'].map(column => [column, 'ilike', pattern] as const)),
    );
  }
  return students.order('nama').order('nis');
}

/** All that a filter finds, for files. */
export const readArchive = async (idSekolah: string, filter: ArchiveFilter) =>
  rowsOf(await supabaseFetchAll(found(idSekolah, filter)));

export type ArchivedStudent = Awaited<ReturnType<typeof readArchive>>[number];

/** One page of those who have left: with every year there are more of them. */
export const archivedStudents = (idSekolah: string, filter: ArchiveFilter, page: number) =>
  queryOptions({
    queryKey: ['arsip_siswa', idSekolah, filter, page],
    staleTime: 0,
    placeholderData: keepPreviousData,
    queryFn: () => readPage<ArchivedStudent>(found(idSekolah, filter), page, PAGE_SIZE),
  });

/** The classes in which they ended. */
export const archivedClasses = (idSekolah: string, tab: ArchiveTab) =>
  queryOptions({
    queryKey: ['arsip_siswa', idSekolah, tab, 'kelas'],
    queryFn: async () => {
      const asked = { p_id_sekolah: idSekolah, p_status: ARCHIVE[tab].statuses };
      const classes = rowsOf(await supabaseFetchAll(supabase.rpc('kelas_sekolah', asked, READING)));
      return sortedClasses(classes.map(({ kelas }) => kelas));
    },
  });
