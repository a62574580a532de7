/*
 * Builds the query options for one weekday's `jadwal_master` rows, read page by page.
 */
import { queryOptions } from '@tanstack/react-query';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { parseDay, weekdayName } from '@/core/lib/dates';
import { activePeriod, type PeriodSource } from '@/core/lib/period';

/** The school's lessons of one day, by the timetable of the active semester; class by class. */
export function daySlots(user: { id_sekolah: string } & PeriodSource, day: string) {
  // Serves as both filter and cache key, so two Mondays of one semester share an entry.
  const scope = { id_sekolah: user.id_sekolah, ...activePeriod(user), hari: weekdayName(parseDay(day)) };
  return queryOptions({
    queryKey: ['jadwal_hari', scope],
    queryFn: async () => {
      const slots = supabase
        .from('jadwal_master')
        .select('id,jam_ke,jam_mulai,kelas,mapel,username_guru,nama_guru')
        .match(scope);
      // `id` settles ties: rows equal in class and period could otherwise change places between
      // pages and be missed or doubled.
      return rowsOf(await supabaseFetchAll(slots.order('kelas').order('jam_ke').order('id')));
    },
  });
}

export type DaySlot = Awaited<ReturnType<NonNullable<ReturnType<typeof daySlots>['queryFn']>>>[number];
