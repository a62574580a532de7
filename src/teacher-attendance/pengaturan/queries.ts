import { queryOptions } from '@tanstack/react-query';
import { queryClient } from '@/core/backend/queryClient';
import { changeSettings } from '@/core/backend/writes';
import { settingChanges } from '@/core/lib/changes';
import {
  type AttendanceSettings,
  DEFAULT_ATTENDANCE_SETTINGS,
  keepLocalSettings,
  readAttendanceSettings,
} from '../shared/attendanceSettings';

/** What the school has stored of its rules: a new one has none, or some. */
const loadAbsensiSettings = async (idSekolah: string): Promise<Partial<AttendanceSettings>> =>
  (await readAttendanceSettings(idSekolah)) ?? {};

/** Read anew at every opening: a form begun from an older copy would take back what others have saved since. */
export const attendanceForm = (idSekolah: string) =>
  queryOptions({
    queryKey: ['pengaturan-absensi', idSekolah],
    queryFn: () => loadAbsensiSettings(idSekolah),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });

export const withDefaults = (stored: Partial<AttendanceSettings>): AttendanceSettings => ({
  ...DEFAULT_ATTENDANCE_SETTINGS,
  ...stored,
});

/**
 * Stores the rules of the form that the school hasn't got, also those that were shown to it without being stored: what
 * the form shows is what holds. Resolves to all, with those that others have changed meanwhile.
 */
export async function saveAbsensiSettings(
  idSekolah: string,
  before: Partial<AttendanceSettings>,
  form: AttendanceSettings,
): Promise<AttendanceSettings> {
  const shown = { absensi: before };
  const change = settingChanges(shown, { absensi: form });
  const { absensi = await loadAbsensiSettings(idSekolah) } = await changeSettings(
    idSekolah,
    'pengaturan_akademik',
    ...change,
    shown,
  );
  const now = { ...form, ...(absensi as Partial<AttendanceSettings>) };
  keepLocalSettings(idSekolah, now);
  void queryClient.invalidateQueries({ queryKey: ['absensi_guru'] });
  return now;
}
