import { queryOptions } from '@tanstack/react-query';
import { queryClient } from '@/core/backend/queryClient';
import { parseDay } from '@/core/lib/dates';
import type { PeriodSource } from '@/core/lib/period';
import { isDayOff } from '@/teacher-attendance/shared/recapRules';
import { holiday } from '@/teacher-attendance/shared/staffDay';
import { daySlots } from './daySlots';

export const WEEKEND = 'Akhir Pekan';

/** Why nobody is expected at school; null on a day of lessons. A Saturday is one where the timetable has any. */
export const freeDay = (user: { id_sekolah: string } & PeriodSource, day: string) =>
  queryOptions({
    queryKey: ['kalender', 'bebas', user.id_sekolah, user.tahun_ajaran, user.semester, day],
    queryFn: async () => {
      const [name, lessons] = await Promise.all([
        queryClient.fetchQuery(holiday(user.id_sekolah, day)),
        queryClient.fetchQuery(daySlots(user, day)),
      ]);
      const isWeekend = isDayOff(parseDay(day).getDay(), lessons.length > 0 ? 6 : 5);
      return name ?? (isWeekend ? WEEKEND : null);
    },
  });
