import { queryOptions, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import { sortedClasses } from '@/core/lib/classNames';
import { schoolClasses } from '@/core/lib/kelasUtils';
import { storedRoleWords } from '@/core/session/roles';
import type { Loadable } from '@/ui/AsyncView';
import { DEFAULT_JADWAL_SETTINGS, type PeriodSettings, readPeriodSettings } from '../shared/periods';
import type { TimetableScope, TimetableSlot } from '../slots';

const scoped = (name: string, { id_sekolah, tahun_ajaran, semester }: TimetableScope) =>
  [name, id_sekolah, tahun_ajaran, semester] as const;

const columnsOf = ({ id_sekolah, tahun_ajaran, semester }: TimetableScope) => ({
  id_sekolah,
  tahun_ajaran,
  semester,
});

/** The whole week of the school, period by period; of two slots in one cell the older comes first. */
export const timetableSlots = (scope: TimetableScope) =>
  queryOptions({
    ...TOO_LARGE_TO_KEEP,
    queryKey: scoped('jadwal-master', scope),
    // Several people build one timetable: an old copy would hide their lessons from the clash checks.
    staleTime: 0,
    queryFn: async (): Promise<TimetableSlot[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('jadwal_master')
            .select('id,hari,jam_ke,jam_mulai,jam_selesai,kelas,mapel,ruang,username_guru,nama_guru')
            .match(columnsOf(scope))
            .order('jam_ke')
            .order('id'),
        ),
      ),
  });

const DEVICE_SETTINGS = 'JadwalSettings';

/** What was last saved on this device, for whatever school and period. */
function deviceSettings(): PeriodSettings {
  try {
    return readPeriodSettings(JSON.parse(localStorage.getItem(DEVICE_SETTINGS) ?? 'null'));
  } catch {
    return DEFAULT_JADWAL_SETTINGS;
  }
}

export function keepDeviceSettings(settings: PeriodSettings): void {
  try {
    localStorage.setItem(DEVICE_SETTINGS, JSON.stringify(settings));
  } catch {
    // The school has them.
  }
}

/** When the periods of a school day begin and end. */
export const periodSettings = (scope: TimetableScope) =>
  queryOptions({
    queryKey: scoped('jadwal-settings', scope),
    staleTime: 0,
    queryFn: async () => {
      const stored = supabase.from('jadwal_settings').select('settings').match(columnsOf(scope));
      const [row] = rowsOf(await stored);
      return row?.settings ? readPeriodSettings(row.settings) : deviceSettings();
    },
  });

const isStaff = ({ role }: { role: string | null }) =>
  !storedRoleWords(role).some(word => word === 'siswa' || word === 'nonaktif');

/** Everybody who can be put in front of a class: neither students nor whoever has left. */
const schoolAccounts = (idSekolah: string) =>
  queryOptions({
    queryKey: ['jadwal-akun', idSekolah],
    queryFn: async () =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('akun')
            .select('username,nama,mapel,kelas,role')
            .eq('id_sekolah', idSekolah)
            .order('nama')
            .order('username'),
        ),
      ).filter(isStaff),
  });

export type TeacherAccount = Omit<
  Awaited<ReturnType<NonNullable<ReturnType<typeof schoolAccounts>['queryFn']>>>[number],
  'role'
>;

export interface Timetable {
  slots: TimetableSlot[];
  settings: PeriodSettings;
  accounts: TeacherAccount[];
  /** Classes with lessons, by character codes. */
  slotClasses: string[];
  /** These and the classes that have students only. */
  gridClasses: string[];
}

/** All that the editor works on. Without the classes of the students it shows those that have lessons. */
export function useTimetable(scope: TimetableScope): Loadable<Timetable> {
  const slots = useQuery(timetableSlots(scope));
  const settings = useQuery(periodSettings(scope));
  const accounts = useQuery(schoolAccounts(scope.id_sekolah));
  const classes = useQuery(schoolClasses(scope.id_sekolah));
  const needed = [slots, settings, accounts];

  const data = useMemo(() => {
    if (!slots.data || !settings.data || !accounts.data || classes.isLoading) return undefined;
    const slotClasses = sortedClasses(slots.data.map(({ kelas }) => kelas));
    return {
      slots: slots.data,
      settings: settings.data,
      accounts: accounts.data,
      slotClasses,
      gridClasses: sortedClasses([...slotClasses, ...(classes.data ?? [])]),
    };
  }, [slots.data, settings.data, accounts.data, classes.data, classes.isLoading]);

  return {
    data,
    isError: needed.some(query => query.isError),
    isFetching: needed.some(query => query.isFetching),
    isPaused: needed.some(query => query.isPaused),
    refetch: () => Promise.all(needed.filter(query => query.isError).map(query => query.refetch())),
  };
}
