/*
 * Tells for one school and one day which attendance rows the staff have, and whether the day is
 * free. The two queries are independent and keyed by school and day. The free-day query asks for
 * the school's first day as well as the calendar, and picks its event by the same rule as the
 * monthly recap.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { anyOf } from '@/core/backend/filters';
import { failureOf, READING, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { isHariLiburEvent } from './recapRules';
import type { TeacherAttendance } from './staffRows';

export const staffDay = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['absensi_guru', 'hari', idSekolah, day],
    staleTime: 0,
    // Oldest first, with the id settling equal times: given these rows, rowFinder keeps the oldest
    // one of a login.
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

/** The first day of a school that was set up before it began; null for all others. */
export async function readFirstDay(idSekolah: string): Promise<string | null> {
  const reply = await supabase.rpc('awal_sekolah', { p_id_sekolah: idSekolah }, READING);
  // The client reports a failure in the reply. Without this throw it could pass for a school
  // without a first day.
  if (reply.error) throw failureOf(reply);
  return reply.data;
}

export const NOT_BEGUN = 'Sekolah Belum Dimulai';

/** What the calendar calls a day without school, or that school hasn't begun yet; null on all others. */
export const holiday = (idSekolah: string, day: string) =>
  queryOptions({
    queryKey: ['kalender', 'libur', idSekolah, day],
    queryFn: async () => {
      // An event counts from its start to its end. One without an end fits its start alone, since
      // a comparison with null never holds.
      const [firstDay, events] = await Promise.all([
        readFirstDay(idSekolah),
        supabase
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
      ]);
      // Compared as text, which holds for YYYY-MM-DD: "2025-07-10" comes before "2025-07-14". This
      // goes ahead of any calendar event.
      if (firstDay && day < firstDay) return NOT_BEGUN;
      const found = rowsOf(events).find(isHariLiburEvent);
      return found ? found.nama.trim() || 'Hari Libur' : null;
    },
  });
