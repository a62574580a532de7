import { queryOptions, useQuery } from '@tanstack/react-query';
import { rowsOf } from '@/core/backend/paged';
import { NEEDED_OFFLINE, queryClient } from '@/core/backend/queryClient';
import { activePeriod } from '@/core/lib/period';
import { classMembers, type PeriodColumns } from '@/core/lib/schoolPeriods';
import { learnNumbers } from '@/core/lib/studentNumbers';
import { readSession } from '@/core/session/sessionRecord';
import { classRoll } from './taughtLessons';

const running = () => activePeriod(readSession());

const isRunning = ({ tahun_ajaran, semester }: PeriodColumns) =>
  tahun_ajaran === running().tahun_ajaran && semester === running().semester;

/** Over both semesters ("Semua") a class is the one of today, or that of the year's end. */
function rollPeriod({ tahun_ajaran, semester }: PeriodColumns): PeriodColumns {
  if (semester !== 'Semua') return { tahun_ajaran, semester };
  return tahun_ajaran === running().tahun_ajaran ? running() : { tahun_ajaran, semester: 'Genap' };
}

/** The students of a class as it was in a period, in the order of the roll; whoever has left since is among them. */
export const readPeriodRoll = async (idSekolah: string, period: PeriodColumns, kelas: string) =>
  rowsOf(
    await classMembers(idSekolah, rollPeriod(period), kelas)
      .select('nis,nama,nisn,kelas')
      .order('nama')
      .order('nis'),
  );

/** The same to work with, also without a connection: until it is read, today's roll stands in for the running period. */
export const periodRoll = (idSekolah: string, period: PeriodColumns, kelas: string) => {
  const { tahun_ajaran, semester } = period;
  return queryOptions({
    ...NEEDED_OFFLINE,
    queryKey: ['students', idSekolah, kelas, tahun_ajaran, semester],
    queryFn: async (): Promise<{ nis: string; nama: string; kelas: string | null }[]> => {
      const [roll] = await Promise.all([readPeriodRoll(idSekolah, period, kelas), learnNumbers(idSekolah)]);
      return roll;
    },
    initialData: () =>
      isRunning(period) ? queryClient.getQueryData(classRoll(idSekolah, kelas).queryKey) : undefined,
    initialDataUpdatedAt: 0,
  });
};

/** The class that a student was in during a period; undefined while it is looked up. */
export function useClassIn(
  idSekolah: string,
  period: PeriodColumns,
  student: { nis: string; kelas: string | null } | null,
): string | null | undefined {
  const isNeeded = student !== null && !isRunning(period);
  const { data, isLoading } = useQuery({
    queryKey: ['students', idSekolah, 'kelas', student?.nis, period.tahun_ajaran, period.semester],
    queryFn: async () =>
      rowsOf(await classMembers(idSekolah, period).select('kelas').eq('nis', student!.nis))[0]?.kelas ?? null,
    enabled: isNeeded,
  });
  return isNeeded && isLoading ? undefined : (isNeeded && data) || student?.kelas;
}
