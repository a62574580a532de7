import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { chunked, rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { NEEDED_OFFLINE } from '@/core/backend/queryClient';
import { foldAttendanceDay, readAttendance } from '@/core/lib/attendance';
import { groupBy } from '@/core/lib/groupBy';
import { EXCUSED, marksFromPermits } from '@/lessons/shared/permits';
import type { Away } from './prayers';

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
            .in('status', EXCUSED)
            .order('created_at')
            .order('id'),
        ),
        supabaseFetchAll(lessons().in('status', Object.keys(IN_PRAYERS)).order('id')),
      ]);
      const [leaves, absences] = [rowsOf(permits), rowsOf(missed)];
      const named = [...new Set([...leaves, ...absences].flatMap(({ nis }) => nis ?? []))];
      const seen = await Promise.all(
        chunked(named).map(some =>
          supabaseFetchAll(lessons().in('status', ['Hadir', 'Terlambat']).in('nis', some).order('id')),
        ),
      );
      const present = new Set(seen.flatMap(reply => rowsOf(reply).map(({ nis }) => nis)));
      const marks = Object.fromEntries([
        ...[...groupBy(absences, ({ nis }) => nis)].map(([nis, rows]) => [
          nis,
          foldAttendanceDay(rows.map(({ status }) => readAttendance(status))),
        ]),
        ...Object.entries(marksFromPermits(leaves)),
      ]);
      // Whoever was in a lesson has come after all, unless he has gone home since.
      const gone = new Set(leaves.flatMap(({ nis, status }) => (status === 'Pulang' ? nis : [])));
      return Object.fromEntries(
        Object.entries(marks).flatMap(([nis, status]) =>
          present.has(nis) && !gone.has(nis) ? [] : [[nis, IN_PRAYERS[status as keyof typeof IN_PRAYERS]]],
        ),
      );
    },
  });
