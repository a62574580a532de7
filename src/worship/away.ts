import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { chunked, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { readAttendance } from '@/core/lib/attendance';
import { ASKED, EXCUSED, marksFromPermits } from '@/lessons/shared/permits';
import type { Away } from './prayers';

/** Also while nobody has answered the parents: their child has most likely not come, and is no truant. */
const AT_HOME = [...EXCUSED, ASKED];

const IN_PRAYERS = { Sakit: 'Sakit', Izin: 'Udzur', Alpha: 'Alpha' } as const;

/** Whom a leave or the lessons of the day know to be away. Students who keep the book themselves may not read that. */
export const awayToday = (idSekolah: string, today: string) =>
  queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['binaibadah_tidak_masuk', idSekolah, today],
    staleTime: 60_000,
    queryFn: async (): Promise<Away> => {
      const lessons = () =>
        supabase.from('absensi').select('nis,status').match({ id_sekolah: idSekolah, hari: today });
      const [permits, missed] = await Promise.all([
        supabaseFetchAll(
          supabase
            .from('izin_siswa')
            .select('nis,kategori_izin,status,waktu_keluar')
            .match({ id_sekolah: idSekolah, tanggal: today })
            .in('status', AT_HOME)
            .order('created_at')
            .order('id'),
        ),
        supabaseFetchAll(lessons().in('status', Object.keys(IN_PRAYERS)).order('id')),
      ]);
      const leaves = rowsOf(permits);
      const named = [...new Set([...leaves, ...rowsOf(missed)].flatMap(({ nis }) => nis ?? []))];
      const seen = await Promise.all(
        chunked(named).map(some => supabaseFetchAll(lessons().in('nis', some).order('jam').order('id'))),
      );
      // The last lesson knows best: whoever came after all is there, and whoever fell ill since the first isn't.
      const latest = new Map(seen.flatMap(reply => rowsOf(reply).map(({ nis, status }) => [nis, status])));
      const excused = marksFromPermits(leaves, AT_HOME);
      const gone = new Set(leaves.flatMap(({ nis, status }) => (status === 'Pulang' ? nis : [])));
      return Object.fromEntries(
        named.flatMap(nis => {
          const lesson = readAttendance(latest.get(nis));
          const isThere = lesson === 'Hadir' || lesson === 'Terlambat';
          const status = isThere && !gone.has(nis) ? null : (excused[nis] ?? lesson);
          return status && status in IN_PRAYERS ? [[nis, IN_PRAYERS[status as keyof typeof IN_PRAYERS]]] : [];
        }),
      );
    },
  });
