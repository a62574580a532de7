import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf } from '@/core/backend/filters';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { isHariLiburEvent } from './recapRules';
import type { TeacherAttendance } from './staffRows';

export const staffDay = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['absensi_guru', 'hari', idSekolah, day],
    staleTime: 0,
    queryFn: async (): Promise<TeacherAttendance[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('absensi_guru')
            .select(
              'id,username,nama_guru,status,keterangan,jam_masuk,jam_pulang,foto_bukti,data_inval,created_at',
            )
            .eq('id_sekolah', idSekolah)
            .eq('tanggal', day)
            .order('created_at')
            .order('id'),
        ),
      ),
  });

/** What the calendar calls a day without school; null on all others. */
export const holiday = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['kalender', 'libur', idSekolah, day],
    queryFn: async () => {
      const events = rowsOf(
        await supabase
          .from('kalender')
          .select('nama,jenis')
          .eq('id_sekolah', idSekolah)
          .lte('tanggal', day)
          .or(
            anyOf([
              ['tanggal', 'eq', day],
              ['tanggal_akhir', 'gte', day],
            ]),
          )
          .order('tanggal')
          .order('id'),
      );
      const found = events.find(isHariLiburEvent);
      return found ? found.nama.trim() || 'Hari Libur' : null;
    },
  });
