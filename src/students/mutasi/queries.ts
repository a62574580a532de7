import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { ARCHIVE, type ArchiveTab } from './archive';

const loadArchive = async (idSekolah: string, tab: ArchiveTab) =>
  rowsOf(
    await supabaseFetchAll(
      supabase
        .from('siswa')
        // The last four stand on the certificate, whose window must open with the tap.
        .select('id,nis,nama,kelas,status,no_hp,alamat,nisn,jk,alasan_mutasi,sekolah_tujuan')
        .eq('id_sekolah', idSekolah)
        .in('status', ARCHIVE[tab].statuses)
        .order('nama')
        .order('nis'),
    ),
  );

export type ArchivedStudent = Awaited<ReturnType<typeof loadArchive>>[number];

export const archivedStudents = (idSekolah: string, tab: ArchiveTab) =>
  queryOptions({
    queryKey: ['arsip_siswa', idSekolah, tab],
    staleTime: 0,
    queryFn: () => loadArchive(idSekolah, tab),
  });
