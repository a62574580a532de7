/*
 * Reads all active staff of one school, with the fields that the position table and its form need.
 * The key begins with pegawai, so savePosition's invalidation reaches it.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';

export interface Holder {
  id: string;
  id_sekolah: string;
  nip_nik: string | null;
  nama: string;
  mata_pelajaran: string | null;
  jabatan_struktural: string | null;
}

export const loadActiveStaff = (idSekolah: string) =>
  queryOptions({
    queryKey: ['pegawai', idSekolah, 'jabatan'],
    queryFn: async (): Promise<Holder[]> => {
      // Names can repeat; ordering by id as well gives namesakes a fixed order.
      const staff = supabase
        .from('pegawai')
        .select('id,id_sekolah,nip_nik,nama,mata_pelajaran,jabatan_struktural')
        .match({ id_sekolah: idSekolah, status_aktif: true })
        .order('nama')
        .order('id');
      return rowsOf(await supabaseFetchAll(staff));
    },
    staleTime: 0,
  });
