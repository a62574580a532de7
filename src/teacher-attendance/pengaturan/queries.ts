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

async function loadAbsensiSettings(idSekolah: string): Promise<AttendanceSettings> {
  return { ...DEFAULT_ATTENDANCE_SETTINGS, ...(await readAttendanceSettings(idSekolah)) };
}

/** Read anew at every opening: a form begun from an older copy would take back what others have saved since. */
export const attendanceForm = (idSekolah: string) =>
  queryOptions({
    queryKey: ['pengaturan-absensi', idSekolah],
    queryFn: () => loadAbsensiSettings(idSekolah),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });

/** Stores the rules that were changed in the form; resolves to all, with those that others have changed meanwhile. */
export async function saveAbsensiSettings(
  idSekolah: string,
  before: AttendanceSettings,
  form: AttendanceSettings,
): Promise<AttendanceSettings> {
  const shown = { absensi: before };
  const change = settingChanges(shown, { absensi: form });
  const { absensi } = await changeSettings(idSekolah, 'pengaturan_akademik', ...change, shown);
  const now = { ...form, ...(absensi as Partial<AttendanceSettings>) };
  keepLocalSettings(idSekolah, now);
  void queryClient.invalidateQueries({ queryKey: ['absensi_guru'] });
  return now;
}
